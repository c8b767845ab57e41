/*
 * Checks how keys, buttons and axes become game actions, which kinds of device count as in use,
 * and when the cursor is locked. The tests feed input through the headless game and read the
 * outcome from InputActionManager and the display. Usages, disables, locks and unlocks are
 * registered under an owner object, so plain objects can play the tank, the menu and the chat. The
 * managers are reached through shared instances, which is why several tests undo their settings at
 * the end.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Input;

public sealed class PlayerInputTests : IDisposable
{
    /// <summary>
    /// xUnit creates an instance of this class for each test, so each one starts a game of its own.
    /// </summary>
    private readonly HeadlessGame _game = SampleScreens.Start();

    private static InputActionManager Actions => InputActionManager.Instance;
    private CursorMode Cursor => _game.Host.Service<DisplayService>().Display.Cursor;

    public void Dispose()
    {
        // The flag is static and would otherwise carry over into the next test.
        MouseLockManager.UseNewLockFlag = false;
        _game.Dispose();
    }

    [Fact]
    public void A_key_press_arrives_as_the_actions_that_it_is_bound_to()
    {
        List<string> performed = [];
        // Listens to all actions of the asset, so the list compared below also shows that no other
        // action reacted to the key. The comparison includes the order.
        foreach (InputAction action in Actions.gameControl.asset)
            action.Performed += _ => performed.Add(action.ToString());
        _game.Press(Key.C);
        Assert.Equal(["Aviation/LockDirection", "Ground/ReloadMaga", "Ground/Hydraulic", "Army/Crouch"], performed);

        _game.Hold(Key.W);
        Assert.Equal((0, 1), (Actions.gameControl.Ground.Move.Vector.X, Actions.gameControl.Ground.Move.Vector.Y));
        _game.LetGo(Key.W);
    }

    [Fact]
    public void Every_binding_of_a_keyboard_mouse_or_gamepad_names_a_control_that_exists()
    {
        InputDevices devices = _game.Host.Service<InputDevices>();
        string[] layouts = ["<Keyboard>", "<Mouse>", "<Gamepad>"];
        IEnumerable<InputBinding> bindings = Actions.gameControl.asset.Bindings.Concat(Actions.menuControl.asset.Bindings);
        // Bindings for other layouts are skipped. A control without a label counts as missing, and
        // a failure prints the paths concerned.
        Assert.Empty(bindings.Where(binding => layouts.Any(binding.Path.StartsWith) && devices.LabelOf(binding.Path).Length == 0).Select(binding => binding.Path));
    }

    [Fact]
    public void The_games_actions_are_on_while_somebody_plays_and_nobody_suppresses_them()
    {
        object tank = new(), menu = new(), chat = new();
        Assert.True(IsOn(), "nobody has asked for anything yet");
        Actions.AddUsage(tank);
        // Usages of one owner add up. After two adds and one removal the tank still counts once,
        // so the actions stay on until the second removal near the end.
        Actions.AddUsage(tank);
        Actions.RemoveUsage(tank);
        Assert.True(IsOn());
        Actions.AddDisable(menu);
        Actions.AddDisable(chat);
        // One remaining disable is enough to keep the actions off, here that of the chat.
        Actions.RemoveDisable(menu);
        Assert.False(IsOn());
        Actions.RemoveDisable(chat);
        Assert.True(IsOn());
        // With the last usage gone the actions are off, unlike at the start, when nobody had asked
        // yet.
        Actions.RemoveUsage(tank);
        Assert.False(IsOn());

        static bool IsOn() => Actions.gameControl.Ground.enabled;
    }

    [Fact]
    public void A_gamepad_that_lies_on_its_trigger_fires_only_until_the_player_chooses_keyboard_and_mouse()
    {
        InputDevices devices = _game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7 });
        // The trigger is pulled fully and no event ever returns it to 0. The device number ties
        // this event to the gamepad added above.
        devices.Queue(new InputEvent(InputEventKind.GamepadAxis) { Code = (int)GamepadAxis.RightTrigger, Device = 7, Value = 1 });
        _game.Run(0.1f);
        Assert.True(Actions.gameControl.Ground.MainGunFire.IsPressed);

        ControlSetting setting = CommonDataManager.Instance.GetControlSetting();
        setting.InputDeviceType = InputDeviceType.ForceKeyboardMouse;
        // The trigger is still at 1 here, so the action can end only because of the player's
        // choice.
        setting.ApplyControl();
        _game.Run(0.1f);
        Assert.False(Actions.gameControl.Ground.MainGunFire.IsPressed);
        // The keyboard must go on working, which shows that the choice silences the gamepad and
        // not the actions.
        _game.Hold(Key.W);
        Assert.Equal(1, Actions.gameControl.Ground.Move.Vector.Y);
        _game.LetGo(Key.W);
    }

    /// <summary>
    /// Each row gives the choice, whether a gamepad is plugged in, and the expected answers for
    /// keyboard, gamepad and touch. AutoDetect with a gamepad reports two kinds at once, while a
    /// forced choice reports its own kind alone, even ForceGamePad with nothing plugged in.
    /// </summary>
    [Theory]
    [InlineData(InputDeviceType.AutoDetect, false, true, false, false)]
    [InlineData(InputDeviceType.AutoDetect, true, true, true, false)]
    [InlineData(InputDeviceType.ForceKeyboardMouse, true, true, false, false)]
    [InlineData(InputDeviceType.ForceGamePad, false, false, true, false)]
    [InlineData(InputDeviceType.ForceTouchScreen, true, false, false, true)]
    public void What_the_player_uses_is_seen_or_chosen(InputDeviceType choice, bool hasGamepad, bool keyboard, bool gamepad, bool touch)
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = choice;
        if (hasGamepad)
            _game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7 });
        _game.Run(0.1f);
        Assert.Equal((keyboard, gamepad, touch), (Actions.IsKeyboardMouseConnected(), Actions.IsGamePadConnected(), InputActionManager.IsTouchScreen()));

        string hint = Actions.gameControl.Ground.MainGunFire.GetCertainDisplayString();
        // If both kinds are in use, the gamepad's label wins: the second row expects RT, not LMB.
        Assert.Equal(gamepad ? "RT" : keyboard ? "LMB" : "", hint);
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.AutoDetect;
    }

    [Fact]
    public void The_cursor_is_locked_for_a_unit_unless_a_panel_or_the_player_frees_it()
    {
        MouseLockManager locks = MouseLockManager.Instance;
        object tank = new(), menu = new();
        locks.AddLock(tank);
        // A lock has no effect on the cursor while the flag is off. The tank therefore asks again
        // once the flag is on.
        Assert.Equal(CursorMode.Free, Cursor);

        MouseLockManager.UseNewLockFlag = true;
        locks.AddLock(tank);
        Assert.Equal(CursorMode.Locked, Cursor);
        _game.Hold(Key.LeftAlt);
        Assert.Equal(CursorMode.Free, Cursor);
        locks.AddUnLock(menu);
        // Releasing Alt must not lock the cursor yet, because the menu's unlock outweighs the
        // tank's lock until it is removed.
        _game.LetGo(Key.LeftAlt);
        Assert.Equal(CursorMode.Free, Cursor);
        locks.RemoveUnLock(menu);
        Assert.Equal(CursorMode.Locked, Cursor);

        // A menu opens while the key is held, and the player releases the key in the menu.
        Actions.AddUsage(tank);
        _game.Hold(Key.LeftAlt);
        // From here the actions are off, so the release of Alt happens while they are disabled. It
        // must still be noticed, or the cursor would stay free after the menu has gone.
        Actions.AddDisable(menu);
        locks.AddUnLock(menu);
        _game.LetGo(Key.LeftAlt);
        Assert.Equal(CursorMode.Free, Cursor);
        Actions.RemoveDisable(menu);
        locks.RemoveUnLock(menu);
        Assert.Equal(CursorMode.Locked, Cursor);

        // If the player still holds the key when the menu closes, the next click must not fire.
        _game.Hold(Key.LeftAlt);
        Actions.AddDisable(menu);
        Actions.RemoveDisable(menu);
        // Alt was never released, so it frees the cursor again as soon as the actions are back,
        // and the lock returns with the release.
        Assert.Equal(CursorMode.Free, Cursor);
        _game.LetGo(Key.LeftAlt);
        Assert.Equal(CursorMode.Locked, Cursor);

        // Clear also drops the tank's lock, and without a lock the cursor is free.
        locks.Clear();
        Assert.Equal(CursorMode.Free, Cursor);
    }

    [Fact]
    public void A_gamepads_free_cursor_ends_with_the_key_for_it_and_with_the_gamepad()
    {
        _game.PlugInGamepad();
        _game.Run(0.1f);
        MouseLockManager.UseNewLockFlag = true;
        MouseLockManager.Instance.AddLock(this);
        // Select switches the free cursor on and off with each press, whereas Alt frees it only
        // while held.
        _game.Press(GamepadButton.Select);
        Assert.Equal(CursorMode.Free, Cursor);

        // Holding the key for the mouse's cursor replaces that of the gamepad, so the mouse aims again when the key is released.
        _game.Hold(Key.LeftAlt);
        Assert.Equal(CursorMode.Free, Cursor);
        _game.LetGo(Key.LeftAlt);
        Assert.Equal(CursorMode.Locked, Cursor);

        _game.Press(GamepadButton.Select);
        Assert.Equal(CursorMode.Free, Cursor);
        // Without the gamepad its button could no longer end the free cursor, so unplugging has to
        // do it.
        _game.PullOutGamepad();
        _game.Run(0.1f);
        Assert.Equal(CursorMode.Locked, Cursor);
        // Dispose resets only the flag, so the lock held by this test is removed here.
        MouseLockManager.Instance.Clear();
    }
}
