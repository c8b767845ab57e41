namespace Vantrel.Core;

/// <summary>The menu of orders to the bots nearby.</summary>
public sealed class VehicleBaseTacticActionComponent : VehicleBaseComponent, IUpdatable
{
    private const int FontSize = 20;

    private static readonly EClientTacticAction[] Actions =
        [EClientTacticAction.Attack, EClientTacticAction.Defence, EClientTacticAction.FollowMe, EClientTacticAction.CancelCommands];

    /// <summary>Null for units that nobody would obey.</summary>
    private PieMenuJoystick? _joystick;

    public override void OnActivate()
    {
        InputAction key = InputActionManager.Instance.gameControl.VehicleBase.TacticAction;
        view.messageActionJoystick.IsVisible = Vehicle is VehicleInitSystem;
        KeyHint.Show(view.messageActionShortKey, key, "MessageActionButtonInfo");
        view.messageAction.RefreshMenu([.. Actions.Select(static action => new PieMenuItem { Text = LocalizationManager.Get(action.ToString()) })], FontSize);
        if (view.messageActionJoystick.IsVisible)
            _joystick = new PieMenuJoystick(view.messageAction, key, view.messageActionJoystick);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.messageAction.MenuPickEvent += OnMenuPicked;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        view.messageAction.MenuPickEvent -= OnMenuPicked;
        view.messageActionJoystick.IsVisible = false;
        _joystick?.Close();
        _joystick = null;
    }

    public void Update(float dt) => _joystick?.Tick();

    private static void OnMenuPicked(int index)
    {
        ClientTacticActionClickEvent click = RecyclableVtrEvent.Get<ClientTacticActionClickEvent>();
        click.ClientTacticAction = Actions[index];
        VtrEventManager.DispatchEvent(click);
    }
}
