using Avalonia.Controls;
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
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Hide();
        Key.Started -= OnKeyDown;
        Key.Canceled -= OnKeyUp;
        view.TeamButton.Click -= OnOpenClicked;
        view.TeamCloseButton.Click -= OnCloseClicked;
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
        alive.Text = $"{players.Count(static player => player.IsAlive)}/{players.Length}";
        list.Children.Clear();
        foreach (AbstractBattlePlayer player in players.OrderByDescending(static player => (player.IsAlive, player.GetTotalDestroyed(), player.GetTotalDamage())))
            BindRow(RootUI.GetTemplate("tpl-team-player-row")!.CloneInto(list), player);
    }

    private static void BindRow(Control row, AbstractBattlePlayer player)
    {
        Write("player-name", player.NickName);
        Write("vehicle-rank", player.VehicleInfo?.GetDisplayRank() ?? "");
        Write("vehicle-name", player.GetVehicleName());
        Write("kills-value", StringManager.Instance.GetString(player.GetTotalDestroyed()));
        Write("damage-value", StringManager.Instance.GetString(player.GetTotalDamage()));
        row.Classes.Set(RowSelfClass, player.IsLocalPlayer());
        row.Classes.Set(RowDeadClass, !player.IsAlive);
        UDocUIUtil.FindElement<Control>(row, "revenge-icon")!.Opacity = RevengeManager.Instance.IsRevengeTarget(player.Uid) ? 1 : 0;
        if (FlagManager.Instance.TryGetFlagFromGuid(player.GetNationFlagGuid(), out Flag? flag))
            UDocUIUtil.FindElement<Icon>(row, "flag-icon")!.Sprite = UiSprite.Of(flag.GetIconFromYear(0));

        void Write(string name, string text) => UDocUIUtil.FindElement<TextBlock>(row, name)!.Text = text;
    }
}
