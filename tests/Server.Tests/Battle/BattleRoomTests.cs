/*
 * Plays battles through scripted clients against a test cluster and checks which messages each
 * client hears. Usually the first player opens a room, the others join it by its ID, Survey
 * supplies the spawn points and Drive takes a vehicle. Fight then sends a raw command, and a
 * client's Battle peer holds what the server sent to it. Time moves through Pass or the cluster's
 * clock, so delays and limits can be tested to fractions of a second. The player who opens the
 * room starts with the authority over hits, which is why Anna reports much of what happens to
 * other vehicles.
 */
using GServerCrossPlatformGameImplSharedLibs.Message;
using GServerSharedLibs.Security;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class BattleRoomTests : IDisposable
{
    /// <summary>
    /// xUnit creates an instance for each test case, so rooms, time and changed battle settings do
    /// not carry over to the next one.
    /// </summary>
    private readonly TestCluster _cluster = new();

    public void Dispose() => _cluster.Dispose();

    [Fact]
    public void A_player_destroys_another_who_returns_with_a_new_vehicle()
    {
        // The order matters: spawn points have to be known before anybody can get a vehicle, so
        // Survey comes before Drive. One survey serves the whole room, and Ben needs none of his
        // own.
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        ScriptedPlayer ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);

        // Ben joins later and sees Anna's vehicle, and Anna's game is told that he has joined.
        Assert.Equal("Ben", anna.Battle.Take<RspBroadcastNewPlayerJoinBattleRoom>().NewJoinedBattlePlayerState!.NickName);
        Assert.Equal(anna.VehicleId, Assert.Single(ben.Snapshot.TankVehicleStates).VehicleId);
        // Teams fill in turn, red first, and the player who opened the room is named as the one
        // who decides about hits.
        Assert.Equal((ETeam.ETeamRed, ETeam.ETeamBlue, anna.Id), (anna.Team, ben.Team, ben.Snapshot.LogicHostPlayerId));
        ben.Drive();

        anna.Hit(ben.VehicleId);
        Assert.Equal(ben.VehicleId, anna.Battle.Take<RspPlayerBulletApplyDamage>().BulletApplyDamage!.HitVehicleId);
        anna.Fight(new CmdHostPlayerHpChanged { VehicleId = ben.VehicleId, Hp = 40 });
        Assert.Equal(40, ben.Battle.Take<RspHostPlayerHpChanged>().Hp);
        // Anna, who decides about hits, and Ben, who owns the tank, both report the same loss. It
        // must count once: the score below is 1 to 0, not 2 to 0.
        anna.Fight(new CmdHostPlayerDestroyed { VehicleId = ben.VehicleId });
        ben.Fight(new CmdPlayerSelfVehicleDestroy { VehicleId = ben.VehicleId });

        // If the score is missing, the default of 0 to 0 fails the comparison instead of throwing.
        Assert.Equal((1, 0), (ben.Battle.Take<RspBroadcastModeScore>().Score is { } score ? (score.RedTeamScore, score.BlueTeamScore) : default));
        Assert.Equal(ben.VehicleId, ben.Battle.Take<RspBroadcastPlayerDestroyed>().VehicleId);
        Assert.Equal("Anna » Ben", ben.Battle.Take<RspBroadcastChat>().Text);
        // Take has removed the first message of this type, so a hit here would mean that the
        // second report was announced, too.
        Assert.False(ben.Battle.Has<RspBroadcastPlayerDestroyed>());

        // The wreck is removed before the next vehicle enters.
        uint wreck = ben.VehicleId;
        ben.Fight(new CmdPlayerJoinVehicle { VehicleInfo = new VehicleInfoState { VehicleGuid = "heavy" } });
        ben.Server.Tick();
        Assert.Equal(wreck, anna.Battle.Take<RspBroadcastVehicleEntityRemoved>().VehicleId);
        Assert.Equal("heavy", anna.Battle.Take<RspBroadcastPlayerJoinVehicle>().TankVehicleState!.VehicleInfoState!.VehicleGuid);
    }

    /// <summary>
    /// No bullet hit is reported here. The server has to find the shooter from the damage report
    /// alone, through the ID of the bullet.
    /// </summary>
    [Fact]
    public void A_kill_by_a_near_miss_goes_to_its_shooter()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        // The shift binds more tightly than the OR, so this sets bit 20 on top of the vehicle ID:
        // vehicle 5 would give 1,048,581. The kill is credited to Anna although the bullet ID does
        // not equal her vehicle ID.
        anna.Fight(new CmdHostPlayerBaseState
        {
            VehicleId = ben.VehicleId,
            BasePlayerState = new BasePlayerStateCallback
            {
                PlayerStateCallbackType = EBasePlayerStateCallback.EBasePlayerStateCallbackOnDamaged,
                FireOwnerFlag = true,
                FireOwnerBulletUid = anna.VehicleId | 1 << 20
            }
        });
        anna.Fight(new CmdHostPlayerDestroyed { VehicleId = ben.VehicleId });
        Assert.Equal("Anna » Ben", ben.Battle.Take<RspBroadcastChat>().Text);
    }

    /// <summary>
    /// Damage and destruction can come from different shooters. The report that names who destroyed
    /// the tank outweighs the order of the damage reports.
    /// </summary>
    [Fact]
    public void Chat_and_score_credit_the_shooter_whose_hit_destroyed_the_tank()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        ScriptedPlayer cara = _cluster.Enter("Cara").Join(anna.Ticket.RoomUid).Drive();
        // Cara damages Ben after Anna does, so crediting the latest damage would give the kill to
        // Cara. Anna sends both reports because she has the authority over hits.
        foreach (ScriptedPlayer shooter in (ScriptedPlayer[])[anna, cara])
        {
            anna.Fight(new CmdHostPlayerBaseState
            {
                VehicleId = ben.VehicleId,
                BasePlayerState = new BasePlayerStateCallback
                {
                    PlayerStateCallbackType = EBasePlayerStateCallback.EBasePlayerStateCallbackOnDamaged,
                    FireOwnerFlag = true,
                    FireOwnerBulletUid = shooter.VehicleId | 1 << 20
                }
            });
        }

        // This report names Anna's vehicle as the one that destroyed Ben's, and it has to come
        // before the loss itself is reported below.
        anna.Fight(new CmdHostPlayerBaseFire
        {
            VehicleId = anna.VehicleId,
            BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDestroyed, HitVehicleId = ben.VehicleId }
        });
        anna.Fight(new CmdHostPlayerDestroyed { VehicleId = ben.VehicleId });
        _cluster.Pass(5);
        Assert.Equal("Anna » Ben", ben.Battle.Take<RspBroadcastChat>().Text);
        // The first entry is Anna's. Cara's hit earns no kill, and the victim has none either.
        Assert.Equal([1, 0, 0], cara.Battle.Take<RspBroadcastModeScore>().PlayerScores.Select(static score => score.Kills));
    }

    /// <summary>
    /// A loss may be reported before its shooter is known. The room holds back the end of the
    /// battle for a moment so that the last kill can still be credited.
    /// </summary>
    [Fact]
    public void A_boat_that_sinks_late_still_counts_for_its_shooter_before_the_battle_ends()
    {
        // One kill is enough to win, so the late credit is also the one that ends the battle. The
        // value is set before the room opens.
        _cluster.BattleSettings.TotalWarKills = 1;
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        anna.Hit(ben.VehicleId);
        // The earlier hit is now older than the kill memory, so it cannot earn the kill. The
        // credit has to come from the host's report below.
        _cluster.Pass(_cluster.BattleSettings.KillMemory + 10);

        // The boat's own game reports that it has sunk, and the host then names the shooter.
        ben.Fight(new CmdPlayerSelfVehicleDestroy { VehicleId = ben.VehicleId });
        _cluster.Pass(0.5);
        anna.Fight(new CmdHostPlayerBaseFire
        {
            VehicleId = anna.VehicleId,
            BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDestroyed, HitVehicleId = ben.VehicleId }
        });
        // Half a second after the loss there is no result yet, and one second later there is. The
        // wait therefore lasts more than 0.5 and at most 1.5 seconds.
        Assert.False(ben.Battle.Has<RspBattleResult>());
        Assert.True(ben.Battle.Has<RspHostPlayerBaseFire>());
        _cluster.Pass(1);
        Assert.True(anna.Battle.Take<RspBattleResult>().IsWin);
        // Scores may be sent several times, and the last one has to include the late kill.
        Assert.Equal([1, 0], ben.Battle.TakeAll<RspBroadcastModeScore>().Last().PlayerScores.Select(static score => score.Kills));
    }

    /// <summary>
    /// Both shooters are named before either loss is reported, so the server has to keep a shooter
    /// for each victim at the same time.
    /// </summary>
    [Fact]
    public void Two_players_who_destroy_each_other_get_one_kill_each()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        (uint Shooter, uint Victim)[] kills = [(anna.VehicleId, ben.VehicleId), (ben.VehicleId, anna.VehicleId)];
        // Anna sends both reports, including the one in which Ben's vehicle is the shooter: she
        // has the authority, whoever fired.
        foreach ((uint shooter, uint victim) in kills)
        {
            anna.Fight(new CmdHostPlayerBaseFire
            {
                VehicleId = shooter,
                BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDestroyed, HitVehicleId = victim }
            });
        }

        foreach ((_, uint victim) in kills)
            anna.Fight(new CmdHostPlayerDestroyed { VehicleId = victim });
        // When Anna's loss is reported, Ben's vehicle is already destroyed, and his kill counts
        // all the same.
        Assert.Equal([1, 1], ben.Battle.TakeAll<RspBroadcastModeScore>().Last().PlayerScores.Select(static score => score.Kills));
    }

    /// <summary>The shooter's game counts the kills for the player's own result, and the server counts those for the team list.</summary>
    [Theory]
    [InlineData(false, false, 1, 1)]
    [InlineData(true, false, 1, 1)]
    [InlineData(false, true, 0, 0)]
    public void A_player_who_leaves_after_a_hit_counts_as_a_kill_unless_the_shooter_is_lost(bool isNamedLater, bool isShooterLost, int told, int listed)
    {
        // Anna takes no vehicle. She only decides about hits and listens, so the kill can belong
        // to nobody but Ben.
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        ScriptedPlayer cara = _cluster.Enter("Cara").Join(anna.Ticket.RoomUid).Drive();
        // With Anna on red, Ben joins blue and Cara red. The test relies on this, because it is
        // about a hit on an enemy.
        Assert.NotEqual(ben.Team, cara.Team);
        ben.Hit(cara.VehicleId);
        // The ID is kept because Ben may change vehicles below, while the later report still has
        // to name the one that fired.
        uint shooter = ben.VehicleId;
        // The hit belongs to the vehicle that fired it. Once that is lost, Cara's departure earns
        // Ben nothing, though he is driving again.
        if (isShooterLost)
        {
            // Ben gets another vehicle, which has not hit anybody.
            ben.Fight(new CmdPlayerSelfVehicleDestroy { VehicleId = shooter });
            ben.Drive();
        }

        cara.Fight(new CmdPlayerAbandonVehicle { VehicleId = cara.VehicleId });
        // The host names the shooter after the server has already counted the kill. The expected
        // numbers stay at 1 and 1, so the kill is not counted twice.
        if (isNamedLater)
        {
            anna.Fight(new CmdHostPlayerBaseFire
            {
                VehicleId = shooter,
                BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDestroyed, HitVehicleId = cara.VehicleId }
            });
        }

        // Heard is read without taking anything out. The last score counts, and the player is
        // found by ID because the position in the list is not certain.
        Assert.Equal(listed, ben.Battle.Heard.OfType<RspBroadcastModeScore>().Last().PlayerScores.Find(score => score.PlayerId == ben.Id)!.Kills);
        foreach (ScriptedPlayer player in new[] { anna, ben })
        {
            BaseFireCallback[] kills = [.. player.Battle.TakeAll<RspHostPlayerBaseFire>().Select(static news => news.BaseFire!)];
            Assert.Equal(told, kills.Length);
            // The host's late report sets no FireIndex. A single message with 16 therefore shows
            // that the server's own message went out and that the late one was not passed on as a
            // second.
            Assert.All(kills, kill => Assert.Equal((cara.VehicleId, 16), (kill.HitVehicleId, kill.FireIndex)));
        }
    }

    /// <summary>
    /// A vehicle's last commands can arrive after its loss, so they stay valid for a short time.
    /// </summary>
    [Fact]
    public void Smoke_fired_just_before_a_vehicle_was_lost_is_still_passed_on()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        var smoke = new CmdCreateSmokeArea { SmokeArea = new SmokeArea { Position = new Vector3(1, 2, 3), Duration = 20, Scale = 1 } };
        anna.Fight(new CmdHostPlayerDestroyed { VehicleId = anna.VehicleId });
        _cluster.Pass(5);
        // The first smoke comes 5 seconds after the loss and the second 10 seconds after it. One
        // of the two reaches Ben, so the grace period ends somewhere between them.
        anna.Fight(smoke);
        _cluster.Pass(5);
        anna.Fight(smoke);
        _cluster.Pass(1);
        Assert.Single(ben.Battle.TakeAll<RspBroadcastCreateSmokeArea>());
    }

    /// <summary>
    /// Sends a change of every kind that is checked below, then lets Ben join. Ben heard none of
    /// the messages, so what he knows can come only from the state that the server has kept.
    /// </summary>
    [Fact]
    public void The_snapshot_for_a_late_joiner_holds_the_current_state()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        uint tank = anna.VehicleId;
        // The PackTime is set to 99 to show that the snapshot does not repeat it: Ben receives 0
        // there.
        var pose = new VehicleTransform { Position = new Vector3(5, 1, 7), Rotation = Quaternion.Identity, Velocity = new Vector3(0, 0, 3), AngularVelocity = new Vector3(), PackTime = 99 };
        anna.Fight(new CmdPlayerVehicleTransformMove { VehicleId = tank, VehicleTransform = pose });
        anna.Fight(new CmdPlayerTurretTransform { VehicleId = tank, TurretTransform = new TurretTransform { AimDirection = new Vector3(1, 0, 0) } });
        anna.Fight(new CmdHostPlayerHpChanged { VehicleId = tank, Hp = 310 });
        anna.Fight(new CmdHostPlayerModuleStateChanged { VehicleId = tank, VehicleModuleState = new VehicleModuleState { ModuleId = 4, HitPoint = 2, ModuleState = EModuleState.EModuleStateSerious } });
        // A second report for the same module replaces the first. Ben has to see one entry for
        // module 4, in its destroyed state, not two.
        anna.Fight(new CmdHostPlayerModuleStateChanged { VehicleId = tank, VehicleModuleState = new VehicleModuleState { ModuleId = 4, HitPoint = 0, ModuleState = EModuleState.EModuleStateDestroyed } });
        anna.Fight(new CmdControllerVehicleConsume { VehicleId = tank, VehicleConsumeType = EVehicleConsumeType.EVehicleConsumeTypeSmoke, VehicleConsumeState = new VehicleConsumeState { Count = 2, UsedTime = 60 } });
        anna.Fight(new CmdControllerActiveBuffChanged { VehicleId = tank, Operation = EPlayerBuffOperation.EPlayerBuffOperationAdd, ActiveBuff = new ActiveBuff { BuffTypeId = 3, InstanceId = 1 } });
        anna.Fight(new CmdHostPlayerBaseFire { VehicleId = tank, BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDamaged, OptDamage = 120 } });
        anna.Fight(new CmdCreateSmokeArea { SmokeArea = new SmokeArea { Position = new Vector3(1, 2, 3), Duration = 20, Scale = 1 } });
        // This area lasts 3 seconds and is gone after the 5 that pass below. The one of 20 seconds
        // remains, with an alive time of 5.
        anna.Fight(new CmdCreateSmokeArea { SmokeArea = new SmokeArea { Position = new Vector3(1, 2, 3), Duration = 3, Scale = 1 } });
        _cluster.Pass(5);

        // The game that decides about hits gets the score, too, so that all games show the same.
        PlayerScore told = Assert.Single(anna.Battle.Take<RspBroadcastModeScore>().PlayerScores);
        Assert.Equal((anna.Id, 120), (told.PlayerId, told.Damage));

        BattleSnapshot seen = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Snapshot;
        // If Anna were missing from the list, the result would be null and the comparison would
        // fail.
        Assert.Equal(120, seen.BattlePlayerStates.Find(player => player.PlayerId == anna.Id)?.Damage);
        TankVehicleState state = Assert.Single(seen.TankVehicleStates);
        Assert.Equal(1, state.TurretTransform!.AimDirection!.X);
        Assert.Equal((7, 0, 310), (state.VehicleTransform!.Position!.Z, state.VehicleTransform.PackTime, state.VehicleDamageState!.Hp));
        Assert.Equal(EModuleState.EModuleStateDestroyed, Assert.Single(state.VehicleDamageState.VehicleModuleStates).ModuleState);
        // The smoke count was reported above. Nothing was reported for the fire extinguisher, so
        // its -30 is the value a vehicle starts with.
        Assert.Equal((2, -30), (state.SmokeConsumeState!.Count, state.FireExtinguisherState!.UsedTime));
        Assert.Single(state.VehicleDamageState.ActiveBuffs);
        Assert.Equal(5, Assert.Single(seen.SmokeAreaStates).AliveTime, 0.1f);
        // Ben's game takes its battle time from the snapshot, which has to match the 5 seconds
        // that have passed since the room was opened.
        Assert.Equal(5, seen.NetworkTime, 0.3);
    }

    /// <summary>
    /// Vehicles that do not fit into the snapshot follow as separate join messages. Each must
    /// arrive in one of the two ways.
    /// </summary>
    [Fact]
    public void A_snapshot_with_many_aircraft_is_split_to_fit_its_messages()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey();
        for (int i = 0; i < 8; i++)
        {
            ScriptedPlayer pilot = _cluster.Enter($"pilot {i}").Join(anna.Ticket.RoomUid);
            var looks = new VehicleInfoState { VehicleGuid = "plane" };
            // The longest looks are needed to exceed the limit. The character takes three bytes in
            // UTF-8, so a name of 256 characters would take 768 there, and each decal has two.
            looks.DecalSlotStates.AddRange(Enumerable.Range(0, MessageBounds.MAX_DECALS).Select(static slot => new VehicleDecalSlotState { SlotId = slot, DecalGuid = new string('字', 256), ItemGuid = new string('字', 256) }));
            pilot.Fight(new CmdPlayerJoinVehicle { VehicleInfo = looks });
        }

        ScriptedPlayer ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        Assert.True(Wire.Write(ben.Snapshot).Length < LinkPeer.MaxReliableLength);
        // The sum shows that no aircraft is lost and that none is sent in both ways.
        Assert.Equal(8, ben.Snapshot.FlightVehicleStates.Count + ben.Battle.TakeAll<RspBroadcastPlayerJoinVehicle>().Length);
    }

    /// <param name="isSilent">True if the game does not answer, false if its answer has no spawn points.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_client_that_sends_no_spawn_points_does_not_block_the_others(bool isSilent)
    {
        // Anna does not call Survey here, so the server's request for spawn points is still open
        // when Ben joins.
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        // One client is asked at a time: Ben gets no request while the server waits for Anna.
        Assert.False(ben.Battle.Has<RpcCollectBattleScene>());
        // Silence costs the full patience of the server, hence the extra 0.1 seconds. An empty
        // answer moves the request on to Ben at once, without any time passing.
        if (isSilent)
            _cluster.Pass(_cluster.BattleSettings.PlacesPatience + 0.1);
        else
            anna.Fight(new CmdUploadBattleScene { BattleScenePoint = new BattleScenePoint() });
        ben.Survey().Drive();
    }

    /// <summary>
    /// Anna's tank stands at one spawn point while Ben asks for a boat. The boat is held back at
    /// first, then enters although nothing has moved.
    /// </summary>
    [Fact]
    public void A_boat_waits_for_a_clear_spawn_point_but_not_for_ever()
    {
        OneRoom room = ScriptedPlayer.NewRoom();
        // The vehicle is added before the room opens, and its place on water sets it apart from
        // the tanks of the other tests.
        room.VehicleInfos.Add(ScriptedPlayer.Vehicle("boat", place: ESpawnPointType.ESpawnPointTypeOnWater));
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(room), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        var scene = new BattleScenePoint();
        scene.TeamAPoints.Add(new Point(Transform.Default()));
        scene.TeamBPoints.Add(new Point(new Transform { Position = new Vector3(30, 0, 0), Rotation = Quaternion.Identity }));
        anna.Fight(new CmdUploadBattleScene { BattleScenePoint = scene });
        anna.Drive();

        ben.Fight(new CmdPlayerJoinVehicle { VehicleInfo = new VehicleInfoState { VehicleGuid = "boat" } });
        // Removes the news of Anna's own tank, which would otherwise be mistaken for the boat
        // below.
        ben.Battle.TakeAll<RspBroadcastPlayerJoinVehicle>();
        _cluster.Pass(10);
        Assert.False(ben.Battle.Has<RspBroadcastPlayerJoinVehicle>());

        // Repeated requests do not extend the wait.
        ben.Fight(new CmdPlayerJoinVehicle { VehicleInfo = new VehicleInfoState { VehicleGuid = "boat" } });
        // The boat is absent after 10 seconds and present after 20, so the wait is longer than 10.
        // If the second request had started it again, it would end after more than 20 seconds and
        // the boat would still be missing.
        _cluster.Pass(10);
        Assert.Equal("boat", ben.Battle.Take<RspBroadcastPlayerJoinVehicle>().TankVehicleState!.VehicleInfoState!.VehicleGuid);
    }

    /// <param name="racks">Entries in each report: long ones fill the others' queues sooner.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(600)]
    public void A_flood_of_state_messages_does_not_crowd_out_those_of_others(int racks)
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        var report = new CmdControllerModuleAmmunitionCount { VehicleId = anna.VehicleId };
        report.AmmunitionCounts.AddRange(Enumerable.Range(1, racks).Select(static id => new ModuleAmmunitionCount { ModuleId = id, AmmunitionCount = 10_000 }));
        // Earlier traffic is delivered and cleared first, so that the count below covers the flood
        // alone.
        _cluster.Pass(0.1);
        ben.Battle.TakeAll<WireRecord>();
        for (int i = 0; i < LinkPeer.MaxQueued; i++)
            anna.Fight(report);
        // Long reports travel in several pieces, so each is counted by size: the integer division
        // makes a report of 2.5 times the limit count as 3. The flood has to get at least 500
        // pieces through, but no more than half of the queue.
        Assert.InRange(ben.Battle.TakeAll<RspBroadcastModuleAmmunitionCount>().Sum(static heard => 1 + Wire.Write(heard).Length / LinkPeer.MaxUnreliableLength), 500, LinkPeer.MaxQueued / 2);

        // However long the flood lasts, all messages of the others arrive.
        const int seconds = 20, wordsPerSecond = 20;
        anna.Battle.TakeAll<WireRecord>();
        // 400 rounds of 0.05 seconds make 20 seconds. In each of them Anna sends 50 reports, a
        // thousand per second, and Ben sends one message that must not be lost.
        for (int i = 0; i < seconds * wordsPerSecond; i++)
        {
            for (int j = 0; j < 50; j++)
                anna.Fight(report);
            ben.Fight(new CmdPlayerRadarEmission { VehicleId = ben.VehicleId });
            _cluster.Pass(1d / wordsPerSecond);
        }

        Assert.Equal(seconds * wordsPerSecond, anna.Battle.TakeAll<RspBroadcastPlayerRadarEmission>().Length);
        ben.Battle.TakeAll<WireRecord>();
        // The limit is not a lasting penalty. After a quiet second, Anna's reports are passed on
        // again.
        _cluster.Pass(1);
        anna.Fight(report);
        Assert.True(ben.Battle.Has<RspBroadcastModuleAmmunitionCount>());
    }

    /// <summary>Latecomers could not see a vehicle that does not fit into a message.</summary>
    [Fact]
    public void A_vehicles_state_cannot_outgrow_a_snapshot()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        // The 50 reports name different guns, so they would add up in the state rather than
        // replace one another: 400,000 counts in all. The server has to keep less than it is told,
        // and the tank must still be in Ben's snapshot.
        for (int gun = 0; gun < 50; gun++)
            anna.Fight(new CmdControllerFireSystemAmmunitionCount { VehicleId = anna.VehicleId, AmmunitionCounts = { new FireSystemAmmunitionCount { FireId = gun, BulletCounts = new int[8000] } } });
        Assert.Single(_cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Snapshot.TankVehicleStates);
    }

    /// <summary>
    /// Ben neither owns Anna's tank nor has the authority over hits, so the owner's commands and
    /// the host's commands must both be ignored when he sends them for it.
    /// </summary>
    [Fact]
    public void Players_cannot_control_the_vehicles_of_others()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        // The final check accepts no message of whatever type, so everything from the setup has to
        // be removed first.
        anna.Battle.TakeAll<WireRecord>();
        uint tank = anna.VehicleId;
        var pose = new VehicleTransform { Position = new Vector3(), Rotation = Quaternion.Identity, Velocity = new Vector3(), AngularVelocity = new Vector3() };
        ben.Fight(new CmdPlayerVehicleTransformMove { VehicleId = tank, VehicleTransform = pose });
        ben.Fight(new CmdPlayerFire { VehicleId = tank });
        ben.Fight(new CmdPlayerSelfVehicleDestroy { VehicleId = tank });
        ben.Fight(new CmdPlayerAbandonVehicle { VehicleId = tank });
        ben.Fight(new CmdHostPlayerDestroyed { VehicleId = tank });
        ben.Fight(new CmdHostPlayerHpChanged { VehicleId = tank, Hp = 1 });

        // Ben reports a shell with the ID of Anna's gun.
        ben.Fight(new CmdPlayerBulletFire { VehicleId = ben.VehicleId, OneBullet = new OneBullet { BulletUid = tank, FirePosition = new Vector3(), FireRotation = Quaternion.Identity, DispersionDir = new Vector3() } });
        ben.Fight(new CmdOneBulletTransform { BulletUid = tank, Transform = Transform.Default() });
        Assert.Empty(anna.Battle.Heard);
    }

    /// <summary>Each shell costs every game some work. A Gepard's gun fires a tenth of the limit.</summary>
    [Fact]
    public void Shells_beyond_any_real_rate_of_fire_are_not_passed_on()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        anna.Battle.TakeAll<WireRecord>();
        // No time passes during the loop, so all 1,000 shells fall under one allowance. 200 of
        // them reach Anna and the other 800 are dropped.
        for (int i = 0; i < 1000; i++)
            ben.Fight(new CmdPlayerBulletFire { VehicleId = ben.VehicleId, OneBullet = new OneBullet { BulletUid = ben.VehicleId, FirePosition = new Vector3(), FireRotation = Quaternion.Identity, DispersionDir = new Vector3() } });
        Assert.Equal(200, anna.Battle.TakeAll<RspBroadcastPlayerBulletFire>().Count());
        // Hits are not blocked by the used-up allowance for shells, so damage still arrives.
        ben.Hit(anna.VehicleId);
        Assert.True(anna.Battle.Has<RspPlayerBulletApplyDamage>());
    }

    [Fact]
    public void Only_its_own_crew_can_repair_a_vehicle_and_not_after_every_hit()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        anna.Battle.TakeAll<WireRecord>();
        // Two reasons for two tanks make four reports from Ben. Anna hears a single one, and it is
        // about his own tank.
        foreach (EModuleChangedReason reason in (EModuleChangedReason[])[EModuleChangedReason.EModuleChangedReasonDamaged, EModuleChangedReason.EModuleChangedReasonRepaired])
        {
            foreach (uint tank in (uint[])[anna.VehicleId, ben.VehicleId])
                ben.Fight(new CmdHostPlayerModuleStateChanged { VehicleId = tank, VehicleModuleState = new VehicleModuleState { ModuleId = 4, HitPoint = 50 }, ModuleChangedReason = reason });
        }

        Assert.Equal(ben.VehicleId, Assert.Single(anna.Battle.TakeAll<RspHostPlayerModuleStateChanged>()).VehicleId);

        // Ben can change the hit points of his own vehicle only. The sender of a change does not get it back.
        foreach (uint tank in (uint[])[anna.VehicleId, ben.VehicleId])
            ben.Fight(new CmdHostPlayerHpChanged { VehicleId = tank, Hp = 50 });
        // The pattern gives the single message a name, so that its vehicle and its hit points can
        // be compared together.
        Assert.Equal((ben.VehicleId, 50), Assert.Single(anna.Battle.TakeAll<RspHostPlayerHpChanged>()) is var asked ? (asked.VehicleId, asked.Hp) : default);
        Assert.False(ben.Battle.Has<RspHostPlayerHpChanged>());
        anna.Fight(new CmdHostPlayerHpChanged { VehicleId = ben.VehicleId, Hp = 50 });
        Assert.Equal(50, ben.Battle.Take<RspHostPlayerHpChanged>().Hp);

        // Repairs are limited, so nobody is repaired after every hit.
        for (int i = 0; i < 5; i++)
        {
            anna.Fight(new CmdHostPlayerHpChanged { VehicleId = ben.VehicleId, Hp = 40 });
            ben.Fight(new CmdHostPlayerHpChanged { VehicleId = ben.VehicleId, Hp = 100 });
        }

        // Anna does not hear her own five changes to 40, so these two are Ben's repairs. The other
        // three were refused.
        Assert.Equal(2, anna.Battle.TakeAll<RspHostPlayerHpChanged>().Count());
        // Ben has heard each 40 that Anna sent in the loop. Without this, the next check could
        // read one of those instead of the answer to his refused repair.
        ben.Battle.TakeAll<WireRecord>();
        ben.Fight(new CmdHostPlayerHpChanged { VehicleId = ben.VehicleId, Hp = 100 });
        // A refused repair is answered with the valid value, so that Ben's game does not go on
        // showing 100.
        Assert.Equal(40, ben.Battle.Take<RspHostPlayerHpChanged>().Hp);
        // After a little more than 15 seconds a repair is allowed again.
        _cluster.Pass(15.1);
        ben.Fight(new CmdHostPlayerHpChanged { VehicleId = ben.VehicleId, Hp = 100 });
        Assert.Equal(100, anna.Battle.Take<RspHostPlayerHpChanged>().Hp);
        ben.Fight(new CmdPlayerSelfVehicleDestroy { VehicleId = ben.VehicleId });
        ben.Fight(new CmdHostPlayerHpChanged { VehicleId = ben.VehicleId, Hp = 50 });
        // Once the tank is destroyed, its hit points no longer change, not even for its owner.
        Assert.False(anna.Battle.Has<RspHostPlayerHpChanged>());
    }

    [Fact]
    public void A_resupply_skill_is_sent_to_the_friends_own_client()
    {
        // Anna and Carl are on red and Ben is on blue, because the teams fill in turn. Both get
        // the same offer each time, which shows that the team decides.
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        ScriptedPlayer enemy = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive(), friend = _cluster.Enter("Carl").Join(anna.Ticket.RoomUid).Drive();
        Assert.Equal((true, false), (friend.Team == anna.Team, enemy.Team == anna.Team));
        Give(end: 15);
        Assert.Equal((friend.VehicleId, 1), friend.Battle.Take<RspBroadcastActiveBuffChanged>() is var gift ? (gift.VehicleId, gift.ActiveBuff!.InstanceId) : default);
        // An effect that would last for an immense time is refused, even for a friend.
        Give(end: 1e9);
        // Without a vehicle of her own, Anna can no longer give anything to others.
        anna.Fight(new CmdPlayerSelfVehicleDestroy { VehicleId = anna.VehicleId });
        Give(end: 15);
        // The friend's one valid gift was taken out above. Nothing may be left, which also covers
        // the enemy's share of the first offer.
        Assert.All((ScriptedPlayer[])[anna, enemy, friend], static player => Assert.False(player.Battle.Has<RspBroadcastActiveBuffChanged>()));

        void Give(double end)
        {
            foreach (ScriptedPlayer player in (ScriptedPlayer[])[enemy, friend])
                anna.Fight(new CmdControllerActiveBuffChanged { VehicleId = player.VehicleId, Operation = EPlayerBuffOperation.EPlayerBuffOperationAdd, ActiveBuff = new ActiveBuff { BuffTypeId = 2, InstanceId = 1, ExpireAtNetworkTime = end } });
        }
    }

    /// <summary>
    /// The cases are a speed that is not a number, a position 60,000 units out, and a rotation
    /// whose four parts are all zero and which therefore describes no direction. With a last part
    /// of 1 the rotation is the identity.
    /// </summary>
    [Theory, InlineData(0, float.NaN, 1), InlineData(60_000, 0, 1), InlineData(0, 0, 0)]
    public void An_invalid_pose_is_reset_to_the_last_valid_one(float place, float speed, float turn)
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        // The first pose is valid and gives the server something to return to. Its Z of 3 differs
        // from the 0 in the invalid pose, so the checks can tell them apart.
        var pose = new VehicleTransform { Position = new Vector3(1, 2, 3), Rotation = Quaternion.Identity, Velocity = new Vector3(), AngularVelocity = new Vector3() };
        anna.Fight(new CmdPlayerVehicleTransformMove { VehicleId = anna.VehicleId, VehicleTransform = pose });
        Assert.Equal(3, ben.Battle.Take<RspBroadcastVehicleTransformMove>().VehicleTransform!.Position!.Z);
        (pose.Position, pose.Velocity, pose.Rotation) = (new Vector3(place, 0, 0), new Vector3(speed, 0, 0), new Quaternion(0, 0, 0, turn));
        anna.Fight(new CmdPlayerVehicleTransformMove { VehicleId = anna.VehicleId, VehicleTransform = pose });
        // The sender is moved back to the valid pose, and Ben hears nothing of the invalid one.
        Assert.Equal(3, anna.Battle.Take<RspBroadcastForceVehicleMoveToPosition>().VehicleTransform!.Position!.Z);
        Assert.False(ben.Battle.Has<RspBroadcastVehicleTransformMove>());
    }

    /// <summary>Games take a repeated pose for the current one. A moving vehicle would jump back to it.</summary>
    [Theory, InlineData(0, true), InlineData(120, false)]
    public void Only_poses_of_vehicles_at_rest_are_repeated(float speed, bool isTold)
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        var pose = new VehicleTransform { Position = new Vector3(), Rotation = Quaternion.Identity, Velocity = new Vector3(0, 0, speed), AngularVelocity = new Vector3() };
        anna.Fight(new CmdPlayerVehicleTransformMove { VehicleId = anna.VehicleId, VehicleTransform = pose });
        // The first broadcast of the pose is removed, so whatever is heard after the 2 seconds
        // must be a repetition.
        ben.Battle.TakeAll<WireRecord>();
        _cluster.Pass(2);
        Assert.Equal(isTold, ben.Battle.Has<RspBroadcastVehicleTransformMove>());
    }

    [Fact]
    public void A_leaving_players_vehicle_is_removed_before_the_player()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        anna.Battle.TakeAll<WireRecord>();
        ben.LeaveBattle();
        // Compares the whole sequence, so an extra message fails as well. The vehicle is announced
        // as destroyed and removed while its player is still in the room, and the player goes
        // last.
        Assert.Equal(
            [typeof(RspBroadcastPlayerDestroyed), typeof(RspBroadcastChat), typeof(RspBroadcastVehicleEntityRemoved), typeof(RspBroadcastRemovePlayerFromBattleRoom)],
            anna.Battle.Heard.Select(static message => message.GetType()));
    }

    [Fact]
    public void A_silent_client_loses_its_bots_and_the_authority_over_hits()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom(bots: 4)).Survey(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        _cluster.Pass(1);
        // The bots may be shared out several times while players join, so the last message is the
        // valid one. Four bots for two clients make two each.
        RspBroadcastBotProxy shared = ben.Battle.TakeAll<RspBroadcastBotProxy>()[^1];
        Assert.Equal([2, 2], shared.VehicleBotProxies.GroupBy(static bot => bot.BotProxyPlayerId).Select(static group => group.Count()));

        // Ben's game sends a sign of life every second while Anna's sends nothing. After these
        // four seconds she counts as silent, and her tasks go to Ben.
        for (int i = 0; i < 4; i++)
        {
            ben.Fight(new CmdHeartBeat { ClientTime = i });
            _cluster.Pass(1);
        }

        Assert.Equal(ben.Id, ben.Battle.Take<RspBroadcastLogicHostPlayerId>().LogicHostPlayerId);
        Assert.All(ben.Battle.TakeAll<RspBroadcastBotProxy>()[^1].VehicleBotProxies, bot => Assert.Equal(ben.Id, bot.BotProxyPlayerId));

        // A game that responds again gets bots, but not the authority over hits.
        anna.Fight(new CmdHeartBeat());
        Assert.Contains(ben.Battle.Take<RspBroadcastBotProxy>().VehicleBotProxies, bot => bot.BotProxyPlayerId == anna.Id);
        // The change of authority to Ben was taken out above, so a message here would mean that it
        // had moved again.
        Assert.False(ben.Battle.Has<RspBroadcastLogicHostPlayerId>());

        // Anna's decisions still count for a while, or she alone would see wrecks. Later they do not.
        anna.Fight(new CmdHostPlayerDestroyed { VehicleId = shared.VehicleBotProxies[0].VehicleId });
        Assert.Equal(shared.VehicleBotProxies[0].VehicleId, ben.Battle.Take<RspBroadcastPlayerDestroyed>().VehicleId);
        // Only Ben's game sends heartbeats in these 30 seconds. After them, Anna's word on the
        // second bot no longer counts.
        for (int i = 0; i < 30; i++)
        {
            ben.Fight(new CmdHeartBeat());
            _cluster.Pass(1);
        }

        anna.Fight(new CmdHostPlayerDestroyed { VehicleId = shared.VehicleBotProxies[1].VehicleId });
        Assert.False(ben.Battle.Has<RspBroadcastPlayerDestroyed>());
    }

    [Fact]
    public void A_destroyed_bot_returns_after_a_delay()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom(bots: 1)).Survey();
        _cluster.Pass(1);
        uint bot = anna.Battle.Take<RspBroadcastBotProxy>().VehicleBotProxies.Single().VehicleId;
        // Anna's client runs the bot, so it may report the bot's loss as if the vehicle were its
        // own.
        anna.Fight(new CmdPlayerSelfVehicleDestroy { VehicleId = bot });
        anna.Battle.Take<RspBroadcastPlayerDestroyed>();
        // The heartbeats keep Anna from counting as silent, which would take the bot away from
        // her.
        for (int i = 0; i < 14; i++)
        {
            anna.Fight(new CmdHeartBeat());
            _cluster.Pass(1);
        }

        Assert.False(anna.Battle.Has<RspBroadcastPlayerJoinVehicle>());
        // Nothing has returned after 14 seconds, and after 16 the bot is back. The new vehicle has
        // another ID, so the old one must not be used again.
        _cluster.Pass(2);
        Assert.NotEqual(bot, anna.Battle.Take<RspBroadcastBotProxy>().VehicleBotProxies.Single().VehicleId);
    }

    [Fact]
    public void Forged_expired_and_foreign_join_tickets_are_refused()
    {
        // Both players open rooms of their own, so each holds a properly signed ticket, and each
        // attempt below is wrong in one respect.
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()), ben = _cluster.Enter("Ben").Open(ScriptedPlayer.NewRoom());
        byte[] good = ben.Ticket.JoinTicket!;

        // Ben uses a ticket for another room.
        ben.Ticket.RoomUid = anna.Ticket.RoomUid;
        // The requested room now differs from the room for which the ticket was signed, and the
        // server has to compare the two.
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, ben.Knock().ErrorCode);
        Assert.True(ben.Battle.IsDismissed);

        // Ben uses a ticket that was signed with a guessed secret.
        ben.Ticket.JoinTicket = JoinTicketUtil.Sign(new JoinTicketPayload { RoomUid = anna.Ticket.RoomUid, ExpireAtUnixSeconds = long.MaxValue, UserToken = "account:Anna" }, "guess");
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, ben.Knock().ErrorCode);

        // Anna uses an expired ticket.
        anna.Fight(new CmdHeartBeat());
        // Advancing by exactly the lifetime is enough: a ticket is no longer valid at the second
        // in which it expires.
        _cluster.Time.Advance(TimeSpan.FromSeconds(JoinTicketUtil.DEFAULT_LIFETIME_SECONDS));
        anna.Knock();
        Assert.True(anna.Battle.IsDismissed);
        // Shows that Ben did get a ticket when he opened his room, so the first refusal was not
        // due to a missing one.
        Assert.NotEmpty(good);
    }

    [Fact]
    public void A_second_join_replaces_the_first_connection()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        // Knock gives Anna a new peer, so the old one has to be kept to see that it is dismissed.
        ScriptedPeer first = anna.Battle;
        RspJoinBattleRoom again = anna.Knock();
        Assert.True(first.IsDismissed);
        // Anna is listed once after the second join, and the vehicle of her first connection is
        // gone.
        Assert.Single(again.BattleSnapshot!.BattlePlayerStates);
        Assert.Empty(again.BattleSnapshot.TankVehicleStates);
    }

    [Fact]
    public void Thirty_players_behind_one_router_can_all_rejoin_at_once()
    {
        ScriptedPlayer host = _cluster.Enter("Host").Open(ScriptedPlayer.NewRoom());
        // The host and the others fill the room to its limit, so a seat that is not freed on
        // leaving would make a later join fail.
        ScriptedPlayer[] friends = [host, .. Enumerable.Range(1, _cluster.BattleSettings.MostPlayersInRoom - 1).Select(number => _cluster.Enter($"Friend {number}").Join(host.Ticket.RoomUid))];
        // The room is empty for a moment and has to survive that, since everybody joins again
        // under the same ID.
        Array.ForEach(friends, static friend => friend.LeaveBattle());
        Assert.All(friends, friend => friend.Join(host.Ticket.RoomUid));
    }

    [Fact]
    public void A_player_who_rejoins_returns_to_their_team_unless_it_is_too_large()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom());
        ScriptedPlayer[] others = [.. new[] { "Ben", "Cora", "Dan" }.Select(name => _cluster.Enter(name).Join(anna.Ticket.RoomUid))];
        Assert.Equal([ETeam.ETeamBlue, ETeam.ETeamRed, ETeam.ETeamBlue], others.Select(static player => player.Team));
        others[1].LeaveBattle();
        others[2].LeaveBattle();
        // Anna and Ben are left, one on each side. A newcomer would get red here, as Cora did at 1
        // to 1, so blue shows that Dan's team was remembered. A lead of one player is accepted.
        Assert.Equal(ETeam.ETeamBlue, others[2].Join(anna.Ticket.RoomUid).Team);

        // A player who comes back changes sides if the old side has too many players by now.
        others[2].LeaveBattle();
        Assert.Equal(ETeam.ETeamRed, others[1].Join(anna.Ticket.RoomUid).Team);
        others[0].LeaveBattle();
        others[1].LeaveBattle();
        // Anna on red is the only one left. Back on red, Cora would make it 2 to 0, which is too
        // uneven, so she is moved to blue.
        Assert.Equal(ETeam.ETeamBlue, others[1].Join(anna.Ticket.RoomUid).Team);
    }

    [Fact]
    public void Team_chat_reaches_only_the_team()
    {
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid), cora = _cluster.Enter("Cora").Join(anna.Ticket.RoomUid);
        ScriptedPlayer guest = _cluster.Enter("Dan", UserRole.Guest).Join(anna.Ticket.RoomUid);
        anna.Fight(new CmdChat { ChatReceiver = EChatReceiver.EChatReceiverTeamMates, ChatType = EChatType.EChatTypeText, Text = "left flank" });
        Assert.Equal("Anna: left flank", cora.Battle.Take<RspBroadcastChat>().Text);
        // The sender hears her own line, too, with her name in front as the server adds it.
        Assert.Equal("Anna: left flank", anna.Battle.Take<RspBroadcastChat>().Text);
        Assert.False(ben.Battle.Has<RspBroadcastChat>());

        // Guests may only send predefined calls, not free text.
        guest.Fight(new CmdChat { ChatReceiver = EChatReceiver.EChatReceiverAll, ChatType = EChatType.EChatTypeText, Text = "hello" });
        // Ben and Dan are both on blue, so the call reaches Ben even if it goes to the team alone.
        guest.Fight(new CmdChat { ChatType = EChatType.EChatTypeTacticAction, TacticAction = ETacticAction.ETacticActionHelp });
        Assert.Equal(ETacticAction.ETacticActionHelp, ben.Battle.Take<RspBroadcastChat>().TacticAction);
    }

    [Fact]
    public void Aircraft_need_kills_and_have_a_cooldown()
    {
        OneRoom room = ScriptedPlayer.NewRoom();
        // The limits are set before the room opens: one kill for an aircraft, and 30 seconds
        // between two of them.
        room.BattleModeSetting!.BaseGameBattleSetting = new BaseGameBattleSetting { KillForAviation = 1, AviationCd = 30 };
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(room).Survey(), ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid).Drive();
        // Anna has no vehicle yet, so the answer is about her missing kill and not about an
        // existing vehicle.
        Assert.Equal(ErrorCode.ErrorCodeKillForAviationUnsatisfied, anna.Ask("plane").ErrorCode);
        Assert.Equal(ErrorCode.ErrorCodeInvalidParam, anna.Ask("no such thing").ErrorCode);
        anna.Drive();
        Assert.Equal(ErrorCode.ErrorCodeExistingVehicle, anna.Ask("tank").ErrorCode);
        anna.Hit(ben.VehicleId);
        anna.Fight(new CmdHostPlayerDestroyed { VehicleId = ben.VehicleId });
        // The kill is earned, but Anna has to give up her tank first, or the request would fail as
        // it did just before.
        anna.Fight(new CmdPlayerAbandonVehicle { VehicleId = anna.VehicleId });

        anna.Drive("plane");
        FlightVehicleState plane = Assert.Single(_cluster.Enter("Cora").Join(anna.Ticket.RoomUid).Snapshot.FlightVehicleStates);
        // Aircraft enter in the air, at a height of 500, and a late joiner finds them in a list of
        // their own.
        Assert.Equal(500, plane.VehicleTransform!.Position!.Y);
        anna.Fight(new CmdPlayerAbandonVehicle { VehicleId = anna.VehicleId });
        Assert.Equal(ErrorCode.ErrorCodeAviationCd, anna.Ask("plane").ErrorCode);
        // No time passes between taking the first plane, leaving it and asking again, so exactly
        // 30 seconds are enough, whether they count from its start or its end.
        _cluster.Pass(30);
        anna.Drive("plane");
    }

    [Fact]
    public void A_snapshot_of_a_full_battle_is_split_to_fit_its_messages()
    {
        const int bots = 24;
        OneRoom room = ScriptedPlayer.NewRoom(bots: bots);
        // The count at the end reads the snapshot's tanks but not its aircraft, so a bot in an
        // aircraft would be missed there. The list needs at least three vehicles, or this throws.
        room.VehicleInfos.RemoveAt(2);
        ScriptedPlayer anna = _cluster.Enter("Anna").Open(room).Survey();
        _cluster.Pass(1);
        // 1,000 modules for each of 24 bots make 24,000 entries, which is meant to be more than
        // one snapshot can hold.
        foreach (uint bot in anna.Battle.TakeAll<RspBroadcastBotProxy>()[^1].VehicleBotProxies.Select(static bot => bot.VehicleId))
        {
            for (int module = 0; module < 1000; module++)
                anna.Fight(new CmdHostPlayerModuleStateChanged { VehicleId = bot, VehicleModuleState = new VehicleModuleState { ModuleId = module, HitPoint = 1, ModuleState = EModuleState.EModuleStateGood } });
        }

        ScriptedPlayer ben = _cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        int seen = ben.Snapshot.TankVehicleStates.Count, rest = ben.Battle.TakeAll<RspBroadcastPlayerJoinVehicle>().Length;
        Assert.Equal(bots, seen + rest);
        // At least one bot has to come separately. If all of them fitted into the snapshot, the
        // test would not reach the split at all.
        Assert.True(rest > 0);
    }
}
