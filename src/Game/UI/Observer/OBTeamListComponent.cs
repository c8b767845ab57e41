/*
 * Keeps a row per player, with red at the left and everyone else at the right. Every 1.5 seconds
 * RebuildLists adds rows for new players, rewrites names and removes rows of players who left;
 * UpdateEntryStates runs on each quarter tick for the highlights and the living counts. Rows are
 * keyed by Uid, which is also the button's Tag, so a click can find the player again. A valid
 * click takes the camera director out of automatic mode and gives it the vehicle.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Team lists. A click on a living player's row follows him.</summary>
public sealed class OBTeamListComponent : OBUIComponent, IQuarterTickable
{
    /// <summary>In seconds.</summary>
    private const float RefreshInterval = 1.5f;

    private readonly Dictionary<int, PlayerEntry> _entries = [];
    private readonly List<int> _toRemove = [];
    private Control _roomInfoPanel = null!;
    /// <summary>
    /// Starts at 0, so the first tick builds the lists.
    /// </summary>
    private float _refreshTimer;
    /// <summary>
    /// No count can be -1, so the first comparison differs and even 0 to 0 is written.
    /// </summary>
    private (int Red, int Others) _shownAlive = (-1, -1);

    private static List<AbstractBattlePlayer> Players => GameModeManager.Instance.GetBattlePlayerList();

    public override void OnActivate()
    {
        base.OnActivate();
        // Kept in a field so that OnDeactivate unregisters the same panel that was registered
        // here.
        _roomInfoPanel = (Control)view.RoomInfoLabel.Parent!;
        BannerOffsetHelper.Register(view.TopBar);
        BannerOffsetHelper.Register(_roomInfoPanel);

        // Red always stands at the left, and may be the player's enemy.
        bool isRedFriend = GameDataManager.PlayerTeam == TeamManager.Team.red;
        foreach (TextBlock text in new[] { view.LeftTeamHeader, view.RedScoreLabel })
            text.Classes.Add(isRedFriend ? "friend" : "enemy");
        foreach (TextBlock text in new[] { view.RightTeamHeader, view.BlueScoreLabel })
            text.Classes.Add(isRedFriend ? "enemy" : "friend");
    }

    public void QuarterTick(float interval)
    {
        _refreshTimer -= interval;
        // The rebuild comes before UpdateEntryStates, so that new rows get their state in the same
        // tick.
        if (_refreshTimer <= 0)
        {
            _refreshTimer = RefreshInterval;
            RebuildLists();
        }

        UpdateEntryStates();
    }

    public override void OnDeactivate()
    {
        BannerOffsetHelper.Unregister(view.TopBar);
        BannerOffsetHelper.Unregister(_roomInfoPanel);
        base.OnDeactivate();
    }

    private void RebuildLists()
    {
        foreach (AbstractBattlePlayer player in Players)
        {
            if (!_entries.TryGetValue(player.Uid, out PlayerEntry? entry))
                _entries.Add(player.Uid, entry = CreateEntry(player));
            entry.NameLabel.Text = player.NickName;
            // Blank for a dead player or one without a vehicle.
            entry.VehicleLabel.Text = player is { IsAlive: true, Vehicle: not null } ? player.VehicleInfo?.GetDisplayName() ?? "" : "";
        }

        // The Uids are collected first, so that _entries is not changed while its keys are being
        // enumerated.
        _toRemove.AddRange(_entries.Keys.Where(static uid => !Players.Exists(player => player.Uid == uid)));
        foreach (int uid in _toRemove)
        {
            _entries.Remove(uid, out PlayerEntry? gone);
            ((Panel)gone!.Root.Parent!).Children.Remove(gone.Root);
        }

        _toRemove.Clear();
    }

    private PlayerEntry CreateEntry(AbstractBattlePlayer player)
    {
        var root = (Button)RootUI.GetTemplate("tpl-player-entry")!.Clone();
        root.Tag = player.Uid;
        root.Click += OnEntryClicked;
        (player.GetTeam() == TeamManager.Team.red ? view.LeftTeamList : view.RightTeamList).Children.Add(root);
        return new PlayerEntry(root, root.Part<TextBlock>("player-name"), root.Part<TextBlock>("vehicle-name"));
    }

    private void UpdateEntryStates()
    {
        (int Red, int Others) alive = (0, 0);
        foreach (AbstractBattlePlayer player in Players)
        {
            // True for a destroyed vehicle and also for none at all, because the pattern does not
            // match null.
            bool isDead = player.Vehicle is not { IsDestroyed: false };
            if (!isDead && player.GetTeam() == TeamManager.Team.red)
                alive.Red++;
            else if (!isDead)
                alive.Others++;

            // The null check matters: without it, players without vehicles would match when there
            // is no target.
            bool isTarget = player.Vehicle is not null && player.Vehicle == ctrl.CurrentTarget;
            // A player who joined since the last rebuild has no row yet and is passed over, though
            // he is already counted. The target keeps the active look even when destroyed, since
            // the dead look is withheld from it.
            _entries.GetValueOrDefault(player.Uid)?.Apply(isTarget, isDead && !isTarget);
        }

        if (alive == _shownAlive)
            return;

        _shownAlive = alive;
        view.RedScoreLabel.Text = $"{alive.Red}";
        view.BlueScoreLabel.Text = $"{alive.Others}";
    }

    private void OnEntryClicked(object? sender, RoutedEventArgs e)
    {
        // Looks the player up at the time of the click, because he may have left or lost his
        // vehicle since the row was made. In those cases nothing happens, and the camera mode
        // stays as it was.
        if (ctrl.Director is not { } director || (sender as Control)?.Tag is not int uid || Players.Find(player => player.Uid == uid)?.Vehicle is not { IsDestroyed: false } vehicle)
            return;

        director.SetAutoMode(false);
        director.ManualSelectVehicle(vehicle);
    }

    private sealed class PlayerEntry(Button root, TextBlock nameLabel, TextBlock vehicleLabel)
    {
        /// <summary>
        /// The default, neither target nor dead, fits a fresh row without either class, so nothing
        /// need be set for it.
        /// </summary>
        private (bool IsTarget, bool IsDead) _applied;

        public Button Root { get; } = root;
        public TextBlock NameLabel { get; } = nameLabel;
        public TextBlock VehicleLabel { get; } = vehicleLabel;

        public void Apply(bool isTarget, bool isDead)
        {
            if (_applied == (isTarget, isDead))
                return;

            _applied = (isTarget, isDead);
            Root.Classes.Set("ob-entry-active", isTarget);
            Root.Classes.Set("ob-entry-dead", isDead);
        }
    }
}
