using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Who fights on which side, and how well. It shows while its key is held, or until it is closed.</summary>
public sealed class GameModeTeamXmlComponent : GameModeXmlComponent, IQuarterTickable
{
    private const string RowSelfClass = "tp-row--self";
    private const string RowDeadClass = "tp-row--dead";

    /// <summary>While it is open, the list lies above the marks of the zones.</summary>
    private const int OpenOrder = 30;

    private static InputAction Key => InputActionManager.Instance.menuControl.Menu.Tab;

    public override void OnActivate() => view.TeamButton.IsVisible = GameModeManager.Instance.GetGameMode()?.CanShowTeam() == true;

    public override void AddListeners()
    {
        base.AddListeners();
        Key.Started += OnKeyDown;
        Key.Canceled += OnKeyUp;
        view.TeamButton.Click += OnOpenClicked;
        view.TeamCloseButton.Click += OnCloseClicked;
        view.TeamOverlay.Tapped += OnOverlayClicked;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Hide();
        Key.Started -= OnKeyDown;
        Key.Canceled -= OnKeyUp;
        view.TeamButton.Click -= OnOpenClicked;
        view.TeamCloseButton.Click -= OnCloseClicked;
        view.TeamOverlay.Tapped -= OnOverlayClicked;
    }

    public void QuarterTick(float interval)
    {
        if (view.TeamOverlay.IsVisible)
            RefreshTeams();
    }

    private void OnKeyDown(InputActionContext context) => Show();
    private void OnKeyUp(InputActionContext context) => Hide();
    private void OnOpenClicked(object? sender, RoutedEventArgs e) => Show();
    private void OnCloseClicked(object? sender, RoutedEventArgs e) => Hide();

    private void OnOverlayClicked(object? sender, TappedEventArgs e)
    {
        if (e.Source == view.TeamOverlay)
            Hide();
    }

    private void Show()
    {
        if (view.TeamOverlay.IsVisible || !view.TeamButton.IsVisible)
            return;

        RefreshTeams();
        view.TeamOverlay.IsVisible = true;
        RootUI.UIDocument.Order = OpenOrder;
        Motion.Play(view.TeamOverlay, "In");
        MouseLockManager.Instance.AddUnLock(this);
    }

    private void Hide()
    {
        if (!view.TeamOverlay.IsVisible)
            return;

        view.TeamOverlay.IsVisible = false;
        RootUI.UIDocument.Order = RootUI.GetUIOrder();
        MouseLockManager.Instance.RemoveUnLock(this);
    }

    /// <summary>Where everybody fights alone, the player has no friends.</summary>
    private void RefreshTeams()
    {
        ILookup<bool, AbstractBattlePlayer> sides = GameModeManager.Instance.GetBattlePlayerList().ToLookup(static player => player.GetTeam() == GameDataManager.PlayerTeam);
        RefreshTeamSection([.. sides[true]], view.AllyPlayerList, view.AllyAliveLabel);
        RefreshTeamSection([.. sides[false]], view.EnemyPlayerList, view.EnemyAliveLabel);
    }

    private void RefreshTeamSection(AbstractBattlePlayer[] players, Panel list, TextBlock alive)
    {
        alive.Text = $"{players.Count(static player => !IsLost(player))}/{players.Length}";
        while (list.Children.Count < players.Length)
            RootUI.GetTemplate("tpl-team-player-row")!.CloneInto(list);
        list.Children.RemoveRange(players.Length, list.Children.Count - players.Length);

        int row = 0;
        foreach (AbstractBattlePlayer player in players.OrderByDescending(static player => (!IsLost(player), player.GetTotalDestroyed(), player.GetTotalDamage())))
            BindRow(list.Children[row++], player);
    }

    /// <summary>Who still waits for a first vehicle, or whose next one is being put together, is not dead. Nor does the result kill anybody.</summary>
    private static bool IsLost(AbstractBattlePlayer player) => player.Vehicle is { IsDestroyed: true } && !GameModeManager.Instance.IsBattleResulted;

    private static void BindRow(Control row, AbstractBattlePlayer player)
    {
        Write("player-name", player.NickName);
        Write("vehicle-rank", player.VehicleInfo?.GetDisplayRank() ?? "");
        Write("vehicle-name", player.GetVehicleName());
        Write("kills-value", StringManager.Instance.GetString(player.GetTotalDestroyed()));
        Write("damage-value", StringManager.Instance.GetString(player.GetTotalDamage()));
        row.Classes.Set(RowSelfClass, player.IsLocalPlayer());
        row.Classes.Set(RowDeadClass, IsLost(player));
        UDocUIUtil.FindElement<Control>(row, "revenge-icon")!.Opacity = RevengeManager.Instance.IsRevengeTarget(player.Uid) ? 1 : 0;
        UDocUIUtil.FindElement<Icon>(row, "flag-icon")!.Sprite =
            UiSprite.Of(FlagManager.Instance.GetBattleIcon(player.GetNationFlagGuid(), player.VehicleInfo, isBot: player is OfflineBotBattlePlayer));

        void Write(string name, string text) => UDocUIUtil.FindElement<TextBlock>(row, name)!.Text = text;
    }
}
