/*
 * Works the weapons in his hands and checks magazines, rate of fire, reloads, aiming and what the
 * battle screen shows of them. The tests use mouse and key events where the input itself matters,
 * and call the player's behaviour directly to change slots or zoom. Time decides most of them: the
 * runs between steps are chosen to end just before or after a reload or a bolt is done.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierWeaponTests : IDisposable
{
    private readonly DrillGround _ground = new(EDamageMode.HealthBased);

    private HeadlessGame Game => _ground.Game;
    private ArmUISystem_UIViewResource Hud => Game.Screen<ArmyUICtrl>().GetView()!;
    private ArmyPanel_ViewBinding Panel => Game.View<ArmyPanel_ViewBinding>();

    public void Dispose() => _ground.Dispose();

    [Fact]
    public void A_held_trigger_fires_at_the_weapons_rate_and_a_reload_hides_the_crosshair()
    {
        ArmyWeapon weapon = _ground.Player(weapons: "mp40").Weapon;
        int full = weapon.GetClipMaxBulletCount();
        Assert.True(Hud.crossHairUp.IsVisible);
        _ground.Send(new InputEvent(InputEventKind.MouseDown));
        Game.Run(2);
        _ground.Send(new InputEvent(InputEventKind.MouseUp));
        // The trigger is held for 2 s, so the count is 2 divided by the cooldown: one of 0.1 s
        // would give 20 rounds, and 19 to 21 would pass.
        Assert.Equal(2 / weapon.weaponData.mainPropertyData!.coolDown, full - weapon.GetClipCurBulletCount(), 1.5f);

        Game.Run(0.2f);
        Game.Press(Key.R);
        // Stops shortly before the reload is over, and the half second below carries it past the
        // end.
        Game.Run(weapon.GetReloadClipTime(isEmpty: false) - 0.3f);
        Assert.True(weapon.isReloading && !Hud.crossHairUp.IsVisible);
        Game.Run(0.5f);
        Assert.Equal(($"{full}", true), (Panel.AmmoCurrent.Text, Hud.crossHairUp.IsVisible));
    }

    [Fact]
    public void Whoever_lets_go_of_the_button_in_a_pause_no_longer_aims_after_it()
    {
        ArmyWeapon weapon = _ground.Player(weapons: "mp40").Weapon;
        _ground.Send(new InputEvent(InputEventKind.MouseDown) { Code = (int)MouseButton.Right });
        Game.Run(0.5f);
        Assert.True(weapon.isAim.Get());
        GameModeManager.Instance.PauseGame();
        Game.Run(0.5f);
        // The release happens while the game is paused, and it must still count when the game goes
        // on.
        _ground.Send(new InputEvent(InputEventKind.MouseUp) { Code = (int)MouseButton.Right });
        Game.Run(0.5f);
        GameModeManager.Instance.ContinueGame();
        Game.Run(0.5f);
        Assert.False(weapon.isAim.Get());
    }

    [Fact]
    public void Two_weapons_of_one_kind_keep_their_own_magazines_and_a_change_ends_a_reload()
    {
        ArmyInitSystem soldier = _ground.Player(default, "tt33", "tt33");
        int full = soldier.Weapon.GetClipMaxBulletCount();
        _ground.Shoot(soldier);
        Game.Run(0.5f);
        Game.Press(Key.R);
        Game.Run(0.5f);
        // Slot 1 must still be full, as the shot came from the other pistol. Back in slot 0 the
        // spent round must still be missing, which shows that changing weapons dropped the reload.
        foreach ((int slot, int rounds) in new[] { (1, full), (0, full - 1) })
        {
            soldier.Player!.SelectWeapon(slot);
            Game.Run(4);
            Assert.Equal($"{rounds}", Panel.AmmoCurrent.Text);
        }
    }

    [Fact]
    public void A_bolt_takes_its_time_whatever_he_does_meanwhile()
    {
        ArmyInitSystem soldier = _ground.Player(default, "mosin", "tt33");
        ArmyPlayerBehavior player = soldier.Player!;
        ArmyWeapon rifle = soldier.Weapon;
        int full = rifle.GetClipMaxBulletCount();
        player.RequestToggleZoom();
        Game.Run(0.5f);
        _ground.Shoot(soldier);
        // Goes to the pistol and back while the bolt is still working. The rifle's aim must be
        // fully gone in between and fully back afterwards, 0.3 s after each change.
        foreach (int slot in new[] { 1, 0 })
        {
            player.SelectWeapon(slot);
            player.RequestToggleZoom();
            Game.Run(0.3f);
            Assert.Equal(slot == 1 ? 0 : 1, rifle.AimComponent!.AimingFactor);
        }

        _ground.Shoot(soldier);
        // The second shot comes too early and must not use a round, so time spent with the other
        // weapon doesn't shorten the bolt.
        Assert.Equal(full - 1, rifle.GetClipCurBulletCount());
        float bolt = rifle.weaponData.mainPropertyData.coolDown;
        Game.Run(bolt);
        _ground.Shoot(soldier);
        Assert.Equal(full - 2, rifle.GetClipCurBulletCount());

        // The key is pressed right after a shot, while the bolt still works, and must lead to a
        // reload once that time is over.
        Game.Press(Key.R);
        Game.Run(bolt + 0.1f);
        Assert.True(rifle.isReloading);
    }

    [Fact]
    public void A_depot_fills_his_magazine()
    {
        ArmyInitSystem soldier = _ground.Player(weapons: "mp40");
        _ground.Shoot(soldier);
        SceneObject depot = Scene.Create("Depot");
        depot.Transform.Position = new Vector3(0, 0, 12);
        // The trigger covers z from 7 to 17, so he has to walk up to it.
        depot.Add<BoxCollider>(static box => (box.Size, box.IsTrigger) = (new Vector3(10), true));
        depot.Add<PointFunctions>();
        Game.Hold(Key.W);
        Game.Run(3);
        Game.LetGo(Key.W);
        Game.RunUntil(() => soldier.Weapon.GetClipCurBulletCount() == soldier.Weapon.GetClipMaxBulletCount(), PointFunctions.SupplyTime + 2);
    }

    [Fact]
    public void Health_is_marked_as_low_from_a_quarter_on()
    {
        IPawn pawn = _ground.Player().basePawn!;
        foreach (bool isLow in new[] { false, true })
        {
            // The border itself counts as low: of 100 points, 26 are not low yet and 25 are.
            pawn.hp.Set(pawn.defaultHP / 4 + (isLow ? 0 : 1));
            Assert.Equal((isLow, $"{pawn.hp.Get()} / {pawn.defaultHP}"), (Panel.HealthGroup.Classes.Contains("ap-health-low"), Panel.HealthText.Text));
        }
    }
}
