/*
 * Plays from the login into a battle twice: with nothing but a gamepad, and as the mobile edition
 * on a screen with a notch. The first test steers the virtual cursor to one button after another
 * and uses WaitFor between screens, because the elements of a screen can be fetched only while it
 * is open. The second calls its local function Look at each stop, which gathers the controls that
 * begin under the notch, and asserts once at the end. Both share _game, which each test starts in
 * its own way.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

/// <summary>The game with a gamepad, and on a screen with a notch.</summary>
public sealed class GamepadCursorTests : IDisposable
{
    /// <summary>
    /// Each test has to set this before it uses the game, and Dispose relies on it too.
    /// </summary>
    private HeadlessGame _game = null!;

    /// <summary>
    /// Looked up at each use on the object that GamePreLoadRoot holds, so it works only after the
    /// game has started.
    /// </summary>
    private static VirtualCursorComponent Cursor => GamePreLoadRoot.Instance.Object.Get<VirtualCursorComponent>()!;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_gamepad_alone_leads_through_the_settings_into_a_battle_and_its_menu()
    {
        _game = HeadlessGame.StartAsPlayer(3);
        // Without a gamepad there is no cursor; the steering in PointAt brings it up.
        Assert.False(Cursor.IsShown);
        _game.PlugInGamepad();
        _game.PointAndPress(_game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        // The play button is of use only after the offline login has loaded the runtime.
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        _game.PointAndPress(_game.View<LoginPanel_ViewBinding>().PlayButton);
        WaitFor(UDocUIEnum.GARAGE_PANEL);
        GarageVisit.WaitForVehicle(_game);

        _game.PointAndPress(_game.View<GaragePanel_ViewBinding>().SettingButton);
        WaitFor(UDocUIEnum.GAME_SETTING_PANEL);
        SettingPanel_ViewBinding settings = _game.View<SettingPanel_ViewBinding>();
        _game.PointAndPress(settings.GraphicTab);
        Dropdown rate = GarageVisit.Row(settings.Content, "FrameRate")!.FindLogicalDescendantOfType<Dropdown>()!;
        _game.PointAndPress(rate);
        // The entries of a dropdown get their containers once the list is open, so some frames
        // must pass before the second one can be found and pressed.
        _game.Run(0.1f);
        _game.PointAndPress(rate.ContainerFromIndex(1)!);
        Assert.Equal(EVsyncOption.fps_30, CommonDataManager.Instance.GetBaseGraphic().vsync);
        _game.PointAndPress(settings.MiscTab);
        // The right stick scrolls what lies under the cursor, so the cursor has to be over the
        // content first.
        _game.PointAt(settings.ContentScroll);
        _game.Tilt(GamepadAxis.RightY, -1);
        _game.Run(0.2f);
        // A tilt lasts until another value is sent. Without this, the content would go on
        // scrolling.
        _game.Tilt(GamepadAxis.RightY, 0);
        Assert.True(settings.ContentScroll.Offset.Y > 0);

        // After one round through all input devices, the first is chosen again.
        _game.PointAndPress(settings.ControlTab);
        for (int i = 0; i < Enum.GetValues<InputDeviceType>().Length; i++)
            _game.PointAndPress(GarageVisit.Row(settings.Content, "InputDevice")!.Part<Button>("picker-next"));
        Assert.Equal(InputDeviceType.AutoDetect, CommonDataManager.Instance.GetControlSetting().InputDeviceType);

        // While the game waits for a key of the keyboard, a gamepad can cancel.
        _game.PointAndPress(settings.MappingTab);
        // Pressing the button of a mapping opens the overlay that waits for the new key.
        _game.PointAndPress(GarageVisit.Row(settings.Content, "Key_Ground_Move")!.FindLogicalDescendantOfType<Button>()!);
        Assert.True(settings.RebindOverlay.IsVisible);
        _game.PointAndPress(settings.RebindCancelButton);
        Assert.False(settings.RebindOverlay.IsVisible);
        // Start closes the settings, which uncovers the battle button of the garage.
        _game.Press(GamepadButton.Start);

        _game.PointAndPress(_game.View<GaragePanel_ViewBinding>().StartBattleButton);
        WaitFor(UDocUIEnum.MODE_SELECT_PANEL);
        // The first card leads to the capture zone mode, whose panel is awaited below.
        _game.PointAndPress(_game.View<ModeSelectPanel_ViewBinding>().CardGrid.Children[0]);
        WaitFor(UDocUIEnum.BATTLE_CONFIG);
        _game.PointAndPress(_game.View<BattleConfig_ViewBinding>().ConfirmButton);
        WaitFor(UDocUIEnum.CAPTURE_ZONE_PANEL);
        _game.PointAndPress(_game.View<CaptureZonePanel_ViewBinding>().DeployButton);
        // Once the player's vehicle is alive, the cursor has to go away by itself.
        _game.RunUntil(() => BattleSteps.Player.IsAlive && !Cursor.IsShown, atMostSeconds: 20);

        _game.Press(GamepadButton.Start);
        _game.RunUntil(() => Cursor.IsShown, atMostSeconds: 1);

        // With another device chosen, the gamepad can still hide and show the cursor.
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceKeyboardMouse;
        _game.Press(GamepadButton.Start);
        _game.RunUntil(() => !Cursor.IsShown, atMostSeconds: 1);
        // The button stays down here, unlike in Press. The cursor must appear during the hold, and
        // letting go must not hide it again, which the check after 0.1 seconds proves.
        _game.Hold(GamepadButton.Start);
        _game.RunUntil(() => Cursor.IsShown, atMostSeconds: 1);
        _game.LetGo(GamepadButton.Start);
        _game.Run(0.1f);
        Assert.True(Cursor.IsShown);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Nothing_to_press_lies_under_a_notch()
    {
        // Width of the notch in screen units, the same units in which Look compares the left
        // edges.
        const int notch = 120;
        var covered = new SortedSet<string>();
        _game = HeadlessGame.StartAsPlayer(3, new Edition { IsMobile = true });
        _game.Display.SetNotch(notch);
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        Look();
        Assert.Contains(UDocUIManager.MobilePlatformClass, _game.View<LoginPanel_ViewBinding>().root.Classes);
        _game.Click(_game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        _game.Click(_game.View<LoginPanel_ViewBinding>().PlayButton);
        WaitFor(UDocUIEnum.GARAGE_PANEL);
        GarageVisit.WaitForVehicle(_game);
        // These screens are opened through the manager instead of by clicks, and each is removed
        // before the next one opens.
        foreach (UDocUIEnum screen in (UDocUIEnum[])[UDocUIEnum.GAME_SETTING_PANEL, UDocUIEnum.MODE_SELECT_PANEL])
        {
            UDocUIManager.Instance.ShowGameComponentUI(screen);
            WaitFor(screen);
            Look();
            UDocUIManager.Instance.RemoveUI(screen);
        }

        _game.OpenForm(new FreeForAllGameMode());
        Look();
        _game.Confirm();
        Look();
        _game.Deploy();
        _game.RunUntil(() => _game.IsOpen<TankUICtrl>(), atMostSeconds: 20);
        Look();
        // The set is sorted and free of repeats, so a control that is covered at several stops
        // appears once in the message.
        Assert.True(covered.Count == 0, string.Join('\n', covered));

        // Adds to "covered" what a player could not reach at the present stop.
        void Look()
        {
            // Gives the screen half a second for its layout and for opening movements.
            _game.Run(0.5f);
            UiHost ui = _game.Ui();
            foreach (Control element in ui.Documents.GetVisualDescendants().OfType<Control>().Where(static element => element is Button or TextBox or ComboBox or Slider or DragCustom))
            {
                // Looks at the top left corner of each visible control that has a width. Corners
                // above the upper edge of the screen are left out. With a notch of 120, a button
                // that starts at 100 is reported and one at 120 is not. Many controls have no
                // telling name, so the nearest named ancestor is added.
                if (element is { IsEffectivelyVisible: true, Bounds.Width: > 0 } && element.TranslatePoint(default, ui.Root) is { Y: >= 0 } corner && ui.ToScreen(corner).X < notch)
                    covered.Add($"{element.Name} in {element.GetLogicalAncestors().OfType<Control>().FirstOrDefault(static above => above.Name is not null)?.Name}");
            }
        }
    }

    /// <summary>
    /// A screen may be open while the loading panel still covers it, so both conditions have to
    /// hold.
    /// </summary>
    private void WaitFor(UDocUIEnum screen) => _game.RunUntil(() => BattleSteps.IsShown(screen) && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
}
