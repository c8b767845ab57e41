/*
 * Plays whole battles in a headless game and checks that the cursor mode decides whether mouse and
 * gamepad aim and fire or move a pointer. Both tests open a Battlefield, set the numbers of bots
 * before Fight starts the mode, and then alternate input with stretches of game time, because
 * input takes effect in the frames that follow it. They end by checking that the game recorded no
 * errors.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Input;

/// <summary>Mouse and gamepad in a real battle: when they aim and fire, and when they move a pointer.</summary>
public sealed class BattleCursorTests
{
    [Theory]
    [InlineData(typeof(CaptureZoneGameMode))]
    [InlineData(typeof(FreeForAllGameMode))]
    [InlineData(typeof(NvsNGameMode))]
    public void A_free_cursor_neither_aims_nor_fires_and_no_held_key_outlasts_a_menu_or_another_window(Type mode)
    {
        using var field = new Battlefield();
        HeadlessGame game = field.Game;
        InputDevices devices = game.Host.Service<InputDevices>();
        IDisplay display = game.Host.Service<DisplayService>().Display;
        // The settings of all three modes are written on each run, so the mode that was passed in
        // finds its own. Capture zone and free for all get no bots, and the last one gets one tank
        // on each side.
        BattleSteps.Choose("capturezone", ("FriendTankNum", 0), ("EnemyTankNum", 0));
        BattleSteps.Choose("ffa", ("BotCount", 0));
        BattleSteps.Choose("nvn", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        game.Fight((BaseGameMode)Activator.CreateInstance(mode)!);

        TankFire gun = BattleSteps.Player.Gun();
        // The count runs through the whole test, so the expected totals grow from 0 to 1 to 2.
        int shots = 0;
        gun.OnFired.AddListener((_, _) => shots++);
        game.Run(3);
        // The gun must be ready first, otherwise a click that fires nothing would prove nothing.
        game.RunUntil(() => gun.canControl && gun.IsReloaded(), atMostSeconds: 20);
        Vector3 view = CameraAPI.GetCameraTransform()!.Forward;

        game.Hold(Key.LeftAlt);
        Send(new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(400, 0) });
        game.Click(new Vector2(display.PixelSize.X, display.PixelSize.Y) / 2);
        game.Run(1);
        Assert.Equal((CursorMode.Free, 0), (display.Cursor, shots));
        Assert.InRange(Turn.Between(view, CameraAPI.GetCameraTransform()!.Forward), 0, 0.5f);

        // The menu opens while Alt is down and Alt is released inside it. When the second Escape
        // closes the menu, the cursor must be locked again.
        game.Press(Key.Escape);
        game.LetGo(Key.LeftAlt);
        Assert.Equal(CursorMode.Free, display.Cursor);
        game.Press(Key.Escape);
        game.Run(0.5f);
        Assert.Equal(CursorMode.Locked, display.Cursor);

        // Alt and Tab switch to another window, which ends the press of these keys and of the trigger.
        Send(new InputEvent(InputEventKind.MouseDown));
        // No MouseUp follows this shot, so the trigger is still held when the focus goes.
        Assert.Equal(1, shots);
        game.Hold(Key.LeftAlt);
        Send(new InputEvent(InputEventKind.FocusLost));
        Send(new InputEvent(InputEventKind.FocusGained));
        // A trigger that still counted as held would fire once the gun is loaded, so the count of
        // 1 is checked only after that.
        game.RunUntil(gun.IsReloaded, atMostSeconds: 30);
        game.Run(0.5f);
        Assert.Equal((CursorMode.Locked, 1), (display.Cursor, shots));

        // The hidden pointer lies over a button. A player who fires must not trigger it or see its tooltip.
        Button below = game.Ui().Root.GetVisualDescendants().OfType<Button>().First(button => button.IsEffectivelyVisible && game.Ui().Input.TakesPointer(game.MiddleOf(button)));
        Send(new InputEvent(InputEventKind.MouseDown) { Position = game.MiddleOf(below) });
        Send(new InputEvent(InputEventKind.MouseUp) { Position = game.MiddleOf(below) });
        Assert.Equal((2, false), (shots, below.IsPointerOver));
        Assert.Empty(game.Errors);

        // Queues an event and runs 0.06 seconds, so that the game has handled it before the next
        // line looks at the result.
        void Send(InputEvent input)
        {
            devices.Queue(input);
            game.Run(0.06f);
        }
    }

    /// <summary>While a stick moves the gamepad's pointer, it does not steer. The player's next vehicle must start without the pointer.</summary>
    [Fact]
    public void A_gamepads_pointer_goes_with_the_vehicle()
    {
        using var field = new Battlefield();
        HeadlessGame game = field.Game;
        IDisplay display = game.Host.Service<DisplayService>().Display;
        BattleSteps.Choose("capturezone", ("FriendTankNum", 0), ("EnemyTankNum", 0));
        game.PlugInGamepad();
        game.Fight(new CaptureZoneGameMode());
        game.Run(1);
        Assert.Equal(CursorMode.Locked, display.Cursor);

        game.Press(GamepadButton.Select);
        Assert.Equal(CursorMode.Free, display.Cursor);
        BattleSteps.Player.Kill();
        game.RunUntil(static () => !BattleSteps.Player.IsAlive && BattleSteps.IsShown(UDocUIEnum.CAPTURE_ZONE_PANEL), atMostSeconds: 30);
        // The condition itself deploys, so the attempt is repeated until the player is alive.
        game.RunUntil(() =>
        {
            game.Deploy();
            return BattleSteps.Player.IsAlive;
        }, atMostSeconds: 30);
        game.Run(0.5f);
        Assert.Equal(CursorMode.Locked, display.Cursor);
        Assert.Empty(game.Errors);
    }
}
