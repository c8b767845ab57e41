/*
 * Keeps the menu, the number on the button and mainTankFireIndex in step. The setting read in
 * OnActivate decides between the pie menu and cycling, and AddListeners relies on that choice, so
 * activation has to come first. Either way the input just sets the index; the listener on the
 * index then updates the number. A change in the gun list rebuilds the menu and hides the button
 * if fewer than two guns remain.
 */
namespace Vantrel.Core;

/// <summary>Selects the main gun of a vehicle with several, for trigger and aim: from a pie menu, or by cycling.</summary>
public sealed class TankUIMainTankFireIndexComponent : TankUIComponent, IUpdatable
{
    private const int FontSize = 20;

    /// <summary>Opens the pie menu; null if the player has chosen to cycle through the guns instead.</summary>
    private PieMenuJoystick? _joystick;

    private static InputAction Key => InputActionManager.Instance.gameControl.Ground.MainFireToggle;
    private bool HasChoice => VehicleComponents.tankfireList.Count > 1;

    public override void OnActivate()
    {
        base.OnActivate();
        if (CommonDataManager.Instance.GetMiscSetting().toggleGunType == EToggleGunTypeOption.PieMenu)
            _joystick = new PieMenuJoystick(view.mainFire, Key, view.mainFireJoystick);
        ShowKey(view.mainFireToggleShortKey, Key, "MainFireButtonInfo");
        RefreshLayout();
        RefreshTankFireIndex();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.mainFire.MenuPickEvent += HandleMenuPickEvent;
        view.mainFireJoystick.OnEndJoystickMovement += HandleButtonClicked;
        Listen(VehicleComponents.tankfireList, (_, _) => RefreshLayout());
        Listen(VehicleComponents.mainTankFireIndex, (_, _) => RefreshTankFireIndex());
        // With a pie menu the joystick object has received the key itself, so listening here too
        // would also cycle the gun.
        if (_joystick is null)
            ListenToKey(Key, _ => SequentialToggleMainFire());
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _joystick?.Close();
    }

    public void Update(float dt)
    {
        if (HasChoice)
            _joystick?.Tick();
    }

    private void RefreshLayout()
    {
        // Closes an open menu before its items are replaced, as a pick is passed on as a plain
        // index into the gun list.
        _joystick?.Close();
        view.mainFireJoystick.IsVisible = HasChoice;
        // The number in front starts at 1 while the index starts at 0. TrimEnd removes the space
        // that an empty caption would leave: "[2] " becomes "[2]".
        view.mainFire.RefreshMenu(
            [.. VehicleComponents.tankfireList.Select(static (gun, i) => new DynamicPieMenuItem(() => $"[{i + 1}] {GunCaption.Of(gun)}".TrimEnd()))], FontSize);
    }

    private void RefreshTankFireIndex() => view.mainFireIndex.Text = StringManager.Instance.GetString(VehicleComponents.mainTankFireIndex.Get() + 1);

    private void SequentialToggleMainFire()
    {
        // Wraps round after the last gun: with three guns, index 2 gives (2 + 1) % 3 = 0, shown as
        // 1. HasChoice also keeps an empty list from causing a division by zero.
        if (HasChoice)
            VehicleComponents.mainTankFireIndex.Set((VehicleComponents.mainTankFireIndex.Get() + 1) % VehicleComponents.tankfireList.Count);
    }

    private void HandleMenuPickEvent(int index) => VehicleComponents.mainTankFireIndex.Set(index);
    private void HandleButtonClicked(Joystick button)
    {
        // A release cycles just in cycling mode, since the pie menu reports its choice through
        // MenuPickEvent. A cancelled touch changes nothing.
        if (_joystick is null && !button.WasCancelled)
            SequentialToggleMainFire();
    }
}
