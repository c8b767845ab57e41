/*
 * Follows a soldier through the events around his fights: assembly and removal, handing over to a
 * bot, smoke and supply. Each test gets a fresh DrillGround, which Dispose ends, and works on its
 * Game by holding keys and letting time run. Creation takes several frames, so the tests wait for
 * a state with RunUntil or count the frames themselves. Most end by checking that no error was
 * logged.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Infantry;

/// <summary>A soldier as a unit: spawning, death, ownership, and the effects of the field.</summary>
public sealed class SoldierUnitTests : IDisposable
{
    private readonly DrillGround _ground = new();

    private HeadlessGame Game => _ground.Game;

    public void Dispose() => _ground.Dispose();

    [Fact]
    public void One_who_is_removed_at_any_step_of_his_assembly_leaves_his_model_to_the_next()
    {
        ArmyInitSystem first = _ground.Target(default);
        CharacterMonoComponent model = first.character!;
        first.ManualDestroy();
        // Removes him after 0 to 7 frames, so the removal meets his assembly at a different step
        // each time.
        for (int frames = 0; frames < 8; frames++)
        {
            Game.Run(0.1f);
            ArmyInitSystem soldier = CreateVehicleUtility.CreateArmyBot(TestField.Info("sokolov"), Vector3.UnitY, Quaternion.Identity, TeamManager.Team.blue, isAttack: true, Troops.Armed("tt33"));
            for (int frame = 0; frame < frames; frame++)
                Game.Host.StepFrame(DrillGround.Frame);
            soldier.ManualDestroy();
        }

        Game.Run(0.1f);
        ArmyInitSystem last = _ground.Target(default);
        // Inactive parts are collected too, so capsules added twice or lost in one of the
        // broken-off assemblies show in the count of 11.
        List<InternalModule> capsules = model.Object.Collect<InternalModule>(inactive: true);
        Assert.Same(model, last.character);
        Assert.Equal(11, capsules.Count);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_weapon_that_cannot_be_loaded_is_left_behind_and_without_any_he_is_refused()
    {
        var gone = new WeaponInfo { assetGuid = "gone", vehicleName = "Musket" };
        ArmyInitSystem armed = Recruit(gone, VehicleInfoManager.Instance.ResolveWeaponGuids(["p38"])[0]), unarmed = Recruit(gone);
        // One bad weapon among good ones is dropped, but he needs at least one, so the second
        // recruit disappears.
        Game.RunUntil(() => armed.IsLoaded && unarmed.IsGone, atMostSeconds: 10);
        Assert.Equal("p38", Assert.Single(armed.Parts.weapons).weaponData.itemGUID);
        // Errors are expected here: one for the musket of each recruit.
        Assert.Equal(2, Game.Errors.Count(static error => error.Contains("'Musket'")));

        static ArmyInitSystem Recruit(params WeaponInfo[] weapons) => CreateVehicleUtility.CreateArmyBot(
            TestField.Info("vogel"), Vector3.UnitY, Quaternion.Identity, TeamManager.Team.blue, isAttack: false, unit => ((ArmyInitSystem)unit).weaponInfos = [.. weapons]);
    }

    [Fact]
    public void A_bot_takes_him_over_in_his_stride_and_gives_him_back()
    {
        ArmyInitSystem soldier = _ground.Player();
        var pawn = (BattleArmyPawn)soldier.basePawn!;
        Game.Hold(Key.W);
        Game.Run(0.5f);
        soldier.Container!.movementFSM.ToggleCrouch();
        Assert.Equal(EArmyMoveState.Crouch, soldier.State);
        pawn.ToBot();
        Game.Run(0.5f);
        // W is still held down, yet he stands idle, so the player's keys no longer reach him.
        Assert.Equal((false, EArmyMoveState.Idle), (soldier.IsLocalPlayer(), soldier.State));

        pawn.ToPlayer();
        Game.RunUntil(() => soldier.Player?.View is not null, atMostSeconds: 5);
        // The key is pressed anew after the change back. He then has to walk upright, although he
        // crouched before the bot took over.
        Game.LetGo(Key.W);
        Game.Hold(Key.W);
        Game.Run(0.5f);
        Assert.Equal((true, EArmyMoveState.Walk), (soldier.IsLocalPlayer(), soldier.State));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Smoke_hides_him_until_he_has_walked_out_of_it()
    {
        ArmyInitSystem soldier = _ground.Player();
        // The smoke lasts 60 s and the test at most about 17, so he can leave it only by walking
        // out and not because it has faded.
        SmokeAreaManager.Instance.CreateSmoke(new CreateSmokeParameter { Duration = 60, Scale = new SmokeProfile { radius = 6 }.GetScale() }).Forget("Smoke");
        Game.RunUntil(soldier.IsInSmoke, atMostSeconds: 5);
        Game.Press(Key.C);
        Game.Run(1);
        Assert.True(soldier.IsInSmoke());

        Game.Hold(Key.W);
        Game.RunUntil(() => !soldier.IsInSmoke(), atMostSeconds: 10);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_depot_fills_both_his_weapons()
    {
        SceneObject pad = Scene.Create("Depot");
        // The pad has an 8 m trigger, so he is supplied where he stands and doesn't have to walk.
        pad.Layer = SceneLayers.CollapseTriggerLayer;
        pad.Add<SphereCollider>(static area => (area.Radius, area.IsTrigger) = (8, true));
        pad.Add<PointFunctions>();
        ArmyWeapon[] weapons = _ground.Player().Parts.weapons;
        Array.ForEach(weapons, static weapon => weapon.ResetBulletCount(1));
        // Waits for both weapons, not just the one in his hands.
        Game.RunUntil(() => weapons.All(static weapon => weapon.GetClipCurBulletCount() == weapon.GetClipMaxBulletCount()), atMostSeconds: 20);
        Assert.Empty(Game.Errors);
    }
}
