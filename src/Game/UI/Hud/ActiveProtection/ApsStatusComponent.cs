/*
 * Builds one template row per launcher when the overlay opens, then refreshes its dots, reload bar
 * and status word on each quarter tick. BuildRows keeps the controls of each row in _rows, so
 * QuarterTick need not search the tree for them. The same pass adds up the charges for the header
 * strip, which is rewritten only when its charges or its state change.
 */
using Avalonia.Controls;
using Avalonia.Media;
using static Vantrel.Core.RadarPainter;

namespace Vantrel.Core;

/// <summary>A row for each launcher, with its charges and reload, and their total in the frame's header.</summary>
public sealed class ApsStatusComponent : UIChildComponent<ApsOverlayCtrl, ApsOverlay_ViewBinding>, IQuarterTickable
{
    /// <summary>In the order of <see cref="EApsReadiness"/>.</summary>
    private static readonly (string Word, IBrush Color)[] Looks =
        [("RDY", Fill(Rgba(40, 255, 80, 0.95))), ("LOAD", Fill(Warning)), ("EMPTY", Fill(Rgba(255, 60, 50, 1)))];

    private readonly List<ApsRowState> _rows = [];
    /// <summary>
    /// Null until the first tick, so that the first comparison always differs and the strip gets
    /// written.
    /// </summary>
    private (int Charges, EApsReadiness State)? _shownStrip;

    private IReadOnlyList<VehicleApsAttachment> Launchers => ctrl.ApsAttachments;

    public override void OnActivate()
    {
        base.OnActivate();
        BuildRows();
        view.CoverageLabel.Text = string.Join('/', Launchers.Select(static launcher => $"{launcher.apsProfile!.coverageAngle:F0}°"));
        // The first launcher decides the type for the whole frame, so the list must hold at least
        // one.
        view.TypeLabel.Text = Launchers[0].apsProfile!.apsType == EAPSType.HardKill ? "HrdKil" : "SftKil";
        QuarterTick(0);
    }

    public void QuarterTick(float interval)
    {
        (int charges, int capacity, bool isLoading) = (0, 0, false);
        foreach (ApsRowState row in _rows)
        {
            // A launcher whose component is gone keeps the last look of its row and drops out of
            // both totals.
            if (row.Launcher.Component is not { } launcher)
                continue;

            EApsReadiness readiness = ApsReadiness.Of(launcher);
            for (int i = 0; i < row.Dots.Children.Count; i++)
                row.Dots.Children[i].Classes.Set("aps-ammo-dot--full", i < launcher.GetAmmoRemaining());
            row.Cooldown.Value = launcher.GetReloadProgress();
            (row.Status.Text, row.Status.Foreground) = Looks[(int)readiness];
            charges += launcher.GetAmmoRemaining();
            capacity += row.Dots.Children.Count;
            isLoading |= readiness == EApsReadiness.Loading;
        }

        // Empty outranks loading, and loading outranks ready: 3 charges with one launcher
        // reloading give LOAD, while 0 charges give EMPTY even during a reload.
        EApsReadiness state = charges < 1 ? EApsReadiness.Empty : isLoading ? EApsReadiness.Loading : EApsReadiness.Ready;
        if (_shownStrip == (charges, state))
            return;

        _shownStrip = (charges, state);
        view.ApsStripLabel.Text = $"{Looks[(int)state].Word} {charges}/{capacity}";
        view.ApsStripLabel.Foreground = Looks[(int)state].Color;
    }

    private void BuildRows()
    {
        view.StatusContainer.Children.Clear();
        foreach (VehicleApsAttachment launcher in Launchers)
        {
            Control row = RootUI.GetTemplate("tpl-aps-row")!.CloneInto(view.StatusContainer);
            TextBlock index = row.Part<TextBlock>("row-index");
            (index.Text, index.IsVisible) = ($"#{_rows.Count + 1}", Launchers.Count > 1);
            Panel dots = row.Part<Panel>("ammo-dots");
            for (int i = 0; i < launcher.apsProfile!.ammoCount; i++)
                RootUI.GetTemplate("tpl-aps-dot")!.CloneInto(dots);
            // Must come after the label is set, because the row's number is taken from _rows.Count
            // before this launcher is added.
            _rows.Add(new ApsRowState(launcher, dots, row.Part<Bar>("cooldown-fill"), row.Part<TextBlock>("status-label")));
        }
    }

    private readonly record struct ApsRowState(VehicleApsAttachment Launcher, Panel Dots, Bar Cooldown, TextBlock Status);
}
