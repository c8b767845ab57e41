/*
 * Fills a pie menu with actions and sends the picked one as a ClientTacticActionClickEvent.
 * OnActivate settles the list of actions and creates the joystick that opens the menu; Update
 * ticks it. The menu reports a pick only by its index, so the items and _actions must keep the
 * same order. RemoveListeners closes the joystick, and the next OnActivate creates a new one.
 */
namespace Vantrel.Core;

/// <summary>The menu of orders to bots, or of calls to the team in an online battle.</summary>
public sealed class VehicleBaseTacticActionComponent : VehicleBaseComponent, IUpdatable
{
    private const int FontSize = 20;

    private static readonly EClientTacticAction[] Orders =
        [EClientTacticAction.Attack, EClientTacticAction.Defence, EClientTacticAction.FollowMe, EClientTacticAction.CancelCommands];

    private static readonly EClientTacticAction[] Calls =
    [
        EClientTacticAction.Attack, EClientTacticAction.Defence, EClientTacticAction.Agree, EClientTacticAction.Negative, EClientTacticAction.Help,
        EClientTacticAction.CaptureBase, EClientTacticAction.FollowMe, EClientTacticAction.WellDone, EClientTacticAction.AttackBwd
    ];

    /// <summary>Calls by zone name.</summary>
    private static readonly (string Zone, EClientTacticAction Call)[] ZoneCalls =
    [
        ("A", EClientTacticAction.AttackAPoint), ("B", EClientTacticAction.AttackBPoint), ("C", EClientTacticAction.AttackCPoint),
        ("D", EClientTacticAction.AttackDPoint), ("E", EClientTacticAction.AttackEPoint), ("F", EClientTacticAction.AttackFPoint)
    ];

    /// <summary>
    /// Fixed on activation, so that an index picked later still means the same action.
    /// </summary>
    private EClientTacticAction[] _actions = [];

    /// <summary>Opens the menu. Offline, null for units whose orders bots would not follow.</summary>
    private PieMenuJoystick? _joystick;

    public override void OnActivate()
    {
        InputAction key = InputActionManager.Instance.gameControl.VehicleBase.TacticAction;
        bool isOffline = GameDataManager.OfflineMode.Get();
        // Only zones that exist on the map add a call, after the nine general ones. With zones A
        // and C there are 11 items, and index 10 is AttackCPoint.
        _actions = isOffline ? Orders : [.. Calls, .. ZoneCalls.Where(static zone => CaptureZoneManager.Instance.GetCaptureZoneFromName(zone.Zone) is not null).Select(static zone => zone.Call)];
        view.messageActionJoystick.IsVisible = !isOffline || Vehicle is VehicleInitSystem;
        KeyHint.Show(view.messageActionShortKey, key, "MessageActionButtonInfo");
        // Where the control is hidden no joystick is created, so the key opens no menu through
        // this component either.
        if (view.messageActionJoystick.IsVisible)
            _joystick = new PieMenuJoystick(view.messageAction, key, view.messageActionJoystick);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // These are plain events, so Listen gets one action to subscribe and one to unsubscribe.
        // The items are rebuilt whenever a pick begins, which also fetches their texts anew.
        Listen(() => view.messageAction.MenuBeginPickEvent += RefreshItems, () => view.messageAction.MenuBeginPickEvent -= RefreshItems);
        Listen(() => view.messageAction.MenuPickEvent += OnMenuPicked, () => view.messageAction.MenuPickEvent -= OnMenuPicked);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        view.messageActionJoystick.IsVisible = false;
        _joystick?.Close();
        // Update then skips the closed joystick.
        _joystick = null;
    }

    public void Update(float dt) => _joystick?.Tick();

    private void RefreshItems() =>
        view.messageAction.RefreshMenu([.. _actions.Select(static action => new PieMenuItem { Text = LocalizationManager.Get(action.ToString()) })], FontSize);

    private void OnMenuPicked(int index) => VtrEventManager.DispatchEvent(new ClientTacticActionClickEvent { ClientTacticAction = _actions[index] });
}
