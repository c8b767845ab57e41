/*
 * Shows both teams in a list that a key, a button or TogglePinned opens. The key and the button
 * only ask the current mode to show its team; the list opens when Show is called with a provider,
 * which is kept as the source of later refreshes. While the list is visible, each quarter tick
 * rereads the players and rebinds the rows, but the order is recalculated only after SortInterval.
 * Show and Hide are a pair: they raise and restore the HUD's drawing order and add and remove the
 * mouse unlock.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Scoreboard of the battle's players. Visible while its key is held, or until it is closed.</summary>
public sealed class GameModeTeamXmlComponent : GameModeXmlComponent, IQuarterTickable
{
    private const string RowSelfClass = "tp-row--self";
    private const string RowDeadClass = "tp-row--dead";

    /// <summary>Drawing order of the HUD while the scoreboard is open: above the zone markers and the killcam.</summary>
    private const int OpenZIndex = 31;

    /// <summary>In seconds. Rows that change their order more often are hard to click.</summary>
    private const float SortInterval = 5;

    /// <summary>IDs of the players, the best survivor first. Players who are not in it yet are listed at the end.</summary>
    private int[] _order = [];
    /// <summary>
    /// Real time of the last sort. Show sets it to negative infinity, so that the first refresh
    /// after opening sorts at once.
    /// </summary>
    private float _sortedAt;

    private AbstractTeamInfoProvider? _teamInfoProvider;
    private TeamActionPrompt? _prompt;

    /// <summary>Null while the battle HUD is closed.</summary>
    public static GameModeTeamXmlComponent? Current { get; private set; }

    public bool IsVisible => view.TeamOverlay.IsVisible;

    private static InputAction Key => InputActionManager.Instance.menuControl.Menu.Tab;
    /// <summary>
    /// Null if there is no mode or the mode does not allow the list; the key and the button then do
    /// nothing.
    /// </summary>
    private static BaseGameMode? ListingMode => GameModeManager.Instance.GetGameMode() is { } mode && mode.CanShowTeam() ? mode : null;

    public override void OnActivate()
    {
        Current = this;
        view.TeamButton.IsVisible = ListingMode is not null;
        _prompt = new TeamActionPrompt(view);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ModeShowVictoryOrDefeatEvent>(_ => _prompt?.Close());
        // Passes subscribing and unsubscribing together, so that the base class has both for this
        // key.
        Listen(() => Key.Started += OnKeyDown, () => Key.Started -= OnKeyDown);
        Listen(() => Key.Canceled += OnKeyUp, () => Key.Canceled -= OnKeyUp);
        view.TeamButton.Click += OnOpenClicked;
        view.TeamCloseButton.Click += OnCloseClicked;
        view.TeamOverlay.Tapped += OnOverlayClicked;
    }

    /// <summary>
    /// Hides the list too, so that the mouse unlock and the raised drawing order do not outlast it.
    /// </summary>
    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Hide();
    }

    public void QuarterTick(float interval)
    {
        if (IsVisible)
            RefreshTeams();
    }

    public override void OnDeactivate()
    {
        Current = null;
        _teamInfoProvider = null;
        _prompt = null;
        base.OnDeactivate();
    }

    /// <summary>
    /// Calling it while the list is open only swaps the provider and refreshes; the order then
    /// stays until the interval has passed. The rows are filled before the overlay appears, so old
    /// values are not shown.
    /// </summary>
    public void Show(AbstractTeamInfoProvider provider)
    {
        _teamInfoProvider = provider;
        if (!IsVisible)
            _sortedAt = float.NegativeInfinity;
        RefreshTeams();
        if (IsVisible)
            return;

        view.TeamOverlay.IsVisible = true;
        RootUI.UIDocument.Order = OpenZIndex;
        UiAnimation.Play(view.TeamOverlay, "In");
        MouseLockManager.Instance.AddUnLock(this);
    }

    public void Hide()
    {
        if (!IsVisible)
            return;

        _prompt?.Close();
        view.TeamOverlay.IsVisible = false;
        // The tactical map needs the same raised order. If it is still open, the HUD must stay at
        // 31 instead of returning to its normal 21.
        RootUI.UIDocument.Order = Entity.Get<GameModeTacticalMapXmlComponent>() is { IsVisible: true } ? OpenZIndex : RootUI.GetUIOrder();
        MouseLockManager.Instance.RemoveUnLock(this);
    }

    /// <summary>Opens the list, or closes it if it is open.</summary>
    public void TogglePinned(AbstractTeamInfoProvider provider)
    {
        if (IsVisible)
            Hide();
        else
            Show(provider);
    }

    private static void OnKeyDown(InputActionContext context) => ListingMode?.ShowTeam();

    /// <summary>Hides the list when its key is released, unless the player is writing a report.</summary>
    private void OnKeyUp(InputActionContext context)
    {
        if (!view.TeamReportDialog.IsVisible)
            Hide();
    }

    private static void OnOpenClicked(object? sender, RoutedEventArgs e) => ListingMode?.ShowTeam();

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => Hide();

    /// <summary>
    /// A tap on a row or button inside bubbles up to here as well. Comparing the source lets only
    /// taps on the bare overlay close the list.
    /// </summary>
    private void OnOverlayClicked(object? sender, TappedEventArgs e)
    {
        if (e.Source == view.TeamOverlay)
            Hide();
    }

    /// <summary>
    /// Needs a provider, so it runs only from Show, which sets one, or while the list is visible.
    /// </summary>
    private void RefreshTeams()
    {
        (List<TeamInfo> red, List<TeamInfo> blue) = (_teamInfoProvider!.GetRedTeamList(), _teamInfoProvider.GetBlueTeamList());
        if (GameTime.RealNow - _sortedAt >= SortInterval)
        {
            // Tuples compare from left to right: survivors come first, then more destroyed, then
            // more damage. A living player with 1 destroyed is listed before a dead one with 5.
            // Both teams share this one order, and each section later picks its own players from
            // it.
            _order = [.. red.Concat(blue).OrderByDescending(static player => (player.IsAlive, player.TotalDestroyed, player.TotalDamage)).Select(static player => player.PlayerUid)];
            _sortedAt = GameTime.RealNow;
        }

        view.AllyTitleLabel.Text = LocalizationManager.Get(_teamInfoProvider.OwnSide);
        // The player's own team is listed as the allies. If the team is not red, blue takes that
        // place.
        bool isRed = GameDataManager.PlayerTeam == TeamManager.Team.red;
        RefreshTeamSection(isRed ? red : blue, view.AllyPlayerList, view.AllyAliveLabel);
        RefreshTeamSection(isRed ? blue : red, view.EnemyPlayerList, view.EnemyAliveLabel);
    }

    private void RefreshTeamSection(List<TeamInfo> players, Panel list, TextBlock alive)
    {
        alive.Text = $"{players.Count(static player => player.IsAlive)}/{players.Count}";
        while (list.Children.Count < players.Count)
        {
            Control added = RootUI.GetTemplate("tpl-team-player-row")!.CloneInto(list);
            // The handler is attached once, when the row is created, and reads Tag at the time of
            // the click. Rows are rebound to other players after a sort, so capturing the player
            // here would open the prompt for the wrong one.
            UDocUIUtil.OnClick(added, () => _prompt!.Open(_teamInfoProvider!, (TeamInfo)added.Tag!, added));
        }

        // Drops surplus rows from the end: with 7 rows and 5 players, it removes 2 from index 5.
        // With equal counts it removes none.
        list.Children.RemoveRange(players.Count, list.Children.Count - players.Count);
        int row = 0;
        // IndexOf gives -1 for a player who is not in the order yet, and as uint that is
        // 4294967295, which sorts last. OrderBy is stable, so several newcomers keep the
        // provider's sequence.
        foreach (TeamInfo player in players.OrderBy(player => (uint)Array.IndexOf(_order, player.PlayerUid)))
            BindRow(list.Children[row++], player);
    }

    private static void BindRow(Control row, TeamInfo player)
    {
        row.Tag = player;
        Write("player-name", player.NickName);
        Write("vehicle-rank", player.VehicleInfo?.GetDisplayRank() ?? "");
        Write("vehicle-name", player.VehicleName);
        Write("kills-value", StringManager.Instance.GetString(player.TotalDestroyed));
        Write("damage-value", StringManager.Instance.GetString(player.TotalDamage));
        row.Classes.Set(RowSelfClass, player.IsLocalPlayer);
        row.Classes.Set(RowDeadClass, !player.IsAlive);
        // Opacity instead of IsVisible keeps the icon's space, so the columns stay aligned between
        // rows.
        row.Part<Control>("revenge-icon").Opacity = RevengeManager.Instance.IsRevengeTarget(player.PlayerUid) ? 1 : 0;
        row.Part<Icon>("flag-icon").Sprite = UiSprite.Of(player.Flag);

        void Write(string name, string text) => row.Part<TextBlock>(name).Text = text;
    }
}
