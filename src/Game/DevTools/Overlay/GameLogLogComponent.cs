/*
 * Copies the entries of GameLog, filters them and shows the result in a list. OnActivate connects
 * the controls. While the tab is active, Update checks every half second whether entries were
 * written, and if so calls RefreshLogList, which Clear and the filters call at once. That method
 * reads into _readBuffer, fills _filteredEntries and gives its length to the list view, whose rows
 * are bound by index into _filteredEntries.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The tab with the log, filtered by level and module. A click on an error shows or hides its stack trace, and copies it.</summary>
public sealed class GameLogLogComponent : UIChildComponent<GameLogOverlayCtrl, GameLogOverlay_ViewBinding>, IUpdatable
{
    private const float RefreshIntervalSec = 0.5f;
    private const int ScrollMilliseconds = 50;
    private const string ActiveFilterClass = "gl-filter-btn--active", EntryExpandedClass = "gl-entry--expanded";

    private readonly List<LogEntry> _filteredEntries = [];
    /// <summary>
    /// Reused by each refresh to avoid a new array. Only as many entries as GetEntries returned are
    /// valid; those after them may be old.
    /// </summary>
    private readonly LogEntry[] _readBuffer = new LogEntry[GameLog.DefaultBufferCapacity];
    /// <summary>
    /// At first only errors are shown.
    /// </summary>
    private bool _filterInfo, _filterError = true;
    private LogModule? _moduleFilter;

    /// <summary>The entry whose stack trace is shown. Stored instead of its row, since a row may show another entry later.</summary>
    private LogEntry? _unfolded;
    private long _lastKnownCount;
    private float _nextRefreshTime;
    private bool _isActive;

    public override void OnActivate()
    {
        view.LogListView.MakeRow = MakeEntry;
        view.LogListView.BindRow = BindItem;
        view.LogListView.IsLive = true;
        view.ModuleDropdown.SetChoices(["All", .. Enum.GetNames<LogModule>()]);
        view.ModuleDropdown.SetQuietly(0);
        view.ModuleDropdown.Changed += choice =>
        {
            // Choice 0 is "All", which shifts the modules by one: choice 3 is the module with
            // value 2. This needs LogModule to count from 0 without gaps.
            _moduleFilter = choice > 0 ? (LogModule)(choice - 1) : null;
            RefreshLogList();
        };
        view.FilterInfoButton.Click += (_, _) => ToggleLevelFilter(LogLevel.Info);
        view.FilterErrorButton.Click += (_, _) => ToggleLevelFilter(LogLevel.Error);
    }

    public void Activate()
    {
        _isActive = true;
        RefreshLogList();
    }

    public void Deactivate() => _isActive = false;

    public int GetVisibleCount() => _filteredEntries.Count;

    public void Clear()
    {
        GameLog.Clear();
        RefreshLogList();
    }

    /// <summary>Shows entries of level Info, which contain the results of commands.</summary>
    public void ShowInfo()
    {
        if (!_filterInfo)
            ToggleLevelFilter(LogLevel.Info);
    }

    /// <summary>
    /// Other levels change no filter, but the list is still refreshed.
    /// </summary>
    public void ToggleLevelFilter(LogLevel level)
    {
        if (level == LogLevel.Error)
            _filterError = !_filterError;
        else if (level == LogLevel.Info)
            _filterInfo = !_filterInfo;
        view.FilterErrorButton.Classes.Set(ActiveFilterClass, _filterError);
        view.FilterInfoButton.Classes.Set(ActiveFilterClass, _filterInfo);
        RefreshLogList();
    }

    public void Update(float dt)
    {
        if (!_isActive || GameTime.RealNow < _nextRefreshTime)
            return;

        // Compare the number of entries ever written: a full log does not get longer.
        _nextRefreshTime = GameTime.RealNow + RefreshIntervalSec;
        if (GameLog.Written != _lastKnownCount)
            RefreshLogList();
    }

    public void RefreshLogList()
    {
        // Taken before the entries are read: an entry written in between leaves the count
        // different, so Update refreshes once more instead of missing it.
        _lastKnownCount = GameLog.Written;
        int count = GameLog.GetEntries(_readBuffer, 0);
        _filteredEntries.Clear();
        foreach (LogEntry entry in _readBuffer.AsSpan(0, count))
        {
            if (PassesFilter(entry))
                _filteredEntries.Add(entry);
        }

        view.LogListView.ShowRows(_filteredEntries.Count);
        // ScrollToEnd takes the length of _filteredEntries when it runs, so a refresh during the
        // delay moves the target along.
        if (view.AutoScrollToggle.Value && _filteredEntries.Count > 0)
            view.LogListView.After(ScrollMilliseconds, () => view.LogListView.After(0, ScrollToEnd));
    }

    /// <summary>Scrolls to the newest entry. Works only after the rows have been laid out, which may take too long in a slow game.</summary>
    private void ScrollToEnd() => view.LogListView.ScrollIntoView(_filteredEntries.Count - 1);

    /// <summary>
    /// Without a module filter, the module is compared with itself, which is true. Entries of
    /// levels other than Error and Info do not pass.
    /// </summary>
    private bool PassesFilter(LogEntry entry) =>
        (entry.Level == LogLevel.Error && _filterError || entry.Level == LogLevel.Info && _filterInfo) && (_moduleFilter ?? entry.Module) == entry.Module;

    private Control MakeEntry()
    {
        Control row = RootUI.GetTemplate("tpl-log-entry")!.Clone();
        UDocUIUtil.OnClick(row, () =>
        {
            if (row.Tag is not LogEntry { StackTrace.Length: > 0 } entry)
                return;

            // At most one entry is remembered as unfolded, and a second click folds it. The text
            // is copied in both cases.
            _unfolded = entry == _unfolded ? null : entry;
            view.LogListView.RefreshRows();
            SceneHost.Current.Service<DisplayService>().Display.Clipboard = $"{entry.Message}\n{entry.StackTrace}";
        });
        return row;
    }

    private void BindItem(Control row, int index)
    {
        LogEntry entry = _filteredEntries[index];
        row.Tag = entry;
        row.Part<TextBlock>("gl-entry-module").Text = entry.Module.ToString();
        row.Part<TextBlock>("gl-entry-message").Text = entry.Message;
        row.Part<TextBlock>("gl-entry-stack").Text = entry.Level == LogLevel.Error ? entry.StackTrace : "";
        Control body = row.Part<Control>("gl-entry");
        body.Classes.Set("gl-entry--info", entry.Level == LogLevel.Info);
        body.Classes.Set("gl-entry--error", entry.Level == LogLevel.Error);
        // Set on every bind, since the row may still have the class from an entry it showed
        // before.
        body.Classes.Set(EntryExpandedClass, entry == _unfolded);
    }
}
