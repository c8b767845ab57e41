/*
 * Checks buttons whose function depends on how long they are held, on the loaded weapon, on the
 * sight or on another key, and the key names that the HUD shows. The constructor spawns a vehicle
 * in a HudField and waits for its HUD. The tests then press keys or gamepad buttons, let the game
 * run, and compare the state of the gun, radar and actions before and after.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.UI.Hud;
using Xunit;

namespace Vantrel.Tests.Input;

/// <summary>Buttons with several functions, and the names of keys in the HUD.</summary>
public sealed class SharedButtonTests : IDisposable
{
    private readonly HudField _field = new();
    private readonly VehicleInitSystem _tank;

    public SharedButtonTests()
    {
        _tank = _field.SpawnPlayer("gepard");
        Game.RunUntil(() => Game.IsOpen<TankUICtrl>(), atMostSeconds: 5);
        Game.Run(0.2f);
    }

    private HeadlessGame Game => _field.Game;
    /// <summary>
    /// Belongs to the vehicle spawned in the constructor. A test that replaces this vehicle has to
    /// fetch the new gun itself.
    /// </summary>
    private TankFire Gun => _tank.vehicleComponents.mainTankFire!;
    private static GameControl.GroundActions Keys => InputActionManager.Instance.gameControl.Ground;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_gamepad_takes_the_next_shell_and_a_new_magazine_if_the_button_is_held_or_there_is_no_other_shell()
    {
        var magazine = (MagazineReloadPlugin)Gun.ReloadPlugin!;
        // A full magazine would not be replaced, so one shot is fired first.
        FireOnce();
        int left = magazine.MegaNowNumber, loaded = Gun.currentBulletId;
        Game.PlugInGamepad();
        Game.Press(GamepadButton.West);
        // Waits as long as HoldButton holds, so that a late effect of the short press would show:
        // the shell changes and the magazine stays as it was.
        Game.Run(0.6f);
        int next = Gun.currentBulletId;
        Assert.NotEqual(loaded, next);
        Assert.Equal(left, magazine.MegaNowNumber);

        HoldButton();
        // The long press keeps the selected shell and empties the magazine to 0 for the new one.
        Assert.Equal((next, 0), (Gun.currentBulletId, magazine.MegaNowNumber));

        // With a full magazine, holding the button only selects the next shell type, like a short press.
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 20);
        int full = magazine.MegaNowNumber;
        HoldButton();
        Assert.Equal((false, full), (Gun.currentBulletId == next, magazine.MegaNowNumber));

        FireOnce();
        // Leaves ammunition for the loaded shell alone. With no other kind to choose, even a short
        // press must start a new magazine.
        for (int kind = 0; kind < Gun.bulletCountList.Length; kind++)
            Gun.bulletCountList[kind] = kind == Gun.currentBulletId ? 100 : 0;
        Game.Press(GamepadButton.West);
        Assert.Equal(0, magazine.MegaNowNumber);

        void FireOnce()
        {
            Game.RunUntil(Gun.IsReloaded, atMostSeconds: 20);
            Gun.Fire();
            Game.Run(0.1f);
        }

        void HoldButton()
        {
            Game.Hold(GamepadButton.West);
            Game.Run(0.6f);
            Game.LetGo(GamepadButton.West);
        }
    }

    [Fact]
    public void On_a_gamepad_the_button_of_the_fourth_shell_resets_the_range_where_there_is_none()
    {
        int resets = 0;
        Keys.GunElevationReset.Performed += _ => resets++;
        Game.PlugInGamepad();
        Game.Press(GamepadButton.DpadLeft);
        Assert.Equal(1, resets);

        // The first vehicle has no fourth shell and so reset the range. This one has it, so the
        // same button must select a shell and leave the count of resets at 1.
        _tank.ManualDestroy();
        TankFire gun = _field.SpawnPlayer("t55").vehicleComponents.mainTankFire!;
        int loaded = gun.currentBulletId;
        Game.RunUntil(() => Game.IsOpen<TankUICtrl>(), atMostSeconds: 5);
        Game.Run(0.2f);
        Game.Press(GamepadButton.DpadLeft);
        Assert.Equal((false, 1), (gun.currentBulletId == loaded, resets));
    }

    [Fact]
    public void The_stick_that_moves_the_cursor_does_not_drive_unless_it_did_before()
    {
        MouseLockManager.Instance.AddLock(this);
        Game.PlugInGamepad();
        Assert.Equal(1, Push());
        Game.Press(GamepadButton.Select);
        // The stick was already tilted when the cursor became free, so it goes on driving until it
        // returns to the centre.
        Assert.Equal(1, Keys.Move.Vector.Y);
        Game.Tilt(GamepadAxis.LeftY, 0);
        Game.Run(0.1f);
        // This push began with the cursor free, so it moves the cursor and the vehicle gets 0.
        Assert.Equal(0, Push());

        // The stick is centred before the cursor is locked again, so that the next push is a new
        // one.
        Game.Tilt(GamepadAxis.LeftY, 0);
        Game.Press(GamepadButton.Select);
        Assert.Equal(1, Push());

        // Tilts the stick fully and returns what reaches the vehicle. The stick stays tilted, so
        // callers centre it themselves.
        float Push()
        {
            Game.Tilt(GamepadAxis.LeftY, 1);
            Game.Run(0.1f);
            return Keys.Move.Vector.Y;
        }
    }

    /// <summary>A gamepad may be connected beside mouse and keyboard. Open screens stay open when the player changes devices.</summary>
    [Fact]
    public void Buttons_name_the_key_of_what_the_player_holds()
    {
        Game.PlugInGamepad();
        Game.Run(0.2f);
        TankUIPanel_UIViewResource hud = Game.Screen<TankUICtrl>().GetView()!;
        TextBlock sign = hud.fireExtinguisherShortKey;
        Assert.Equal("Select", sign.Text);
        Game.Press(Key.W);
        Assert.Equal("P", sign.Text);
        Game.Press(GamepadButton.South);
        Assert.Equal("Select", sign.Text);
        // The same view shows that the label changed in place and the screen was not opened anew.
        Assert.Same(hud, Game.Screen<TankUICtrl>().GetView());
    }

    [Fact]
    public void Ctrl_and_a_letter_work_the_radar_and_nothing_else()
    {
        int steps = 0, menus = 0;
        // R alone performs Gear and Ctrl alone performs Action. Together they must switch the
        // radar and leave both counts at 0, even after Ctrl is released.
        Keys.Gear.Performed += _ => steps++;
        Keys.Action.Performed += _ => menus++;
        BaseRadarSystem radar = _tank.GetRadarSystem()!;
        bool wasActive = radar.IsActive;
        Game.Hold(Key.LeftCtrl);
        Game.Press(Key.R);
        Game.LetGo(Key.LeftCtrl);
        Assert.Equal((!wasActive, 0, 0), (radar.IsActive, steps, menus));

        Game.Press(Key.R);
        Game.Hold(Key.LeftCtrl);
        Game.Run(0.3f);
        // Pressed one after the other, the keys do their own work once each, and the radar stays
        // as the combination left it.
        Assert.Equal((!wasActive, 1, 1), (radar.IsActive, steps, menus));
    }

    [Fact]
    public void One_key_shows_the_modules_outside_and_resets_the_range_in_the_sight()
    {
        List<InputAction> performed = [];
        Keys.XRay.Performed += _ => performed.Add(Keys.XRay);
        Keys.GunElevationReset.Performed += _ => performed.Add(Keys.GunElevationReset);
        Game.Press(Key.I);
        // Moves the camera into the sight, where the same key must reset the range instead of
        // showing the modules.
        _tank.vehicleComponents.playerCamera!.Zoom!.ToggleZoomState();
        Game.Run(0.1f);
        Assert.True(_tank.vehicleComponents.playerCamera.inZoomState);
        Game.Press(Key.I);
        // The list holds one entry for each press, so neither press performed both actions.
        Assert.Equal([Keys.XRay, Keys.GunElevationReset], performed);
    }
}
