/*
 * Fits skills to one kind of tank and checks in a headless game what they do, when they may be
 * used and whether they clean up after themselves. Most scenes start with With, which writes the
 * wanted skills into the tank's numbers and only then spawns the player, and go on with SkillOf,
 * which expects exactly one skill on the vehicle. The tests then turn the view, release the skill
 * and let the game run, because effects appear and end with game time. The equipment tests instead
 * fill the shared equipment storage before the spawn and empty it again afterwards.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Vehicle.Skills;

public sealed class SkillTests : IDisposable
{
    private const string Tank = "t34_85";

    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData("artillery")]
    [InlineData("resupply")]
    [InlineData("drone")]
    [InlineData("box-shield")]
    [InlineData("sphere-shield")]
    public void A_skill_serves_three_times_and_once_more_before_the_end_and_leaves_nothing_behind(string name)
    {
        VehicleInitSystem player = With(name);
        IPositiveSkill skill = SkillOf(player);
        _field.LookAt(player, new Vector3(0, 0, 200));
        // The baseline is counted after a second of running. Each use must later bring buffs,
        // components and guns back to exactly these three numbers.
        _field.Game.Run(1);
        (int Buffs, int Parts, int Guns) Count() => (player.VehicleBuffContainer!.GetAllBuffs().Count, player.Entity!.Components.Count, player.vehicleComponents.tankfireList.Count);
        (int, int, int) before = Count();
        Assert.DoesNotContain("Description", player.VehicleBuffContainer!.GetBuff<CrewSkillBuff>()!.GetSkillDescription());
        Assert.NotNull(skill.GetSkillIcon());

        for (int use = 0; use < 3; use++)
        {
            skill.CompleteCoolDown(1);
            Assert.True(skill.TryReleaseSkill());
            // The second try comes with no time in between and must be refused, since the first
            // has just used the skill.
            Assert.False(skill.TryReleaseSkill());
            // Without this half second the wait below could end at once, before the skill has
            // added anything to the counts.
            _field.Game.Run(0.5f);
            _field.Game.RunUntil(() => Count() == before, atMostSeconds: 31);
        }

        // The fourth use is still running when the tank dies, so the clean-up on death is tested
        // and not the normal end of the skill.
        skill.CompleteCoolDown(1);
        Assert.True(skill.TryReleaseSkill());
        _field.Game.Run(0.5f);
        player.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.RunUntil(() => player.IsGone && BulletManager.Instance.GetBulletComponents().Count == 0, atMostSeconds: 15);
        Assert.Empty(Scene.Collect<EnergyShieldMonoComponent>());
        Assert.Empty(Scene.Collect<WeaponSupportMonoComponent>());
    }

    [Theory]
    [InlineData("box-shield")]
    [InlineData("sphere-shield")]
    public void A_shield_stops_the_enemy_s_shell_and_lets_the_own_pass(string name)
    {
        VehicleInitSystem player = With(name), enemy = _field.Bot("is3", new Vector3(0, 0, 100));
        (List<BulletApplyDamageInfo> incoming, List<BulletApplyDamageInfo> outgoing) = (WeaponFixture.HitsOf(enemy), WeaponFixture.HitsOf(player));
        BulletData shot = enemy.vehicleComponents.mainTankFire!.bulletDataList.OfType<PenetrateBullet>().First();
        SkillOf(player).TryReleaseSkill();
        _field.Game.Run(1);

        // Both shells are made from the same shell data, so only the launching side differs. The
        // enemy's starts at z = 60 and must end on the shield, 5 to 9 m ahead of the player at the
        // origin.
        _field.Await(_field.Launch(enemy, shot, new Vector3(0, 1.2f, 60), -Vector3.UnitZ));
        // The player's shell starts at z = 4, inside the shield, and its first hit must lie near
        // the enemy at z = 100.
        _field.Await(_field.Launch(player, shot, new Vector3(0, 1.2f, 4), Vector3.UnitZ));
        _field.Game.Run(0.5f);
        Assert.InRange(Assert.Single(incoming).hitPoint.Z, 5, 9);
        Assert.All(player.referenceManager!.InternalModules, static module => Assert.Equal(module.Component!.MaxHitPoint, module.Component.CurrentHitPoint));
        Assert.InRange(outgoing[0].hitPoint.Z, 90, 105);
        // The shield was released more than a second ago and is still up, yet the cooldown must
        // not have begun to count.
        Assert.Equal(0, SkillOf(player).GetNowCdTime());
    }

    [Fact]
    public void The_drone_flies_ahead_shows_a_hidden_enemy_and_fires_where_the_player_looks()
    {
        // With all crosshairs shown, the drone's gun has one of its own, whose disappearance is
        // counted further down.
        CommonDataManager.Instance.GetMiscSetting().crosshairDisplayMode = ECrosshairDisplayMode.AllCrosshair;
        VehicleInitSystem player = With("drone"), enemy = _field.Bot("pt76", new Vector3(0, 0, 420));
        // The wall stands between the player at the origin and the enemy at z = 420. Its front
        // face is at z = 299, the depth at which the player aims later.
        BotField.AddBlock(new Vector3(0, 0, 300), new Vector3(40, 12, 2));
        // The release itself is the condition, so it is tried again until the skill accepts it.
        _field.Game.RunUntil(SkillOf(player).TryReleaseSkill, atMostSeconds: 2);
        enemy.GetIdentity()!.Hide();
        // The test hides the enemy by hand, so its becoming visible again is the drone's work.
        _field.Game.RunUntil(() => !enemy.GetIdentity()!.IsHidden(), atMostSeconds: 12);

        // The drone's gun joins the tank's guns at the end of the list. The reference is kept
        // because the gun is needed after it has left the list.
        TankFire gun = player.vehicleComponents.tankfireList[^1];
        TankUIPanel_UIViewResource view = _field.Game.Screen<TankUICtrl>().GetView()!;
        // Counted while the drone is out, so one fewer is expected once it has gone.
        int crosshairs = CountCrosshairs();
        var hits = new List<BulletApplyDamageInfo>();
        gun.OnBulletApplyDamage.AddListener(hits.Add);
        _field.LookAt(player, new Vector3(0, 3, 299));

        // The range in the sight applies to the tank's own gun, not to the drone.
        foreach (TurretController turret in player.vehicleComponents.turretControllerList)
            turret.fireAngle = 5;
        _field.Game.Run(1);
        gun.Fire();
        _field.Game.RunUntil(() => hits.Count > 0, atMostSeconds: 2);
        // A muzzle more than 20 m up shows that the shot came from the drone and not from the
        // tank.
        Assert.True(gun.GetFFPoint()!.Position.Y > 20);
        Assert.InRange(Vector3.Distance(hits[0].hitPoint, new Vector3(0, 3, 299)), 0, 12);

        // Damage by the drone's last shots counts, though the drone has left by then.
        _field.Game.RunUntil(() => !player.vehicleComponents.tankfireList.Contains(gun), atMostSeconds: 31);
        Assert.Equal(crosshairs - 1, CountCrosshairs());
        // The damage is reported by hand on the gun that has already been removed. The 40 must
        // still reach both the damage list on screen and the saved battle result.
        gun.OnDamaged.Invoke(40, enemy.GetPosition());
        Assert.Contains(_field.Game.Screen<VehicleBaseUICtrl>().GetView()!.damageList.GetLogicalDescendants().OfType<TextBlock>(), static text => text.Text == "40");
        player.Entity!.Get<VehiclePlayerBehavior>()!.TrySaveBattleResult();
        Assert.Equal(40, BattleRewardData.battleRewardQueue.Last().damage);
        // The queue is static, so this result would otherwise still be there for whatever reads it
        // next.
        BattleRewardData.battleRewardQueue.Clear();

        int CountCrosshairs() => ((Panel)view.pixelMatch).Children.Count(static child => child.Classes.Contains("cross"));
    }

    [Fact]
    public void Two_strikes_at_once_come_down_around_the_aim_each_shell_with_an_id_of_its_own()
    {
        VehicleInitSystem player = With("artillery", "artillery");
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(player);
        _field.LookAt(player, new Vector3(30, 0, 150));
        foreach (IPositiveSkill skill in TankUISkillComponent.SkillsOf(player))
        {
            skill.CompleteCoolDown(1);
            skill.TryReleaseSkill();
        }

        _field.Game.Run(13);
        // One shell can report several hits, so ids are counted instead of hits. If both strikes
        // gave out the same ids, the number would drop to about half, well below 20.
        Assert.InRange(hits.DistinctBy(static hit => hit.bulletUID).Count(), 20, 24);
        Assert.All(hits, static hit => Assert.InRange(Vector3.Distance(hit.hitPoint, new Vector3(30, 0, 150)), 0, 50));
    }

    [Fact]
    public void Supplies_reach_friends_near_by_at_the_price_of_half_their_power()
    {
        VehicleInitSystem player = With("resupply");
        // The first friend at 20 m is within reach and the second at 30 m is not. The third
        // vehicle is nearest, at 10 m, but belongs to the other side.
        VehicleInitSystem[] others = [_field.Bot("pt76", new Vector3(20, 0, 0), TeamManager.Team.red), _field.Bot("pt76", new Vector3(30, 0, 0), TeamManager.Team.red),
            _field.Bot("pt76", new Vector3(-10, 0, 0))];
        TankFire[] guns = [.. others.Select(static other => other.vehicleComponents.mainTankFire!)];
        // Empties the first kind of ammunition, so that IsBulletOut(0) later tells who has been
        // supplied.
        Array.ForEach(guns, static gun => gun.bulletCountList[0] = 0);
        BuffProperty power = others[0].vehicleComponents.trackController!.EnginePowerBuffedCoff;

        SkillOf(player).TryReleaseSkill();
        // The engine measured is that of the supplied friend, not the player's. It drops to half
        // at once and must be back at full power after 10.5 s.
        Assert.Equal(0.5f, power.GetBuffValue(1));
        _field.Game.Run(10.5f);
        Assert.Equal(1, power.GetBuffValue(1));
        Assert.Equal([false, true, true], guns.Select(static gun => gun.IsBulletOut(0)));
    }

    [Fact]
    public void An_ambush_comes_with_standing_still_and_goes_with_the_first_move_again_and_again()
    {
        VehicleInitSystem player = With("ambush");
        TankFire gun = player.vehicleComponents.mainTankFire!;
        float reload = gun.GetReloadTime();
        for (int round = 1; round <= 3; round++)
        {
            // The reload time must stay unchanged for 7 s, and the ambush must come within the 3 s
            // after that, so it starts 7 to 10 s after the tank last moved.
            _field.Game.Run(7);
            Assert.Equal(reload, gun.GetReloadTime());
            _field.Game.RunUntil(player.VehicleBuffContainer!.ContainsBuff<AmbushStandbyStatus>, atMostSeconds: 3);
            // A gun that takes 10 s to reload, for example, takes 8.5 s in ambush.
            Assert.Equal(0.85f * reload, gun.GetReloadTime(), 0.01f);

            // The gun is loaded faster in ambush, and must stay loaded when the ambush ends.
            gun.ReloadPlugin!.ResetReload();
            _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 10);
            // Shifting the body by one metre is the move that ends the ambush. It also restarts
            // the wait for the next round.
            player.GetRigidbody()!.Position += Vector3.UnitX;
            _field.Game.RunUntil(() => gun.GetReloadTime() == reload, atMostSeconds: 1);
            Assert.True(gun.IsReloaded());
        }
    }

    [Fact]
    public void The_player_takes_over_a_friend_while_the_own_tank_waits_and_comes_back_by_the_skill()
    {
        VehicleInitSystem own = With("take-control"), friend = _field.Bot("is3", new Vector3(10, 0, 80), TeamManager.Team.red);
        for (int use = 0; use < 3; use++)
        {
            SkillOf(own).CompleteCoolDown(1);
            // Seen from the origin, the friend is about 7 degrees to one side and this aim about
            // 27 degrees to the other, too far apart for a takeover. The refused try must not cost
            // the cooldown, as the next one has to succeed without another CompleteCoolDown.
            _field.LookAt(own, new Vector3(-40, 0, 80));
            Assert.False(SkillOf(own).TryReleaseSkill());
            // This aim passes 8 m beside the friend, not quite 6 degrees off, which is near
            // enough.
            _field.LookAt(own, new Vector3(2, 0, 80));
            Assert.True(SkillOf(own).TryReleaseSkill());
            _field.Game.Run(3);
            Assert.Same(friend, BaseInitSystem.MainPlayer);

            // The way back is a skill that the friend carries only during the takeover, so the
            // buff must be gone again afterwards.
            friend.VehicleBuffContainer!.GetBuff<BackToSourceVehicleSkill>()!.TryReleaseSkill();
            _field.Game.Run(1);
            Assert.True(own.IsLocalPlayer() && !friend.VehicleBuffContainer.ContainsBuff<BackToSourceVehicleSkill>());
        }

        // Three takeovers must not have moved the waiting tank from where it was spawned.
        Assert.InRange(own.GetPosition().Length(), 0, 1);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_takeover_ends_with_either_tank(bool isOwnLost)
    {
        VehicleInitSystem own = With("take-control"), friend = _field.Bot("is3", new Vector3(10, 0, 80), TeamManager.Team.red);
        _field.LookAt(own, new Vector3(2, 0, 80));
        Assert.True(SkillOf(own).TryReleaseSkill());
        _field.Game.Run(0.5f);

        // The loss of either tank must end the takeover. If the friend is lost, the player drives
        // the own tank again; if the own tank is lost, the friend remains but is no longer driven
        // by the player.
        VehicleInitSystem lost = isOwnLost ? own : friend, left = isOwnLost ? friend : own;
        lost.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.Run(7);
        Assert.False(PossessionService.IsActive || left.VehicleBuffContainer!.ContainsBuff<BackToSourceVehicleSkill>());
        Assert.Equal(!isOwnLost, left.basePawn!.IsPlayerControlled);
    }

    [Fact]
    public void Mounted_equipment_changes_reload_and_speed_by_its_figure_and_what_is_unknown_is_passed_over()
    {
        _field.Refit(Tank, static numbers =>
        {
            // This skill must be passed over without stopping the entry behind it: the handicap
            // still has to reach the bot, and SkillsOf must find nothing.
            var outdated = new SerializableBuffCasterRef();
            outdated.SetValue(new CrewSkillBuff { crewSkill = new EnergyShieldSkillConfig { version = 2 } });
            numbers.buffRefs = [outdated, VehicleSkills.Named("bot-handicap")];
        });
        AchievementManager.Instance.GetEquipmentStorageDataList().AddRange(((string[])["gun-rammer", "warp-drive", "turbocharger"])
            .Select(static guid => new EquipmentStorageData { equipmentGuid = guid, mountedVehicleGuid = TestField.Info(Tank).GetLoadGUID() }));
        // Both tanks are spawned while the equipment is in storage, and it names their common
        // vehicle. The ratios below therefore also show that only the player's tank gets it.
        VehicleComponents fitted = _field.Player(Tank).vehicleComponents, plain = _field.Bot(Tank, new Vector3(20, 0, 0)).vehicleComponents;
        AchievementManager.Instance.GetEquipmentStorageDataList().Clear();

        Assert.Equal(0.9f, fitted.mainTankFire!.GetReloadTime() / plain.mainTankFire!.GetReloadTime(), 0.001f);
        Assert.Equal(1.08f, fitted.trackController!.GetMaxSpeed() / plain.trackController!.GetMaxSpeed(), 0.001f);
        // The handicap is in the numbers of both tanks, but lowers the damage of the bot alone.
        Assert.Equal((1, 0.7f), (fitted.mainTankFire.DamageBuffedCoff.GetBuffValue(1), plain.mainTankFire.DamageBuffedCoff.GetBuffValue(1)));
        Assert.Empty(TankUISkillComponent.SkillsOf(fitted.mainTankFire.vehicleInitSystem!));
    }

    [Theory]
    [InlineData("elco80")]
    [InlineData("kestrel")]
    [InlineData("pt76")]
    public void A_turbocharger_makes_every_kind_of_drive_stronger_and_faster(string guid)
    {
        AchievementManager.Instance.GetEquipmentStorageDataList().Add(new EquipmentStorageData { equipmentGuid = "turbocharger", mountedVehicleGuid = TestField.Info(guid).GetLoadGUID() });
        VehicleInitSystem vehicle = _field.Player(guid);
        // The storage is emptied as soon as the vehicle stands, before any assertion can fail and
        // leave the turbocharger mounted.
        AchievementManager.Instance.GetEquipmentStorageDataList().Clear();
        Assert.NotEmpty(vehicle.GetEngines());
        // The cast is part of the test: a drive without a speed module fails here with an
        // exception.
        Assert.All(vehicle.GetEngines(), static drive =>
            Assert.Equal((1.12f, 1.08f), (drive.EnginePowerBuffedCoff.GetBuffValue(1), ((IVehicleSpeedModule)drive).MaxSpeedBuffedCoff.GetBuffValue(1))));
    }

    private static IPositiveSkill SkillOf(VehicleInitSystem vehicle) => TankUISkillComponent.SkillsOf(vehicle).Single();

    private VehicleInitSystem With(params string[] skills)
    {
        // The numbers are changed before the spawn, and the list is replaced, not extended, so the
        // tank carries just the skills named here.
        _field.Refit(Tank, numbers => numbers.buffRefs = [.. skills.Select(VehicleSkills.Named)]);
        return _field.Player(Tank);
    }
}
