/*
 * Stages fights between bots in a plain game mode and checks whom they aim at, when they fire and
 * whether they do damage. The constructor starts the mode on a fresh field, and Spawn then enters
 * a bot player, gives it a vehicle and runs the game until that player is alive. Tests place the
 * vehicles, attach listeners, let game time pass and read the result through TargetOf or the list
 * from ListenToShots. Idle vehicles serve as targets. Since spawning itself takes game time,
 * vehicles that came earlier are already active while later ones load.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.AI;

/// <summary>Bots fight without a navigation mesh, so all of them stay where they are.</summary>
public sealed class BotFightTests : IDisposable
{
    private readonly TestField _field = new();
    /// <summary>
    /// Next free player uid. Spawn takes it and counts up, so no two bots of one test share a
    /// number.
    /// </summary>
    private int _players;

    /// <summary>
    /// The field initialisers run before this body, so the field already exists when the mode
    /// starts.
    /// </summary>
    public BotFightTests() => GameModeManager.Instance.StartGameMode(new PlainMode());

    public void Dispose()
    {
        // The mode is left while the field still exists, the reverse of the order in which they
        // were set up.
        GameModeManager.Instance.ExitGameMode();
        _field.Dispose();
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("a house", false)]
    [InlineData("a friend", false)]
    public void A_bot_shoots_an_enemy_unless_something_is_in_between(string between, bool shoots)
    {
        if (between is "a house")
        {
            SceneObject house = Scene.Create(between);
            house.Layer = SceneLayers.BuildingLayer;
            // Halfway between the bot at the origin and the enemy at 120 m. The box is 20 m wide
            // and nobody drives, so the line of fire stays blocked throughout.
            house.Transform.Position = new Vector3(0, 0, 60);
            house.Add<BoxCollider>(static box => box.Size = new Vector3(20, 20, 5));
        }
        else if (between is "a friend")
        {
            Spawn("tiger_e", Team.red, new Vector3(0, 0, 60), isIdle: true);
        }

        Spawn("tiger_e", Team.blue, new Vector3(0, 0, 120), isIdle: true);
        VehicleInitSystem bot = Spawn("t34_85", Team.red, Vector3.Zero);
        List<float> shots = ListenToShots(bot);
        _field.Game.Run(20);
        // Both flags must match: an unhindered bot has to fire and also do damage, and a hindered
        // one may do neither.
        Assert.Equal((shoots, shoots), (shots.Count > 0, bot.OwnerBattlePlayer!.GetTotalDamage() > 0));
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Guns_beside_the_main_one_fire_in_every_direction()
    {
        // The enemy stands 90 degrees to the right of a bot that starts out facing along Z. The
        // raised counter is there to let it outlast the fire until the last gun has had its turn.
        Spawn("tiger_e", Team.blue, new Vector3(120, 0, 0), isIdle: true).basePawn!.GodModeBuffCounter = 1;
        VehicleInitSystem bot = Spawn("bastion", Team.red, Vector3.Zero);
        // The pattern also drops guns whose parameters are null.
        TankFire[] others = [.. bot.vehicleComponents.tankfireList.Where(static gun => gun.tankFireParam is { isInRangeFire: true })];
        // A set counts a gun once however often it fires, so its size can be compared with the
        // number of guns.
        var fired = new HashSet<TankFire>();
        foreach (TankFire gun in others)
            gun.OnFired.AddListener((_, _) => fired.Add(gun));
        // Without any such guns the wait below would be over at once, with 0 equal to 0, and the
        // test would prove nothing.
        Assert.NotEmpty(others);
        _field.Game.RunUntil(() => fired.Count == others.Length, atMostSeconds: 40);
    }

    [Fact]
    public void A_player_has_some_seconds_before_the_first_shot()
    {
        VehicleInitSystem bot = Spawn("t34_85", Team.red, Vector3.Zero);
        // Listening starts before the player exists, so the first entry really is the first shot
        // of the main gun at him.
        List<float> shots = ListenToShots(bot);
        OfflineMainBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        GameDataManager.PlayerTeam = Team.blue;
        GameModeManager.Instance.AddBattlePlayer(player);
        player.CreateVehicle(TestField.Info("tiger_e"), new Vector3(0, 0.3f, 120), Quaternion.Identity);

        BotTurretLayer gunners = ((TankBotTaskLogic)bot.thinkLogic!).GetContainer()!.TurretLayer!;
        _field.Game.RunUntil(gunners.HasTarget, atMostSeconds: 10);
        float seen = GameTime.Now;
        _field.Game.RunUntil(() => shots.Count > 0, atMostSeconds: 20);
        // The delay runs from the moment the turret layer has a target, not from the spawn. A
        // target found at 2 s and a first shot at 7.5 s give 5.5 s, which passes.
        Assert.InRange(shots[0] - seen, 4, 14);
    }

    [Fact]
    public void At_most_five_go_for_one_enemy()
    {
        // The first enemy is the nearer one for all seven bots. Even the rightmost, at x = 36, has
        // about 203 m to it and 261 m to the other, so only the limit of five can send two bots to
        // the far one.
        VehicleInitSystem near = Spawn("tiger_e", Team.blue, new Vector3(0, 0, 200), isIdle: true), far = Spawn("tiger_e", Team.blue, new Vector3(60, 0, 260), isIdle: true);
        near.basePawn!.GodModeBuffCounter = far.basePawn!.GodModeBuffCounter = 1;
        VehicleInitSystem[] bots = [.. Enumerable.Range(0, 7).Select(i => Spawn("pt76", Team.red, new Vector3(i * 12 - 36, 0, 0)))];
        _field.Game.Run(1);
        Assert.Equal((5, 2), (bots.Count(bot => TargetOf(bot) == near), bots.Count(bot => TargetOf(bot) == far)));
    }

    [Fact]
    public void Units_of_spawners_and_scripts_fight_each_other_but_leave_idle_targets_to_players()
    {
        // This idle tank is 60 m from our unit and the active enemy about 126 m, so a choice by
        // distance alone would fall on the wrong one.
        Bring("tiger_e", Team.blue, new Vector3(0, 0, 60), isIdle: true);
        BaseInitSystem ours = Bring("t34_85", Team.red, Vector3.Zero), theirs = Bring("tiger_e", Team.blue, new Vector3(40, 0, 120));
        _field.Game.Run(2);
        Assert.Equal((theirs, ours), (TargetOf((VehicleInitSystem)ours), TargetOf((VehicleInitSystem)theirs)));

        // Makes a unit without a battle player, unlike Spawn, and therefore waits for the unit
        // itself to be loaded before it touches the pawn.
        BaseInitSystem Bring(string vehicle, Team team, Vector3 place, bool isIdle = false)
        {
            BaseInitSystem unit = CreateVehicleUtility.CreateLocalBot(TestField.Info(vehicle), place + Vector3.UnitY * 0.3f, Quaternion.Identity, team, isKeepWreckage: false, isIdle)!;
            _field.Game.RunUntil(() => unit.IsLoaded, atMostSeconds: 10);
            unit.basePawn!.GodModeBuffCounter = 1;
            return unit;
        }
    }

    [Fact]
    public void Who_is_shot_at_from_afar_turns_to_the_attacker_until_somebody_is_nearer()
    {
        VehicleInitSystem bot = Spawn("t34_85", Team.red, Vector3.Zero), sniper = Spawn("su100", Team.blue, new Vector3(0, 0, 600), isIdle: true);
        _field.Game.Run(2);
        Assert.Null(TargetOf(bot));

        TakeShots();
        // The bot must not react at once: it still has no target 0.9 s after the hits, but has one
        // 5 s later.
        _field.Game.Run(0.9f);
        Assert.Null(TargetOf(bot));
        _field.Game.Run(5);
        Assert.Same(sniper, TargetOf(bot));

        VehicleInitSystem near = Spawn("tiger_e", Team.blue, new Vector3(0, 0, 120), isIdle: true);
        near.basePawn!.GodModeBuffCounter = 1;
        _field.Game.RunUntil(() => TargetOf(bot) == near, atMostSeconds: 12);
        TakeShots();
        _field.Game.Run(6);
        Assert.Same(near, TargetOf(bot));

        // Reports the ricochets straight to the bot's pawn and names the sniper's main gun as
        // their source, so no shell has to fly 600 m.
        void TakeShots()
        {
            // Ten ricochets, since the bot does not always see who has fired.
            for (int i = 0; i < 10; i++)
                bot.basePawn!.OnRicochet(sniper.vehicleComponents.mainTankFire, 0);
        }
    }

    [Theory]
    [InlineData(EDamageMode.HealthBased)]
    [InlineData(EDamageMode.ModuleBased)]
    public void Whatever_a_bot_drives_it_hurts_its_enemy(EDamageMode rules)
    {
        const float quay = 6, sea = 5, lane = 28;
        GameDataManager.DamageMode = rules;
        // The block reaches from x = 0 to 1000 and its top lies at 6 m, one metre above the sea.
        // Land vehicles therefore fight at positive x and boats at negative x.
        BotField.AddBlock(new Vector3(500, quay / 2, 0), new Vector3(1000, quay, 1000));
        OceanManager.Instance.AsyncInitialize(new Vector3(0, sea, 0), Quaternion.Identity, reuseSceneObject: true);
        (VehicleInitSystem Bot, VehicleInitSystem Enemy)[] duels = [.. Roster.All.Select((info, i) =>
        {
            string guid = info.GetLoadGUID();
            bool isBoat = Roster.Boats.Contains(guid);
            Vector3 place = isBoat ? new Vector3(-lane * (i + 1), sea, 0) : new Vector3(lane * (i + 1), quay, 0);
            // A wall half a lane beside the pair, 900 m long, keeps neighbouring duels out of each
            // other's sight. Pair 0 stands at x = 28 with its wall at 42; as a boat it would stand
            // at -28 with the wall at -14.
            BotField.AddBlock(place + Vector3.UnitX * (lane / 2), new Vector3(1, 60, 900));
            float distance = guid == "m4_flame" ? 30 : 200;
            VehicleInitSystem enemy = Spawn(isBoat ? "elco80" : "sdkfz234_2", Team.blue, place + Vector3.UnitZ * distance, isIdle: true);
            return (Spawn(guid, Team.red, place), enemy);
        })];
        var hurt = new HashSet<VehicleInitSystem>();
        foreach ((VehicleInitSystem bot, _) in duels)
        {
            foreach (TankFire gun in bot.vehicleComponents.tankfireList)
                gun.OnDamaged.AddListener((_, _) => hurt.Add(bot));
        }

        // Ends early once every bot has hurt somebody, and after 180 s at the latest.
        for (int second = 0; second < 180 && hurt.Count < duels.Length; second++)
        {
            _field.Game.Run(1);
            // A destroyed enemy counts too, even if no gun of the bot has reported damage.
            hurt.UnionWith(duels.Where(static duel => duel.Enemy.IsDestroyed).Select(static duel => duel.Bot));
        }

        // Joining the names makes a failure list the vehicles that have done no harm.
        Assert.Equal("", string.Join(", ", duels.Select(static duel => duel.Bot).Except(hurt).Select(static bot => bot.VehicleName)));
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// Works only for a vehicle with tank bot logic whose container and turret layer exist. Null
    /// means that the bot has no target at present.
    /// </summary>
    private static BaseInitSystem? TargetOf(VehicleInitSystem bot) => ((TankBotTaskLogic)bot.thinkLogic!).GetContainer()!.TurretLayer!.GetTarget();

    /// <summary>
    /// The returned list is live: it grows with each shot of the main gun while the game runs.
    /// Other guns are not recorded.
    /// </summary>
    private static List<float> ListenToShots(VehicleInitSystem vehicle)
    {
        var times = new List<float>();
        vehicle.vehicleComponents.mainTankFire!.OnFired.AddListener((_, _) => times.Add(GameTime.Now));
        return times;
    }

    /// <summary>
    /// Team and idleness are set before the player joins and gets his vehicle. The place is raised
    /// by 0.3 m, and the cast at the end relies on the wait, since the vehicle is there only once
    /// the player is alive.
    /// </summary>
    private VehicleInitSystem Spawn(string vehicle, Team team, Vector3 place, bool isIdle = false)
    {
        int uid = _players++;
        OfflineBotBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Bot {uid}", null);
        (player.BotTeam, player.IsIdle) = (team, isIdle);
        GameModeManager.Instance.AddBattlePlayer(player);
        player.CreateVehicle(TestField.Info(vehicle), place + Vector3.UnitY * 0.3f, Quaternion.Identity);
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 10);
        return (VehicleInitSystem)player.Vehicle!;
    }
}
