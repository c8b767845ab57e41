/*
 * Checks how one game shows, and reports on, vehicles that other clients or the server control.
 * MirroredBattle sets up a battle with the player's own vehicle and another one, which repeats
 * what the own vehicle sends, shifted by Aside. Server.Say delivers a message to the game as if
 * the server had sent it, and Heard returns the messages the game has sent. Tests advance time
 * with Run or RunUntil between these steps, then compare the two vehicles or count the messages.
 * The helpers at the end announce further tanks and read buffs and module hit points.
 */
using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Network.Battle;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.Vehicle.Attachments;
using Xunit;
using Vector3 = System.Numerics.Vector3;

namespace Vantrel.Tests;

/// <summary>
/// Where a test claims that something happens once or not at all, it lets the battle run a little
/// longer before it counts. Without that time, a second message or effect could come after the
/// check and go unnoticed.
/// </summary>
public sealed class RemoteVehicleTests
{
    [Fact]
    public void Another_players_tank_drives_aims_and_fires_as_on_their_own_client()
    {
        using var battle = new MirroredBattle(isHost: false);
        Assert.True(battle.OwnTank.IsLocalPlayer());
        Assert.False(battle.OwnTank.basePawn!.IsRemoteControlled.Get());
        Assert.True(battle.OtherTank.basePawn!.IsRemoteControlled.Get());

        battle.Run(1);

        // Even a small turn of the gun is sent.
        SceneObject target = Scene.Create("Target");
        // The target stands 100 away along X and is later moved by 5 along Z, which turns the gun
        // by about three degrees.
        target.Transform.Position = battle.OwnTank.GetPlayerPosition() + new Vector3(100, 0, 0);
        battle.OwnTank.vehicleComponents.mainTurretController!.AddTargetProvider(new TurretTransformTargetProvider(target.Transform, -1));
        battle.Run(1);
        target.Transform.Position += new Vector3(0, 0, 5);
        battle.Run(1);
        Network.Battle.Vector3 aim = battle.OtherEntity.GetTurretTransform().AimDirection!;
        // The expected slope is 5 / 100 = 0.05. Comparing the ratio makes the length of the
        // direction irrelevant.
        Assert.Equal(0.05f, aim.Z / aim.X, 0.005f);

        VehicleInput input = battle.OwnTank.vehicleComponents.vehicleController!.vehicleInput!;
        double farthest = 0;
        double end = battle.Game.Host.RealNow + 8;
        // The condition doubles as the loop body: it steers and measures at each check. The end is
        // reached after 8 seconds, so the limit of 12 only matters if the game stalls.
        battle.RunUntil(() =>
        {
            (input.accelG, input.steerG) = (1, 0.2f);
            farthest = Math.Max(farthest, Vector3.Distance(battle.OwnTank.GetPosition() + battle.Aside, battle.OtherTank.GetPosition()));
            return battle.Game.Host.RealNow > end;
        }, 12);
        Assert.True(battle.OwnTank.GetPosition().Length() > 20, $"it came only {battle.OwnTank.GetPosition().Length():F1} m far");
        // The copy has to stay close, but a distance that never reaches 0.1 fails as well, since
        // updates over a network must show some delay.
        Assert.InRange(farthest, 0.1, 4);
        // The product of two unit vectors is 1 for equal directions. 0.98 allows about eleven
        // degrees, and the upper bound leaves room for rounding.
        Assert.InRange(Vector3.Dot(battle.OwnTank.InstanceMesh!.Transform.Forward, battle.OtherTank.InstanceMesh!.Transform.Forward), 0.98f, 1.001f);

        int shells = 0;
        VehicleInitSystem other = battle.OtherTank;
        // Only shells of the other tank count, since the player's own shot raises the same event.
        // The delegate is kept in a variable because the same one is needed to remove it.
        EventDispatcherDelegate<BulletSpawnedEvent> counter = launch => shells += launch.Bullet!.FireOwner!.baseInitSystem == other ? 1 : 0;
        VtrEventManager.AddListener(counter);
        TankFire gun = battle.OwnTank.vehicleComponents.mainTankFire!;
        battle.RunUntil(() => gun.IsReloaded(), 15);

        // A manipulated game may fire a shell that its gun does not have.
        long unknown = Vantrel.Core.Utils.BulletUIDUtil.EncodeUID(MirroredBattle.Other, gun.GetIndex(), 1000, 99);
        battle.Server.Say(new RspBroadcastPlayerBulletFire { VehicleId = MirroredBattle.Other, OneBullet = new OneBullet { BulletUid = unknown, FirePosition = new(), FireRotation = new(0, 0, 0, 1) } });
        // This shot is the regular one: the own gun fires, and its mirrored message must create
        // one shell at the other tank, although the message before it named a shell unknown to the
        // gun.
        gun.FireActionToClient(createBullet: true);
        battle.RunUntil(() => shells == 1, 3);
        // The event manager is static, so the listener would otherwise outlive this battle.
        VtrEventManager.RemoveListener(counter);
        Assert.Empty(battle.Game.Errors);
    }

    /// <param name="isHost">Whether this game is the host.</param>
    /// <param name="isShooterLost">Whether the shooter is lost before its shells hit.</param>
    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void Only_one_client_reports_the_damage_of_a_hit(bool isHost, bool isShooterLost)
    {
        // The three cases are a host, a host whose tank is lost before its shells hit, and a
        // client that is not the host. The last must report the hit but leave its effects to the
        // host.
        using var battle = new MirroredBattle(isHost, Network.Lobby.EDamageMode.EDamageModeModuleBase);
        VehicleInitSystem target = battle.OtherTank;
        TankFire gun = battle.OwnTank.vehicleComponents.mainTankFire!;
        // PointsOf builds a new array, so these values stay as they were before the hits.
        int[] before = PointsOf(target);
        battle.Run(1);
        if (isShooterLost)
        {
            // The loss comes from the server while no shell is in the air yet. The shells below
            // are then created directly at the gun of a dead tank.
            battle.Server.Say(new RspBroadcastPlayerDestroyed { VehicleId = MirroredBattle.Own });
            battle.RunUntil(() => !battle.OwnTank.IsAlive, 3);
        }

        // Fire into the middle of the target's side.
        Vector3 middle = target.GetPlayerPosition();
        for (int shot = 0; shot < 6; shot++)
        {
            // Each shell starts 15 before the target and flies along X. The height goes from 0.5
            // above the middle for the first shot to 0.5 below it for the sixth, so that different
            // modules are met. The shot number keeps the IDs apart.
            gun.CreateBullet(Vantrel.Core.Utils.BulletUIDUtil.EncodeUID(MirroredBattle.Own, gun.GetIndex(), 1000 + shot, 0), middle - new Vector3(15, 0.2f * shot - 0.5f, 0), Turn.Look(Vector3.UnitX), Vector3.UnitZ, gravity: false, gun.isFakeFire);
            battle.Run(0.4f);
        }

        // The report of the hit itself is expected in all three cases, so it can serve as the
        // signal that a shell has arrived.
        battle.RunUntil(() => battle.Heard<CmdPlayerBulletApplyDamage>().Any(), 3);
        battle.Run(0.5f);
        // Only on the host may hit points of modules change, and only the host may send the
        // changed modules and the feedback for the shooter.
        Assert.Equal(isHost, !before.SequenceEqual(PointsOf(target)));
        Assert.Equal(isHost, battle.Heard<CmdHostPlayerModuleStateChanged>().Any());
        Assert.Equal(isHost, battle.Heard<CmdHostPlayerBaseFire>().Any());
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void Smoke_appears_once_and_every_client_counts_the_charges()
    {
        using var battle = new MirroredBattle(isHost: false, Network.Lobby.EDamageMode.EDamageModeModuleBase, "ru251");
        IVehiclePawn own = battle.OwnTank.vehicleComponents.baseVehiclePawn!, other = battle.OtherTank.vehicleComponents.baseVehiclePawn!;
        // Charges and tubes are read before the launch, since the expected numbers are derived
        // from them.
        int charges = own.SmokeConsumeItem.GetCount();
        int tubes = battle.OwnTank.CurPlayerStateParam.smokeEmitProfile.launchTubes.Count;
        battle.Run(1);

        own.CreateSmoke();
        // One launch uses one charge but makes one cloud for each tube. Own and mirrored vehicle
        // together give twice the number of tubes: with 4 tubes, 8 clouds.
        battle.RunUntil(() => other.SmokeConsumeItem.GetCount() == charges - 1 && SmokeAreaManager.Instance.SmokeAreaComponents.Count == 2 * tubes, 6);
        battle.Run(2);
        Assert.Equal(2 * tubes, SmokeAreaManager.Instance.SmokeAreaComponents.Count);
        // Only the clouds of the own vehicle are reported. If the mirrored ones were sent too, the
        // number would be twice as high.
        Assert.Equal(tubes, battle.Heard<CmdCreateSmokeArea>().Count());
        Assert.Equal(charges - 1, own.SmokeConsumeItem.GetCount());
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void Hit_points_and_loss_of_a_vehicle_follow_the_server()
    {
        using var battle = new MirroredBattle(isHost: false);
        VehicleInitSystem other = battle.OtherTank;
        int lost = 0;
        other.OnVehicleDestroyed.AddListener(() => lost++);
        battle.Server.Say(new RspHostPlayerHpChanged { VehicleId = MirroredBattle.Other, Hp = 12 });
        battle.RunUntil(() => other.basePawn!.hp.Get() == 12, 3);
        Assert.True(other.IsAlive);

        // The loss is announced twice on purpose. The event must still be raised only once.
        for (int i = 0; i < 2; i++)
            battle.Server.Say(new RspBroadcastPlayerDestroyed { VehicleId = MirroredBattle.Other });
        battle.RunUntil(() => !other.IsAlive, 3);
        battle.Run(0.5f);
        Assert.Equal(1, lost);
        // The loss came from the server, so the game must not report it back, neither as the
        // driver nor as the host.
        Assert.Empty(battle.Heard<CmdPlayerSelfVehicleDestroy>());
        Assert.Empty(battle.Heard<CmdHostPlayerDestroyed>());
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void A_repair_is_reported_once_by_the_client_that_drives_the_vehicle()
    {
        using var battle = new MirroredBattle(isHost: false);
        PropValue<int> hp = battle.OwnTank.basePawn!.hp;
        // The repair is expected to end at this value, which is also what the client has to
        // report.
        int full = battle.OwnTank.basePawn.defaultHP;
        battle.Server.Say(new RspHostPlayerHpChanged { VehicleId = MirroredBattle.Own, Hp = 12 });
        battle.RunUntil(() => hp.Get() == 12, 3);
        // The buff is added to the player's own tank, which this game drives, so this game is the
        // one that has to report the result.
        battle.OwnTank.VehicleBuffContainer!.AddBuff(new PositiveResupplyBuff(new PositiveResupplySkillConfig { resupplyDuration = 0.5f, resupplySkillType = EResupplySkillType.ResupplyHp }));
        battle.RunUntil(() => hp.Get() == full, 3);

        // The host broadcasts the new hit points.
        battle.Server.Say(new RspHostPlayerHpChanged { VehicleId = MirroredBattle.Own, Hp = full - 1 });
        // One point less than full differs from the value the game has reached itself, which shows
        // that the message has been applied.
        battle.RunUntil(() => hp.Get() == full - 1, 3);
        battle.Run(0.5f);
        // Neither 12 nor the last value may be sent back, since both came from the server. The one
        // report left is that of the completed repair.
        CmdHostPlayerHpChanged told = Assert.Single(battle.Heard<CmdHostPlayerHpChanged>());
        Assert.Equal((MirroredBattle.Own, full), (told.VehicleId, told.Hp));
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void A_resupply_skill_takes_effect_on_the_friends_own_client()
    {
        using var battle = new MirroredBattle(isHost: false);
        TankFire gun = battle.OwnTank.vehicleComponents.mainTankFire!;
        // The total over all kinds of ammunition is the target for the resupply. The first kind is
        // emptied below, so the sum falls short until the buff has worked.
        int stock = gun.bulletCountList.Sum();
        battle.Server.Say(new RspHostPlayerHpChanged { VehicleId = MirroredBattle.Own, Hp = 12 });
        gun.bulletCountList[0] = 0;
        // Gives the friend's tank one buff of each kind. This game does not drive that tank, so it
        // can only announce the buffs and leave the effect to the friend's client.
        foreach (EResupplySkillType kind in Enum.GetValues<EResupplySkillType>())
            battle.OtherTank.VehicleBuffContainer!.AddBuff(new PositiveResupplyBuff(new PositiveResupplySkillConfig { resupplyDuration = 2, resupplySkillType = kind }));
        // Two reports are expected, both for the other vehicle.
        battle.RunUntil(() => battle.Heard<CmdControllerActiveBuffChanged>().Count() == 2, 1);
        CmdControllerActiveBuffChanged[] gifts = [.. battle.Heard<CmdControllerActiveBuffChanged>()];
        Assert.All(gifts, static gift => Assert.Equal(MirroredBattle.Other, gift.VehicleId));

        // Now the other way round: the server reports the buffs for the player's own vehicle.
        foreach (CmdControllerActiveBuffChanged gift in gifts)
            battle.Server.Say(new RspBroadcastActiveBuffChanged { VehicleId = MirroredBattle.Own, Operation = gift.Operation, ActiveBuff = gift.ActiveBuff });
        BuffProperty power = ((IVehicleEngineModule)battle.OwnTank.vehicleComponents.vehicleController!).EnginePowerBuffedCoff;
        // Waits until both gifts have become real resupply buffs on the own tank.
        battle.RunUntil(() => Supplies() == gifts.Length, 1);
        // The engine has half its power as long as the resupply runs, and the full value again at
        // the end.
        Assert.Equal(0.5f, power.GetBuffValue(1));
        battle.RunUntil(() => gun.bulletCountList.Sum() == stock && battle.OwnTank.basePawn!.hp.Get() == battle.OwnTank.basePawn.defaultHP, 4);
        // The owner's client announces the buffs as active on its own vehicle. These two come on
        // top of the two gifts for the friend, which the filter leaves out.
        Assert.Equal(2, battle.Heard<CmdControllerActiveBuffChanged>().Count(static told => told is { VehicleId: MirroredBattle.Own, Operation: EPlayerBuffOperation.EPlayerBuffOperationAdd }));
        Assert.Equal(1, power.GetBuffValue(1));
        Assert.Empty(battle.Game.Errors);

        // Counts only buffs that have an effect. Those that merely show another client's buff are
        // of a different type.
        int Supplies() => battle.OwnTank.VehicleBuffContainer!.GetAllBuffs().Count(static buff => buff is PositiveResupplyBuff);
    }

    [Fact]
    public void Hard_landings_are_reported_and_a_late_answer_does_not_undo_the_next_one()
    {
        using var battle = new MirroredBattle(isHost: false, guid: "f4f");
        BaseInitSystem own = battle.OwnEntity.Vehicle!;
        // The body is then put upside down at a height of 3 with a speed of 9 downwards, so that
        // it hits the ground hard and the aircraft takes damage.
        RigidBody body = own.GetRigidbody()!;
        int full = own.basePawn!.defaultHP;
        (body.Position, body.Rotation) = (new Vector3(0, 3, 0), Turn.About(Vector3.UnitZ, 180));
        (body.Velocity, body.AngularVelocity) = (new Vector3(0, -9, 0), Vector3.Zero);
        battle.RunUntil(() => battle.Heard<CmdHostPlayerHpChanged>().Any(), 5);
        battle.Run(2);
        int landed = own.basePawn.hp.Get();
        // The landing must cost at least two fifths of the hit points but must not destroy the
        // aircraft, because the next step needs it alive.
        Assert.InRange(landed, 1, full * 0.6f);

        Assert.True(own.basePawn.ApplyHitBoxDamage(null, 0, landed / 2));
        int left = own.basePawn.hp.Get();
        // The first answer repeats the value from the landing, which is higher than what the
        // second hit has left, and must be ignored. The second confirms the present value. The
        // third is lower and is accepted.
        foreach ((int answer, int expected) in new[] { (landed, left), (left, left), (1, 1) })
        {
            battle.Server.Say(new RspHostPlayerHpChanged { VehicleId = MirroredBattle.Own, Hp = answer });
            battle.Run(0.3f);
            Assert.Equal(expected, own.basePawn.hp.Get());
        }

        // The two losses are reported in the order in which they happened. The value 1 came from
        // the server and is not sent back.
        Assert.Equal([landed, left], battle.Heard<CmdHostPlayerHpChanged>().Select(static told => told.Hp));
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void The_host_decides_on_repairs_and_hard_landings_and_keeps_its_hits()
    {
        using var battle = new MirroredBattle(isHost: true, Network.Lobby.EDamageMode.EDamageModeHybrid);
        IPawn other = battle.OtherTank.basePawn!;
        // Traces what a host accepts. 60 is lower and is taken over; 80 would undo damage, so 60
        // stays; the greatest integer stands for a repair and gives full hit points; 30 is taken
        // over, and its repetition changes nothing.
        foreach ((int said, int left) in new[] { (60, 60), (80, 60), (int.MaxValue, other.defaultHP), (30, 30), (30, 30) })
        {
            battle.Server.Say(new RspHostPlayerHpChanged { VehicleId = MirroredBattle.Other, Hp = said });
            battle.Run(0.3f);
            Assert.Equal(left, other.hp.Get());
        }

        // Four reports answer five messages. The refused 80 is answered with the valid 60, and the
        // repeated 30 needs no answer.
        Assert.Equal([60, 60, other.defaultHP, 30], battle.Heard<CmdHostPlayerHpChanged>().Select(static told => told.Hp));

        InternalModule engine = battle.OtherTank.ModuleManager!.InternalModules.First(static module => module.moduleType == EInternalModuleType.Engine);
        // Far more damage than the module can take, so the engine is destroyed by this host's own
        // hit.
        engine.Component!.DoDamage(null, 10_000);
        foreach (EModuleState said in new[] { EModuleState.EModuleStateMiddle, EModuleState.EModuleStateDestroyed })
        {
            // The first message repairs the engine to half its points. The second says that it is
            // destroyed, which the host does not accept, so the engine stays in its middle state
            // both times.
            battle.Server.Say(new RspHostPlayerModuleStateChanged { VehicleId = MirroredBattle.Other, VehicleModuleState = new VehicleModuleState { ModuleId = (int)engine.GetIndex(), HitPoint = engine.Component.MaxHitPoint / 2, ModuleState = said } });
            battle.Run(0.3f);
            Assert.Equal(InternalModuleState.Middle, engine.Component.GetModuleState());
        }

        // The first report comes from the host's own hit and the second from the accepted repair.
        // The third repeats the valid state in answer to the refused message.
        Assert.Equal(
            [EModuleState.EModuleStateDestroyed, EModuleState.EModuleStateMiddle, EModuleState.EModuleStateMiddle],
            battle.Heard<CmdHostPlayerModuleStateChanged>().Select(static told => told.VehicleModuleState!.ModuleState));
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void A_buff_is_shown_on_other_clients_and_keeps_its_ID_when_the_bot_changes_client()
    {
        using var battle = new MirroredBattle(isHost: false);
        var resupply = new PositiveResupplyBuff(new PositiveResupplySkillConfig());
        battle.OwnTank.VehicleBuffContainer!.AddBuff(resupply);
        // The other tank is remote, so the mirrored buff appears there only as a display of its
        // kind, without the effect of a resupply.
        battle.RunUntil(() => ShownOn(battle.OtherTank) is [EBuffTypeId.Resupply], 3);

        // The other vehicle's player has left: a bot takes over, driven by this game.
        var proxies = new RspBroadcastBotProxy();
        // A vehicle is handed over by naming the player whose game is to drive the bot, here this
        // game itself.
        proxies.VehicleBotProxies.Add(new VehicleBotProxy { VehicleId = MirroredBattle.Other, IsBot = true, BotProxyPlayerId = ScriptedBattleServer.Self });
        battle.Server.Say(proxies);
        // The handover has to be complete before the next buff is added, or it would count as a
        // gift to another client's vehicle.
        battle.RunUntil(battle.OtherEntity.IsLocalControl, 3);
        Assert.False(battle.OtherTank.basePawn!.IsRemoteControlled.Get());
        battle.OtherTank.VehicleBuffContainer!.AddBuff(new PositiveResupplyBuff(new PositiveResupplySkillConfig()));
        battle.RunUntil(() => battle.Heard<CmdControllerActiveBuffChanged>().Any(static change => change.VehicleId == MirroredBattle.Other), 3);
        CmdControllerActiveBuffChanged taken = battle.Heard<CmdControllerActiveBuffChanged>().Last(static change => change.VehicleId == MirroredBattle.Other);
        // The new buff continues the one that was shown before: it is sent as an update with the
        // known ID 0, not as an additional buff.
        Assert.Equal((EPlayerBuffOperation.EPlayerBuffOperationUpdate, 0), (taken.Operation, taken.ActiveBuff!.InstanceId));
        // The real buff has taken the place of the displayed one, which must not remain beside it.
        Assert.Empty(ShownOn(battle.OtherTank));
        Assert.Empty(battle.Game.Errors);
    }

    /// <param name="isHandedOver">Whether the server hands the bot over to this game before its tank has loaded.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Messages_about_a_vehicle_that_is_still_loading_apply_once_it_is_ready(bool isHandedOver)
    {
        const uint tank = 3, bot = 9;
        using var battle = new MirroredBattle(isHost: false);
        // From here on the tank is known but not yet loaded, and the messages below reach the game
        // in that time.
        TellOfTank(battle, tank, bot, ETeam.ETeamRed, "m1a1", new Vector3(-40, 0.3f, 0));
        // Buffs 4 and 5 are added and 5 is removed again. If the messages are kept in order, only
        // the resupply with ID 4 is left when the tank is ready.
        foreach ((EPlayerBuffOperation operation, int id, EBuffTypeId type) in new[]
        {
            (EPlayerBuffOperation.EPlayerBuffOperationAdd, 4, EBuffTypeId.Resupply),
            (EPlayerBuffOperation.EPlayerBuffOperationAdd, 5, EBuffTypeId.WeaponSupport),
            (EPlayerBuffOperation.EPlayerBuffOperationRemove, 5, EBuffTypeId.WeaponSupport)
        })
        {
            battle.Server.Say(new RspBroadcastActiveBuffChanged { VehicleId = tank, Operation = operation, ActiveBuff = new ActiveBuff { BuffTypeId = (int)type, InstanceId = id } });
        }

        // Smoke and active protection are each set to one charge, so that the values can be told
        // from those of a freshly loaded tank.
        battle.Server.Say(new RspBroadcastVehicleConsume { VehicleId = tank, VehicleConsumeType = EVehicleConsumeType.EVehicleConsumeTypeSmoke, VehicleConsumeState = new VehicleConsumeState { Count = 1, UsedTime = -45 } });
        battle.Server.Say(new RspBroadcastPlayerAPSState { VehicleId = tank, ApsState = new APSConsumeState { AmmoRemaining = 1 } });
        if (isHandedOver)
            HandOver();

        // The entity itself may not exist at first. The comparison with true treats that like a
        // vehicle that is not ready.
        battle.RunUntil(() => BattleService.G!.VehicleEntityManager.GetVehicleEntityFromVehicleId(tank)?.IsVehicleValid() == true, 10);
        AbstractClientBattleVehicleEntity entity = BattleService.G!.VehicleEntityManager.GetVehicleEntityFromVehicleId(tank)!;
        var vehicle = (VehicleInitSystem)entity.Vehicle!;

        // On a busy machine, the tank may be ready before the last messages have arrived.
        battle.RunUntil(() => vehicle.vehicleComponents.GetAttachments<VehicleApsAttachment>()[0].Component!.GetAmmoRemaining() == 1, 3);
        Assert.Equal([EBuffTypeId.Resupply], ShownOn(vehicle));
        Assert.Equal(1, vehicle.vehicleComponents.baseVehiclePawn!.SmokeConsumeItem.GetCount());
        if (isHandedOver)
        {
            vehicle.VehicleBuffContainer!.AddBuff(new PositiveResupplyBuff(new PositiveResupplySkillConfig()));
            battle.RunUntil(() => battle.Heard<CmdControllerActiveBuffChanged>().Any(), 3);
            // The added resupply must carry the ID 4 of the buff that the server announced before
            // loading. A new number would leave two buffs on the other clients.
            Assert.Equal(4, battle.Heard<CmdControllerActiveBuffChanged>().First().ActiveBuff!.InstanceId);
        }
        else
        {
            // In the other case the bot changes hands only now, after loading. Both orders must
            // lead to the report below.
            HandOver();
        }

        // The game that takes over the tank reports its ammunition.
        battle.RunUntil(() => battle.Heard<CmdControllerFireSystemAmmunitionCount>().Any(static told => told.VehicleId == tank), 3);
        Assert.Empty(battle.Game.Errors);

        // Makes this game the driver of the bot. Depending on the case, it is called before or
        // after the tank has loaded.
        void HandOver()
        {
            var proxies = new RspBroadcastBotProxy();
            proxies.VehicleBotProxies.Add(new VehicleBotProxy { VehicleId = tank, IsBot = true, BotProxyPlayerId = ScriptedBattleServer.Self });
            battle.Server.Say(proxies);
        }
    }

    [Fact]
    public void An_aircraft_flies_on_when_another_client_takes_over_and_falls_when_it_is_lost()
    {
        const uint bot = 3, pilot = 9;
        using var battle = new MirroredBattle(isHost: false);
        // The player is announced before the aircraft, whose state refers to the player by ID.
        battle.Server.Say(new RspBroadcastNewPlayerJoinBattleRoom { NewJoinedBattlePlayerState = new BattlePlayerState { PlayerId = pilot, NickName = "Bot", Team = ETeam.ETeamBlue, IsBot = true, Avatar = new() } });
        // The aircraft starts at a height of 800, and its state already names this game as the one
        // that flies the bot.
        FlightVehicleState state = MirroredBattle.Aircraft(bot, pilot, "mig29", new Vector3(0, 800, 0));
        (state.VehicleControllerState!.IsBot, state.VehicleControllerState.BotProxyPlayerId) = (true, ScriptedBattleServer.Self);
        battle.Server.Say(new RspBroadcastPlayerJoinVehicle { ErrorCode = Network.Common.ErrorCode.ErrorCodeSuccess, FlightVehicleState = state });
        battle.RunUntil(() => BattleService.G!.VehicleEntityManager.GetVehicleEntityFromVehicleId(bot)?.IsVehicleValid() == true, 10);
        AbstractClientBattleVehicleEntity entity = BattleService.G!.VehicleEntityManager.GetVehicleEntityFromVehicleId(bot)!;
        RigidBody body = entity.Vehicle!.GetRigidbody()!;
        battle.Run(3);

        // The bot goes to another client, back to this game and away again, so that both
        // directions of the change are covered, and the first one twice.
        foreach ((uint game, bool isHere) in new[] { (MirroredBattle.Somebody, false), (ScriptedBattleServer.Self, true), (MirroredBattle.Somebody, false) })
        {
            (Vector3 place, float speed, double start) = (body.Position, body.Velocity.Length(), battle.Game.Host.Now);
            var proxies = new RspBroadcastBotProxy();
            proxies.VehicleBotProxies.Add(new VehicleBotProxy { VehicleId = bot, IsBot = true, BotProxyPlayerId = game });
            battle.Server.Say(proxies);
            // Physics moves the body only where the aircraft is flown. It must therefore be
            // kinematic exactly when another client has control.
            battle.RunUntil(() => entity.IsLocalControl() == isHere && body.IsKinematic != isHere, 3);
            battle.Run(0.2f);
            // The aircraft may have moved no farther than its speed allows in the time that has
            // passed, plus 0.4 seconds. At a speed of 200 and after 0.5 seconds, the limit is 200
            // * 0.9 = 180, so a jump would be noticed.
            Assert.InRange(Vector3.Distance(body.Position, place), 0, speed * (0.4f + (float)(battle.Game.Host.Now - start)));
            // The change of client may alter the speed by a fifth at most. An aircraft that stops
            // or starts again from zero fails.
            Assert.InRange(body.Velocity.Length(), speed * 0.8f, speed * 1.2f);
        }

        battle.Server.Say(new RspBroadcastPlayerDestroyed { VehicleId = bot });
        battle.RunUntil(() => !entity.Vehicle.IsAlive, 3);
        float height = body.Position.Y;
        // The body was last moved by messages of another client. After the loss it has to fall by
        // itself, although no further updates arrive.
        battle.RunUntil(() => body.Position.Y < height - 5, 5);
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void A_loss_during_a_change_of_host_reaches_all_clients()
    {
        using var battle = new MirroredBattle(isHost: true, Network.Lobby.EDamageMode.EDamageModeHybrid);

        // This game has seen the last hit, and learns at the same moment that it is no longer the host.
        battle.OwnTank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        // No time passes between the last hit and the change of host, so the loss has not been
        // sent while this game was still the host. It has to be reported all the same.
        BattleService.G!.SetLogicHost(MirroredBattle.Somebody);
        battle.RunUntil(() => battle.Heard<CmdHostPlayerDestroyed>().Any(static loss => loss.VehicleId == MirroredBattle.Own), 3);

        // Other games may still see the player's tank and shoot at it after its wreck has disappeared in this game.
        battle.RunUntil(() => battle.OwnTank.IsGone, 10);
        // The message names a target that no longer exists in this game. It must be handled
        // without an error, which the check at the end covers.
        battle.Server.Say(new RspPlayerBulletApplyDamage
        {
            VehicleId = MirroredBattle.Other,
            BulletApplyDamage = new BulletApplyDamage { BulletUid = MirroredBattle.Other, HitVehicleId = MirroredBattle.Own, DamageType = EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit, BulletDirection = new(0, 0, 1), HitPoint = new(), HitPointRelativeToHitBox = new(), HitNormal = new() }
        });

        // The next host reports the damage of the last hit, and leaves before it can report the kill.
        battle.Server.Say(new RspHostPlayerHpChanged { VehicleId = MirroredBattle.Other, Hp = 0 });
        // Zero hit points came from the previous host, but no loss was announced. As the new host,
        // this game has to notice that and report the kill itself.
        battle.Server.Say(new RspBroadcastLogicHostPlayerId { LogicHostPlayerId = ScriptedBattleServer.Self });
        battle.RunUntil(() => battle.Heard<CmdHostPlayerDestroyed>().Any(static loss => loss.VehicleId == MirroredBattle.Other), 3);
        Assert.False(battle.OtherTank.IsAlive);
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void The_player_sees_which_enemy_a_friend_aims_at()
    {
        using var battle = new MirroredBattle(isHost: false);
        const uint friend = 3, enemy = 4;

        // Place both tanks far to the side, or the player's own tank would spot the enemy.
        TellOfTank(battle, friend, 9, ETeam.ETeamBlue, "t34_85", new Vector3(-800, 0.3f, 0));
        TellOfTank(battle, enemy, 10, ETeam.ETeamRed, "t34_85", new Vector3(-800, 0.3f, 150));
        AbstractClientBattleVehicleEntity? Find(uint id) => BattleService.G!.VehicleEntityManager.GetVehicleEntityFromVehicleId(id);
        battle.RunUntil(() => Find(friend)?.IsVehicleValid() == true && Find(enemy)?.IsVehicleValid() == true, 10);
        // Makes sure that the layout still holds: if the view distance of the own tank grew beyond
        // 800, the test would no longer show what it claims.
        Assert.True(battle.OwnTank.GetViewDistance() < 800);

        // Asks for the whole team, so it is true if any of its vehicles sees the enemy.
        bool IsSeen() => VisionPlugin.Instance!.IsVisibleToTeam(Find(enemy)!.Vehicle, battle.OwnTank.OwnerTeam);
        battle.RunUntil(IsSeen, 3);
        // The enemy lies in the direction of Z as seen from the friend. Aiming along X turns the
        // gun 90 degrees away from it, and the team must lose sight of it.
        battle.Server.Say(new RspBroadcastPlayerTurretTransform { VehicleId = friend, TurretTransform = new TurretTransform { AimDirection = new(1, 0, 0) } });
        battle.RunUntil(() => !IsSeen(), 3);
        Assert.Empty(battle.Game.Errors);
    }

    /// <param name="wasBot">Whether this game flew the aircraft for a while, so that physics no longer moves it.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Another_players_aircraft_flies_as_on_their_own_client_and_its_radar_is_detected(bool wasBot)
    {
        using var battle = new MirroredBattle(isHost: false, guid: "mig29");
        BaseInitSystem own = battle.OwnEntity.Vehicle!, other = battle.OtherEntity.Vehicle!;
        Assert.True(other.basePawn!.IsRemoteControlled.Get());
        // Sets the state that a former bot would be in. The aircraft must follow the messages
        // whether physics moves its body or not.
        other.GetRigidbody()!.IsKinematic = wasBot;
        // Adds a roll, so that the copy has to follow a changing attitude and not only a straight
        // flight.
        own.GetRigidbody()!.AngularVelocity = new Vector3(0, 0, 1);
        Vector3 start = own.GetPosition();
        var errors = new List<float>();
        // The first second is not measured, since the copy needs some updates before it can
        // follow.
        battle.Run(1);
        double end = battle.Game.Host.RealNow + 4;
        battle.RunUntil(() =>
        {
            // The copy flies beside the original, shifted by Aside. What remains after adding the
            // shift is the error.
            errors.Add(Vector3.Distance(own.GetPosition() + battle.Aside, other.GetPosition()));
            return battle.Game.Host.RealNow > end;
        }, 12);
        Assert.True(Vector3.Distance(own.GetPosition(), start) > 300);

        // The other aircraft lags by the network delay, but does not jump. A busy machine spoils some of the samples.
        errors.Sort();
        // The median distance divided by the speed is the delay in seconds. At 200 per second and
        // a median of 40, it is 0.2, which is allowed.
        Assert.InRange(errors[errors.Count / 2] / own.GetRigidbody()!.Velocity.Length(), 0, 0.3f);
        // The spread between the quarter and the three-quarter mark shows jumps: a steady delay
        // gives nearly equal distances. Leaving out the outer quarters removes single bad samples.
        Assert.InRange(errors[errors.Count * 3 / 4] - errors[errors.Count / 4], 0, 15);
        Assert.InRange(Vector3.Dot(own.GetRigidbody()!.Transform.Forward, other.GetRigidbody()!.Transform.Forward), 0.98f, 1.001f);

        BaseRadarSystem radar = own.GetRadarSystem()!;
        battle.Server.Say(new RspBroadcastPlayerRadarEmission { VehicleId = MirroredBattle.Other, TargetVehicleId = MirroredBattle.Own, ThreatType = Network.Battle.ERWRThreatType.ERwrThreatTypeLock });
        battle.RunUntil(() => radar.RWRThreats.Any(), 3);
        radar.DeployChaff();
        // One cloud belongs to the player and one to the mirrored aircraft. Only the player's own
        // may be reported, which the next check counts.
        battle.RunUntil(() => ChaffCloudManager.Instance.ActiveClouds.Count == 2, 3);
        battle.Run(0.5f);
        Assert.Single(battle.Heard<CmdPlayerChaffDeploy>());
        Assert.Equal(2, ChaffCloudManager.Instance.ActiveClouds.Count);
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void Another_players_aircraft_can_be_locked_and_hit_and_its_chaff_decoys_missiles()
    {
        // The other aircraft flies 1500 away along Z, so that the radar has a target and a missile
        // has room to fly.
        using var battle = new MirroredBattle(isHost: false, guid: "mig29", aside: new Vector3(0, 0, 1500));
        var own = (FlightInitSystem)battle.OwnEntity.Vehicle!;
        BaseInitSystem other = battle.OtherEntity.Vehicle!;
        BaseRadarSystem radar = own.GetRadarSystem()!;
        // Chooses a weapon with semi-active radar homing. Such a missile needs the radar lock
        // until it hits, so breaking the lock with chaff must make it miss.
        FlightFireSystem rack = own.flightComponents.fireSystems.First(static weapon => weapon.fireData.Bullets.Any(static shell => shell is VTATGMBullet { guidanceType: EMissileGuidanceType.SARH }));
        battle.Run(1);

        radar.SetWorkMode(Vantrel.Core.ERadarWorkMode.SRC);
        // A lock may fail at first, so the attempt is repeated with each check until it succeeds.
        battle.RunUntil(() => radar.TryLockTarget(other), 5);
        // The game has to send both the lock and the emission. Without the second, the target's
        // client could not warn its player.
        battle.RunUntil(() => battle.Heard<CmdPlayerRadarLock>().Any(static news => news is { IsLocked: true, TargetVehicleId: MirroredBattle.Other })
            && battle.Heard<CmdPlayerRadarEmission>().Any(static news => news is { TargetVehicleId: MirroredBattle.Other, ThreatType: Network.Battle.ERWRThreatType.ERwrThreatTypeLock }), 3);
        rack.FireMethod(createBullet: true);
        battle.RunUntil(() => Hits() == 1, 15);

        // The next missile is in flight when the target drops chaff and moves aside.
        battle.RunUntil(rack.IsReloaded, 30);
        rack.FireMethod(createBullet: true);
        battle.Run(0.5f);
        Assert.True(IsUnderWay());
        Vector3 place = other.GetPosition();
        // Drops a new cloud every 0.3 seconds where the target is at that moment, until the lock
        // is lost. The limit of 20 ends the loop after about 6 seconds, and the check below then
        // fails.
        for (int i = 0; i < 20 && radar.LockedTarget is not null; i++)
        {
            battle.Server.Say(new RspBroadcastPlayerChaffDeploy { VehicleId = MirroredBattle.Other, Position = new(place.X, place.Y, place.Z), Velocity = new(0, 0, 150), EndTime = BattleService.G!.GetNetworkTime() + 10 });
            battle.Run(0.3f);
            place = other.GetPosition();
        }

        Assert.Null(radar.LockedTarget);
        // Aside is what places the copy, so changing it moves the target by 400 without touching
        // the player's own aircraft.
        battle.Aside += new Vector3(400, 0, 0);
        battle.RunUntil(() => !IsUnderWay(), 40);
        // The hit of the first missile is still the only one. The wait before makes sure that the
        // second missile is gone and can no longer hit.
        Assert.Equal(1, Hits());
        Assert.Empty(battle.Game.Errors);

        bool IsUnderWay() => BulletManager.Instance.GetBulletComponents().Any(missile => missile.FireOwner == rack);
        // One missile may be reported several times, for example for several parts it damages, so
        // different IDs are counted and not messages.
        int Hits() => battle.Heard<CmdPlayerBulletApplyDamage>().Where(static hit => hit.BulletApplyDamage!.HitVehicleId == MirroredBattle.Other).Select(static hit => hit.BulletApplyDamage!.BulletUid).Distinct().Count();
    }

    [Fact]
    public void A_missile_is_intercepted_on_its_owners_client_and_removed_on_all_others()
    {
        using var battle = new MirroredBattle(isHost: false, guid: "m1a1");
        // Index 0 is the protection system of the player's tank, index 1 that of the other.
        VehicleApsAttachmentComponent[] launchers = [.. new[] { battle.OwnTank, battle.OtherTank }.Select(static tank => tank.vehicleComponents.GetAttachments<VehicleApsAttachment>()[0].Component!)];
        int charges = launchers[1].GetAmmoRemaining();
        battle.Run(1);
        battle.OwnTank.vehicleComponents.mainTankFire!.LaunchAt(battle.OtherTank, bearing: 0, distance: 200, number: 500);
        // The missile belongs to this game, so this game decides on the interception and reports
        // it, although the system that intercepts is on the other tank.
        battle.RunUntil(() => battle.Heard<CmdPlayerAPSIntercept>().Any(), 5);
        CmdPlayerAPSIntercept shot = Assert.Single(battle.Heard<CmdPlayerAPSIntercept>());
        Assert.Equal((MirroredBattle.Other, 0u), (shot.VehicleId, shot.ApsIndex));
        // The charge is also used up on the copy, not only on the client that owns the tank.
        Assert.Equal(charges - 1, launchers[1].GetAmmoRemaining());

        // An enemy missile also flies in this game, and is removed when the other game reports its interception.
        long missile = battle.OtherTank.vehicleComponents.mainTankFire!.LaunchAt(battle.OwnTank, bearing: 0, distance: 400, number: 600);
        // Now the own tank is said to have intercepted the enemy's missile. The ID is the one that
        // LaunchAt returned, and it is all that links the message to the flying missile.
        battle.Server.Say(new RspBroadcastPlayerAPSIntercept { VehicleId = MirroredBattle.Own, InterceptedBulletUid = missile, InterceptPoint = new(0, 1, 60), InterceptDirection = new(0, 0, 1), IsSuccessful = true });
        battle.RunUntil(() => !BulletManager.Instance.TryGetBulletComponent(missile, out _), 1);
        // Still one report: an interception that the game learns from the server is not sent
        // again.
        Assert.Single(battle.Heard<CmdPlayerAPSIntercept>());
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void A_client_reports_its_own_vehicle_as_lost_if_it_cannot_be_assembled()
    {
        using var battle = new MirroredBattle(isHost: true);
        // Two tanks are added, one of another player and one of this game's player, so that the
        // test can tell which losses are reported.
        foreach ((uint id, uint player) in new[] { (10u, MirroredBattle.Somebody), (11u, ScriptedBattleServer.Self) })
        {
            BattleService.G!.AddNewTank(MirroredBattle.Tank(id, player, "t34_85", new Vector3(0, 1, 50 * id)));
            // Destroying the vehicle right after it was added leaves it unable to finish its
            // assembly.
            BattleService.G.VehicleEntityManager.GetVehicleEntityFromVehicleId(id)!.Vehicle!.ManualDestroy();
        }

        battle.Run(1);
        // Only the tank of this game's player is reported. The owner of the other one has to do
        // that from their own client.
        Assert.Equal([11u], battle.Heard<CmdPlayerSelfVehicleDestroy>().Select(static loss => loss.VehicleId));
    }

    [Fact]
    public void Existing_damage_does_not_count_as_a_hit_for_a_late_joiner()
    {
        using var battle = new MirroredBattle(isHost: false, Network.Lobby.EDamageMode.EDamageModeHybrid);
        TankVehicleState known = MirroredBattle.Tank(10, MirroredBattle.Somebody, "t34_85", new Vector3(0, 1, 950));
        known.VehicleDamageState!.Hp = 100;
        // The fuel tank is looked up in the player's own tank, but its index is applied to the
        // late one. That requires both to have the same modules in the same order.
        InternalModule fuel = battle.OwnTank.referenceManager!.InternalModules.First(static module => module is { _isOilTank: true, isOilCatchFire: true });
        known.VehicleDamageState.VehicleModuleStates.Add(new VehicleModuleState { ModuleId = (int)fuel.GetIndex(), ModuleState = EModuleState.EModuleStateDestroyed });
        BattleService.G!.AddNewTank(known);
        AbstractClientBattleVehicleEntity entity = BattleService.G.VehicleEntityManager.GetVehicleEntityFromVehicleId(10)!;
        battle.RunUntil(entity.IsVehicleValid, 20);
        battle.Run(1);

        BaseInitSystem tank = entity.Vehicle!;
        Identity plate = tank.GetIdentity()!;
        Assert.True(tank.ModuleManager!.InternalModules[(int)fuel.GetIndex()].Component!.IsModuleDestroyed() && plate.IsEnemy);
        // The tank starts with 100 hit points, and its plate takes over that value without
        // counting a hit, so it stays hidden.
        Assert.Equal((100, 100, 0, true), (tank.basePawn!.hp.Get(), plate.CurrentHP, plate.DamageVersion, plate.IsHidden()));
        // The fuel tank was destroyed long ago as far as this player is concerned, so it must not
        // catch fire now.
        Assert.False(tank.VehicleBuffContainer!.ContainsBuff<VehicleOilFireBuff>());

        // Only hit points that are lost after the player has joined count as hits.
        entity.SetHp(60);
        battle.Run(1);
        // Only the step from 100 to 60 counts, which gives 40. The damage from before would make
        // the number higher.
        Assert.Equal((40, false), (plate.AccumulatedDamage, plate.IsHidden()));
    }

    [Fact]
    public void A_late_joiner_takes_over_a_bot_with_its_damage()
    {
        // The callback changes the snapshot before the game receives it. The bot at index 1 is the
        // tank that the test later knows as OtherTank, and it is assigned to this game.
        using var battle = new MirroredBattle(isHost: true, Network.Lobby.EDamageMode.EDamageModeModuleBase, onSnapshot: static snapshot =>
        {
            TankVehicleState bot = snapshot.TankVehicleStates[1];
            (bot.VehicleControllerState!.IsBot, bot.VehicleControllerState.BotProxyPlayerId) = (true, ScriptedBattleServer.Self);
            // The value 99 is none of the named states. It comes first and for the same module as
            // a valid entry, so the game has to get past it to apply the rest.
            bot.VehicleDamageState!.VehicleModuleStates.Add(new VehicleModuleState { ModuleId = 0, ModuleState = (EModuleState)99 });
            for (int id = 0; id < 3; id++)
                bot.VehicleDamageState.VehicleModuleStates.Add(new VehicleModuleState { ModuleId = id, HitPoint = 1, ModuleState = EModuleState.EModuleStateSerious });
        });
        InternalModule[] broken = [.. battle.OtherTank.ModuleManager!.InternalModules.Where(static module => module.GetIndex() < 3)];
        // Assert.All passes on an empty list, so the test first makes sure that there are modules
        // to look at.
        Assert.NotEmpty(broken);
        Assert.All(broken, static module => Assert.Equal((1, InternalModuleState.Serious), (module.Component!.CurrentHitPoint, module.Component.GetModuleState())));

        // The cast fails unless a bot controls the tank, so it also checks that the takeover has
        // happened.
        var driver = (IBotTargetProvider)battle.OtherTank.basePawn!.Controller!;
        battle.RunUntil(() => driver.GetCurrentTarget() == battle.OwnTank, 10);

        // A crew member replaces the dead loader.
        InternalModuleComponent loader = battle.OtherTank.ModuleManager!.InternalModules.First(static man => man.IsReloaderRole).Component!;
        loader.DoDamage(null, loader.MaxHitPoint);
        // The substitute takes some time to arrive, hence the long limit. It shows that the bot's
        // crew is simulated in this game after the takeover.
        battle.RunUntil(() => loader.SubstituteInternalModule is not null, 30);
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void The_shot_that_destroys_a_vehicle_is_reported_before_its_loss()
    {
        using var battle = new MirroredBattle(isHost: true, Network.Lobby.EDamageMode.EDamageModeModuleBase, "su100");
        TankFire gun = battle.OwnTank.vehicleComponents.mainTankFire!;
        battle.Run(1);
        // Stops as soon as the target is lost, and after 30 shots at the latest.
        for (int shot = 0; shot < 30 && battle.OtherTank.IsAlive; shot++)
        {
            // The height repeats after four shots and the side after five, which gives 20
            // different points before the first one comes again. The target is thus hit all over,
            // and not in one place.
            Vector3 place = battle.OtherTank.GetPlayerPosition() - new Vector3(15, 0.3f * (shot % 4) - 0.3f, 0.5f * (shot % 5) - 1);
            gun.CreateBullet(Vantrel.Core.Utils.BulletUIDUtil.EncodeUID(MirroredBattle.Own, gun.GetIndex(), 1000 + shot, 0), place, Turn.Look(Vector3.UnitX), Vector3.UnitZ, gravity: false, gun.isFakeFire);
            battle.Run(0.4f);
        }

        battle.RunUntil(() => battle.Heard<CmdHostPlayerDestroyed>().Any(), 3);
        // Keeps only the two kinds of message that matter, in the order in which they were sent.
        WireRecord[] told = [.. battle.Heard<WireRecord>().Where(static message => message is CmdHostPlayerDestroyed or CmdHostPlayerDamageReplay)];
        // The message just before the loss must be a damage replay. If the loss came first, the
        // index would be -1 and the test would fail.
        var last = Assert.IsType<CmdHostPlayerDamageReplay>(told[Array.FindIndex(told, static message => message is CmdHostPlayerDestroyed) - 1]);
        // The replay must also say what brought the vehicle down, which only the deadly shot can.
        Assert.NotEqual(EModuleKnockDownType.EModuleKnockDownTypeNone, last.DamageReplay!.KnockDownType);
        Assert.Empty(battle.Game.Errors);
    }

    [Fact]
    public void Damage_replays_show_only_the_players_own_shots()
    {
        using var battle = new MirroredBattle(isHost: false, Network.Lobby.EDamageMode.EDamageModeModuleBase);
        // The shot of another vehicle comes first. If the order were reversed, a replay of the
        // player's own shot could still be running and hide the difference.
        Tell(MirroredBattle.Other);
        battle.Run(1);
        Assert.False(GameMainInternalDamageReplayUIComponent.IsReplaying.Get());
        Tell(MirroredBattle.Own);
        battle.RunUntil(GameMainInternalDamageReplayUIComponent.IsReplaying.Get, 3);
        Assert.Empty(battle.Game.Errors);

        // Sends the same hit for any shooter, so the attacker is the only thing that can decide
        // whether it is shown.
        void Tell(uint attacker) => battle.Server.Say(new RspHostPlayerDamageReplay
        {
            DamageReplay = new DamageReplay
            {
                AttackerVehicleId = attacker,
                BeAttackVehicleId = MirroredBattle.Other,
                BulletDirection = new(0, 0, 1),
                HitPoint = new(0, 1, 0),
                DamageReplayShellPoints = { new DamageReplayShellPoint { Start = new(0, 1, -2), End = new(0, 1, 0) } }
            }
        });
    }

    [Fact]
    public void The_team_list_counts_damage_itself_until_the_server_sends_scores()
    {
        using var battle = new MirroredBattle(isHost: false);
        AbstractBattlePlayer player = battle.OwnTank.OwnerBattlePlayer!;
        // This score has no entries for players, so the game has to go on adding up the damage
        // itself and reaches 120.
        battle.Server.Say(new RspBroadcastModeScore { Score = new GameModeScore() });
        Tell();
        battle.RunUntil(() => player.GetTotalDamage() == 120, 3);

        // Now the server sends values for the player. They replace the game's own count in the
        // team list, and the damage told after that must not be added to them.
        battle.Server.Say(new RspBroadcastModeScore { Score = new GameModeScore(), PlayerScores = { new PlayerScore { PlayerId = ScriptedBattleServer.Self, Kills = 2, Damage = 300 } } });
        Tell();
        battle.RunUntil(() => player.GetTotalDestroyed() == 2, 3);
        battle.Run(0.5f);
        // The team list keeps the server's 300, while the vehicle's own counter holds both shots:
        // 2 * 120 = 240.
        Assert.Equal((300, 240), (player.GetTotalDamage(), battle.OwnTank.basePawn!.totalDamage.Get()));
        Assert.Empty(battle.Game.Errors);

        void Tell() => battle.Server.Say(new RspHostPlayerBaseFire
        {
            VehicleId = MirroredBattle.Own,
            BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDamaged, FireIndex = (int)battle.OwnTank.vehicleComponents.mainTankFire!.GetIndex(), OptDamage = 120 }
        });
    }

    [Fact]
    public void A_tank_that_stops_during_a_connection_gap_is_shown_in_the_right_place()
    {
        using var battle = new MirroredBattle(isHost: false);
        VehicleInput input = battle.OwnTank.vehicleComponents.vehicleController!.vehicleInput!;
        double end = battle.Game.Host.RealNow + 5;
        battle.RunUntil(() =>
        {
            input.accelG = 1;
            return battle.Game.Host.RealNow > end;
        }, 10);
        input.accelG = 0;
        // Only the game runs here, so nothing is passed on to the other tank while the player's
        // own rolls to a stop.
        battle.Game.Run(3);
        // Takes away the messages of these 3 seconds, among them the ones sent during braking. The
        // copy can learn of the stop only from what is sent afterwards.
        battle.Server.TakeAll();
        battle.Run(5);
        Assert.InRange(Vector3.Distance(battle.OwnTank.GetPosition() + battle.Aside, battle.OtherTank.GetPosition()), 0, 0.5f);
        // The copy must not go on with the throttle it knew from before the gap, even if its
        // position is right.
        Assert.Equal(0, battle.OtherTank.vehicleComponents.vehicleController!.vehicleInput!.accelG);
    }

    [Fact]
    public void An_aircraft_without_updates_stops_and_does_not_jitter()
    {
        using var battle = new MirroredBattle(isHost: false, guid: "mig29");
        battle.Run(2);
        BaseInitSystem other = battle.OtherEntity.Vehicle!;
        // The game runs without passing messages on. After 1.5 seconds the copy should have given
        // up continuing its flight, and its place is taken as the reference.
        battle.Game.Run(1.5f);
        Vector3 place = other.GetPosition();
        float farthest = 0;
        // 50 steps of 0.02 make one second. The distance is checked after each step, since a
        // jitter that returns to its place would not show at the end.
        for (int i = 0; i < 50; i++)
        {
            battle.Game.Run(0.02f);
            farthest = MathF.Max(farthest, Vector3.Distance(place, other.GetPosition()));
        }

        Assert.InRange(farthest, 0, 8);
    }

    /// <summary>After a hit, the victim leaves or crashes: the host has not seen a kill.</summary>
    [Theory, InlineData(true), InlineData(false)]
    public void A_kill_reported_only_by_the_server_counts_in_the_players_result(bool isHost)
    {
        using var battle = new MirroredBattle(isHost);
        VehicleInitSystem victim = battle.OtherTank;
        // The server credits the player's gun with the kill, and the loss of the victim follows as
        // a separate message.
        battle.Server.Say(new RspHostPlayerBaseFire
        {
            VehicleId = MirroredBattle.Own,
            BaseFire = new BaseFireCallback
            {
                FireCallbackType = EBaseFireCallback.EBaseFireCallbackDestroyed,
                FireIndex = (int)battle.OwnTank.vehicleComponents.mainTankFire!.GetIndex(),
                HitVehicleId = MirroredBattle.Other
            }
        });
        battle.Server.Say(new RspBroadcastPlayerDestroyed { VehicleId = MirroredBattle.Other });
        battle.RunUntil(() => victim.IsDestroyed, 3);
        // Both messages concern the same kill, so the total must be 1: neither missed because this
        // game saw no kill, nor counted twice.
        Assert.Equal(1, battle.OwnTank.basePawn!.totalDestroyed.Get());
        Assert.Empty(battle.Game.Errors);
    }

    /// <summary>Announces a player with a tank.</summary>
    private static void TellOfTank(MirroredBattle battle, uint id, uint player, ETeam team, string guid, Vector3 place)
    {
        // The player comes first, since the tank refers to its driver by ID. The tank then loads
        // in the background, so callers must wait until its entity is valid.
        battle.Server.Say(new RspBroadcastNewPlayerJoinBattleRoom { NewJoinedBattlePlayerState = new BattlePlayerState { PlayerId = player, NickName = $"Player {player}", Team = team, Avatar = new() } });
        battle.Server.Say(new RspBroadcastPlayerJoinVehicle { ErrorCode = Network.Common.ErrorCode.ErrorCodeSuccess, TankVehicleState = MirroredBattle.Tank(id, player, guid, place) });
    }

    /// <summary>
    /// Lists only buffs that display what another client has announced. A buff that works in this
    /// game is left out, so the list is empty once a real one has replaced it.
    /// </summary>
    private static EBuffTypeId[] ShownOn(VehicleInitSystem tank) =>
        [.. tank.VehicleBuffContainer!.GetAllBuffs().OfType<NetworkPresentationBuff>().Select(static buff => buff.BuffType)];

    /// <summary>
    /// The modules must have their components, which is the case once the tank is ready. The result
    /// is a copy that later damage does not change.
    /// </summary>
    private static int[] PointsOf(VehicleInitSystem tank) => [.. tank.ModuleManager!.InternalModules.Select(static module => module.Component!.CurrentHitPoint)];
}
