/*
 * Runs the floating button, its error badge and the panel whose tabs it switches. OnLogReceived
 * may run on any thread, so it only counts and sets a flag; Update then changes the controls. A
 * press starts a possible drag, and on release the distance moved decides between toggling the
 * panel and snapping to an edge. SetChildren must have supplied the tab components before the
 * panel is opened or closed, because both call into them.
 */
using Avalonia;
using Avalonia.Animation;
using Avalonia.Animation.Easings;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>The floating button with the error count, which can be dragged to any edge, and the panel with its tabs.</summary>
public sealed class GameLogOverlayComponent : UIChildComponent<GameLogOverlayCtrl, GameLogOverlay_ViewBinding>, IUpdatable
{
    private const double DragThreshold = 5, EdgeMargin = 15, FirstLift = 100;
    private const int LayoutMilliseconds = 500, MaxCountShown = 99;
    private const string BadgeVisibleClass = "gl-badge--visible", HasErrorsClass = "gl-fab--has-errors", PanelVisibleClass = "gl-panel-root--visible", ActiveTabClass = "g-selected";
    private const int TabLog = 0, TabConsole = 1, TabEntity = 2, TabLuaApi = 3, TabAssets = 4;

    private static readonly TimeSpan SnapDuration = TimeSpan.FromMilliseconds(150);

    private GameLogLogComponent _log = null!;
    private GameLogConsoleComponent _console = null!;
    private GameLogEntityComponent _entity = null!;
    private GameLogLuaApiComponent _luaApi = null!;
    private GameLogAssetsComponent _assets = null!;
    /// <summary>
    /// Null while no drag is going on. Events from any other pointer are ignored, so a second
    /// finger cannot disturb the drag.
    /// </summary>
    private IPointer? _dragPointer;
    /// <summary>
    /// Both are relative to Root's coordinates; the offset is the distance from the button's upper
    /// left corner to the pointer.
    /// </summary>
    private Point _dragStartPos, _dragOffset;
    private bool _didDrag, _isPanelOpen;
    private int _activeTab;

    /// <summary>Number of errors since the panel was last open. Any thread may increase it.</summary>
    private int _errorCountSinceOpen;
    private volatile bool _badgeDirty;

    private Control Root => view.root;
    private Control Fab => view.FloatingButton;

    /// <summary>The button's maximum position, from the upper left.</summary>
    private Point Farthest => new(Root.Bounds.Width - Fab.Bounds.Width - EdgeMargin, Root.Bounds.Height - Fab.Bounds.Height - EdgeMargin);

    /// <summary>
    /// The position in this array is the tab's number, so the order must match the Tab constants
    /// and the captions in BindL10n.
    /// </summary>
    private (Button Button, Control Content)[] Tabs =>
    [
        (view.LogTabButton, view.LogTabContent), (view.ConsoleTabButton, view.ConsoleTabContent), (view.EntityTabButton, view.EntityTabContent),
        (view.LuaApiTabButton, view.LuaApiTabContent), (view.AssetsTabButton, view.AssetsTabContent)
    ];

    internal void SetChildren(GameLogLogComponent log, GameLogConsoleComponent console, GameLogEntityComponent entity, GameLogLuaApiComponent luaApi, GameLogAssetsComponent assets)
    {
        (_log, _console, _entity, _luaApi, _assets) = (log, console, entity, luaApi, assets);
        view.LuaApiTabButton.IsVisible = GameLogLuaApiComponent.IsAvailable();
    }

    public override void OnActivate()
    {
        foreach ((int tab, (Button button, _)) in Tabs.Index())
            button.Click += (_, _) => SwitchToTab(tab);
        view.CloseButton.Click += (_, _) => ClosePanel();
        view.ClearButton.Click += (_, _) => Clear();
        Fab.PointerPressed += OnPressed;
        Fab.PointerMoved += OnMoved;
        Fab.PointerReleased += OnReleased;
        Fab.PointerCaptureLost += OnCaptureLost;
        // The button's place is computed from Bounds, which are zero until the first layout, hence
        // the delay.
        Root.After(LayoutMilliseconds, SetDefaultPosition);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => GameLog.OnLogReceived += OnLogReceived, () => GameLog.OnLogReceived -= OnLogReceived);
    }

    public override void BindL10n()
    {
        view.TitleLabel.Text = "Game Log";
        view.ClearButton.Content = "Clear";
        view.FilterInfoButton.Content = "Info";
        view.FilterErrorButton.Content = "Error";
        view.ExecuteButton.Content = "Run";
        foreach (((Button button, _), string caption) in Tabs.Zip(["Log", "Console", "Entity", "Lua API", "Assets"]))
            button.Content = caption;
    }

    public void Update(float dt)
    {
        if (!_badgeDirty)
            return;

        // Cleared before the count is read: an error that arrives in between sets the flag again
        // and is shown by the next Update. In the opposite order it could go unnoticed.
        _badgeDirty = false;
        UpdateBadge();
    }

    public void TogglePanel()
    {
        if (_isPanelOpen)
            ClosePanel();
        else
            OpenPanel();
    }

    public void OpenPanel()
    {
        // Set before the count is reset, because OnLogReceived stops counting while the panel is
        // open.
        _isPanelOpen = true;
        _errorCountSinceOpen = 0;
        UpdateBadge();
        view.PanelRoot.Classes.Add(PanelVisibleClass);
        // ClosePanel suspended the tabs, so the one used last has to be started again.
        SwitchToTab(_activeTab);
    }

    public void ClosePanel()
    {
        _isPanelOpen = false;
        SuspendHiddenTabs();
        view.PanelRoot.Classes.Remove(PanelVisibleClass);
    }

    public void SwitchToLogTab() => SwitchToTab(TabLog);

    public void SwitchToTab(int tab)
    {
        _activeTab = tab;
        foreach ((int i, (Button button, Control content)) in Tabs.Index())
        {
            button.Classes.Set(ActiveTabClass, i == tab);
            content.IsVisible = i == tab;
        }

        // This also stops the tab being shown; the switch below starts it again. The console and
        // the Lua API have nothing to suspend here and are just refreshed.
        SuspendHiddenTabs();
        switch (tab)
        {
            case TabLog:
                _log.Activate();
                break;
            case TabConsole:
                _console.Refresh();
                break;
            case TabEntity:
                _entity.Refresh();
                break;
            case TabLuaApi:
                _luaApi.Refresh();
                break;
            case TabAssets:
                _assets.Activate();
                break;
        }

        UpdateStatusLabel();
    }

    /// <summary>Stops the updates of all tabs. The tab that is shown next starts its own again.</summary>
    private void SuspendHiddenTabs()
    {
        _log.Deactivate();
        _entity.Deactivate();
        _assets.Deactivate();
    }

    private void Clear()
    {
        _log.Clear();
        _errorCountSinceOpen = 0;
        UpdateBadge();
        UpdateStatusLabel();
    }

    private void UpdateBadge()
    {
        // Read once, so that the classes and the text agree even if another thread increases the
        // count meanwhile. A count of 99 is shown as "99", 100 as "99+".
        int errors = _errorCountSinceOpen;
        view.BadgeContainer.Classes.Set(BadgeVisibleClass, errors > 0);
        Fab.Classes.Set(HasErrorsClass, errors > 0);
        if (errors > 0)
            view.BadgeLabel.Text = errors > MaxCountShown ? $"{MaxCountShown}+" : $"{errors}";
    }

    private void UpdateStatusLabel() => view.StatusLabel.Text = $"{_log.GetVisibleCount()} entries ({GameLog.Count} total)";

    private void OnLogReceived(LogEntry entry)
    {
        if (entry.Level != LogLevel.Error || _isPanelOpen)
            return;

        // Several threads may log at once, so a plain increment could lose errors. The flag
        // follows the count, so that an Update which sees the flag also sees the new number.
        Interlocked.Increment(ref _errorCountSinceOpen);
        _badgeDirty = true;
    }

    private void SetDefaultPosition()
    {
        // With a root 1080 high and a button 60 high, Farthest.Y is 1080 - 60 - 15 = 1005, so the
        // top is placed at 905, by the left edge.
        Place(new Point(EdgeMargin, Farthest.Y - FirstLift), isAnimated: false);
        Root.SizeChanged += (_, _) => SnapToNearestEdge(isAnimated: false);   // otherwise the button would be outside a window that has become smaller
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        Point at = e.GetPosition(Root);
        (_dragPointer, _didDrag, _dragStartPos) = (e.Pointer, false, at);
        // Keeps the grabbed spot under the pointer. A button at (15, 905) pressed at (25, 920)
        // gives the offset (10, 15); moving the pointer to (125, 920) puts the button at (115,
        // 905).
        _dragOffset = at - new Point(Canvas.GetLeft(Fab), Canvas.GetTop(Fab));
        // With the capture, moves keep arriving here when the pointer leaves the button.
        e.Pointer.Capture(Fab);
        e.Handled = true;
    }

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        if (e.Pointer != _dragPointer)
            return;

        Point at = e.GetPosition(Root);
        // Once beyond the threshold it stays a drag, even if the pointer returns to its start. A
        // distance of exactly 5 still counts as a click.
        _didDrag |= Point.Distance(at, _dragStartPos) > DragThreshold;
        if (!_didDrag)
            return;

        Place(at - _dragOffset, isAnimated: false);
        e.Handled = true;
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (e.Pointer != _dragPointer)
            return;

        if (!_didDrag)
            TogglePanel();
        // Giving up the capture raises OnCaptureLost, which clears _dragPointer and snaps the
        // button. A drag that is interrupted without a release thus ends the same way.
        e.Pointer.Capture(null);
        e.Handled = true;
    }

    /// <summary>Ends the drag. Also called when the button is released.</summary>
    private void OnCaptureLost(object? sender, PointerCaptureLostEventArgs e)
    {
        if (e.Pointer != _dragPointer)
            return;

        _dragPointer = null;
        if (_didDrag)
            SnapToNearestEdge(isAnimated: true);
    }

    /// <summary>
    /// Picks the edge nearest to the button's middle and leaves the other coordinate as it is. In a
    /// root of 1920 by 1080, a button of 60 by 60 at (1700, 500) has the distances 1730, 190, 530
    /// and 550, so it goes right, where Place limits double.MaxValue to 1845. On a tie the earlier
    /// entry wins.
    /// </summary>
    private void SnapToNearestEdge(bool isAnimated)
    {
        var at = new Point(Canvas.GetLeft(Fab), Canvas.GetTop(Fab));
        Point middle = at + new Point(Fab.Bounds.Width / 2, Fab.Bounds.Height / 2);
        (double Distance, Point Place)[] edges =
        [
            (middle.X, at.WithX(0)), (Root.Bounds.Width - middle.X, at.WithX(double.MaxValue)),
            (middle.Y, at.WithY(0)), (Root.Bounds.Height - middle.Y, at.WithY(double.MaxValue))
        ];
        Place(edges.MinBy(static edge => edge.Distance).Place, isAnimated);
    }

    /// <summary>Moves the button, and keeps a margin to the edges.</summary>
    private void Place(Point at, bool isAnimated)
    {
        // Set before the position: without transitions the button follows the pointer at once,
        // with them it glides to the edge.
        Fab.Transitions = isAnimated
            ? [.. new[] { Canvas.LeftProperty, Canvas.TopProperty }.Select(static edge => new DoubleTransition { Property = edge, Duration = SnapDuration, Easing = new QuadraticEaseOut() })]
            : null;
        // The upper limit is applied last and wins if the window is too small for both margins.
        // Math.Clamp would throw there, as its minimum would exceed its maximum.
        Canvas.SetLeft(Fab, Math.Min(Math.Max(at.X, EdgeMargin), Farthest.X));
        Canvas.SetTop(Fab, Math.Min(Math.Max(at.Y, EdgeMargin), Farthest.Y));
    }
}
