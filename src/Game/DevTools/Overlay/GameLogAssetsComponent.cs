/*
 * Shows the totals of the asset system and a list of bundles that can be searched and sorted.
 * OnActivate connects the controls to their handlers; Activate then switches the metrics on, and
 * Update refreshes about twice a second until Deactivate switches them off. A refresh writes the
 * summary labels, takes a new snapshot of the bundles into _rows, filters and sorts it, and tells
 * the list view how many rows there are. The list view has BindBundleItem fill a row by index, so
 * _rows must be complete before ShowRows is called.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The tab with statistics of the asset system. Bundles are only counted while it is open.</summary>
public sealed class GameLogAssetsComponent : UIChildComponent<GameLogOverlayCtrl, GameLogOverlay_ViewBinding>, IUpdatable
{
    private const float RefreshIntervalSec = 0.5f;
    private const long Kilo = 1024, Mega = Kilo * 1024, Giga = Mega * 1024;

    /// <summary>
    /// The dropdown takes its choices from this array, so a choice is an index into it. Orders that
    /// compare b with a put the largest first: for a RefCount of 2 and 5 the comparison is
    /// positive, and 5 comes first.
    /// </summary>
    private static readonly (string Text, Comparison<BundleStat> Order)[] SortOptions =
    [
        ("Last Access", static (a, b) => b.LastAccessUtc.CompareTo(a.LastAccessUtc)),
        ("Bytes (desc)", static (a, b) => b.BytesOnDisk.CompareTo(a.BytesOnDisk)),
        ("Refs (desc)", static (a, b) => b.RefCount.CompareTo(a.RefCount)),
        ("Load Time (desc)", static (a, b) => b.LoadDuration.CompareTo(a.LoadDuration)),
        ("Name", static (a, b) => StringComparer.OrdinalIgnoreCase.Compare(a.BundleName, b.BundleName))
    ];

    private List<BundleStat> _rows = [];
    private bool _isActive;
    private float _nextRefreshTime;

    /// <summary>
    /// The cases are tried from top to bottom, so an upper limit is enough for each: 1023 stays in
    /// bytes, 1536 gives 1.5 KB. The cast to double keeps the fraction.
    /// </summary>
    public static string FormatBytes(long bytes) => bytes switch
    {
        < Kilo => $"{bytes} B",
        < Mega => $"{bytes / (double)Kilo:F1} KB",
        < Giga => $"{bytes / (double)Mega:F1} MB",
        _ => $"{bytes / (double)Giga:F2} GB"
    };

    public override void OnActivate()
    {
        view.AssetBundleListView.IsLive = true;
        view.AssetBundleListView.MakeRow = MakeBundle;
        view.AssetBundleListView.BindRow = BindBundleItem;
        view.AssetSortDropdown.SetChoices(Array.ConvertAll(SortOptions, static option => option.Text));
        view.AssetSortDropdown.SetQuietly(0);
        view.AssetSortDropdown.Changed += _ => RefreshList();
        view.AssetSearchField.Changed += _ => RefreshList();
        view.AssetFlushButton.Click += (_, _) =>
        {
            AssetSys.FlushIdle();
            RefreshAll();
        };
    }

    public void Activate()
    {
        _isActive = true;
        AssetSys.Metrics?.SetEnabled(true);
        RefreshAll();
    }

    public void Deactivate()
    {
        // Without this check, a tab that was not open would still switch the metrics off.
        if (!_isActive)
            return;

        _isActive = false;
        AssetSys.Metrics?.SetEnabled(false);
        _rows = [];
        view.AssetBundleListView.ShowRows(0);
    }

    public void Update(float dt)
    {
        if (_isActive && GameTime.RealNow >= _nextRefreshTime)
            RefreshAll();
    }

    public void RefreshAll()
    {
        // Set first, so that a refresh by button also postpones the next one in Update.
        _nextRefreshTime = GameTime.RealNow + RefreshIntervalSec;
        RefreshSummary();
        RefreshList();
    }

    public override void OnDeactivate()
    {
        // The tab may still be open here, and the metrics would then stay on.
        if (_isActive)
            AssetSys.Metrics?.SetEnabled(false);
        base.OnDeactivate();
    }

    private void RefreshSummary()
    {
        AssetSystemMetrics? metrics = AssetSys.Metrics;
        view.AssetSummaryBundlesLabel.Text = metrics is null ? "AssetSystem not initialized" : $"Bundles: {metrics.ActiveBundles}";
        view.AssetSummaryHandlesLabel.Text = metrics is null ? "" : $"Handles: {metrics.ActiveAssetHandles}";
        view.AssetSummaryInFlightLabel.Text = metrics is null ? "" : $"InFlight: {metrics.InFlightLoads}";
        view.AssetSummaryQueuedLabel.Text = metrics is null ? "" : $"Queued: {metrics.QueuedLoads}";
        view.AssetSummaryBytesLabel.Text = metrics is null ? "" : $"Bytes: {FormatBytes(metrics.TotalBundleBytes)}";
        view.AssetLatencyLoadLabel.Text = metrics?.LoadLatency is { } load
            ? $"Load p50/p95/p99: {load.Percentile(0.5):F1} / {load.Percentile(0.95):F1} / {load.Percentile(0.99):F1} ms  (n={load.TotalCount})"
            : "";
    }

    private void RefreshList()
    {
        string filter = view.AssetSearchField.Value;
        _rows = AssetSys.Metrics?.Snapshot() ?? [];
        // A bundle stays if its name or its package contains the text; null never matches.
        _rows.RemoveAll(bundle => !Contains(bundle.BundleName, filter) && !Contains(bundle.OwnerPackage, filter));
        // A negative choice gives the first order instead of an index out of range.
        _rows.Sort(SortOptions[Math.Max(0, view.AssetSortDropdown.Value)].Order);
        view.AssetBundleListView.ShowRows(_rows.Count);
    }

    private static bool Contains(string? text, string filter) => text?.Contains(filter, StringComparison.OrdinalIgnoreCase) == true;

    private Control MakeBundle()
    {
        Control row = RootUI.GetTemplate("tpl-asset-bundle-item")!.Clone();
        TextBlock label = row.Part<TextBlock>("gl-asset-name");
        UDocUIUtil.OnClick(label, () =>
        {
            // The tag is read at the click, as the row may be bound to another bundle by then. It
            // is null for a bundle without a name, so the text "(null)" is not copied.
            if (label.Tag is not string { Length: > 0 } name)
                return;

            SceneHost.Current.Service<DisplayService>().Display.Clipboard = name;
            GameLog.Info(LogModule.Resource, $"Copied: {name}");
        });
        return row;
    }

    private void BindBundleItem(Control row, int index)
    {
        BundleStat bundle = _rows[index];
        row.Part<TextBlock>("gl-asset-name").Tag = bundle.BundleName;
        foreach ((string name, string text) in (ReadOnlySpan<(string, string)>)
        [
            ("gl-asset-name", bundle.BundleName ?? "(null)"), ("gl-asset-pkg", bundle.OwnerPackage ?? ""), ("gl-asset-refs", $"{bundle.RefCount}"),
            ("gl-asset-bytes", FormatBytes(bundle.BytesOnDisk)), ("gl-asset-age", $"{(DateTime.UtcNow - bundle.LastAccessUtc).TotalSeconds:F0}"),
            ("gl-asset-load", $"{bundle.LoadDuration.TotalMilliseconds:F1}"), ("gl-asset-retention", $"{bundle.Retention}")
        ])
            row.Part<TextBlock>(name).Text = text;
    }
}
