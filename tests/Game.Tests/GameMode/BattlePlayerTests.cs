/*
 * Tests how players get, lose and replace their units in a battle, and how spawn points are shared
 * out. A test enters PlainMode, adds players, asks PointManager for a place and then advances the
 * game, since a request by itself does not yet put a unit on the field. Results are read from the
 * players' events, their totals and counters in the spawn callbacks. SlowPlayer and SlowUnit hold
 * a unit in assembly for as long as a test needs. The managers are singletons, so a test must
 * enter its mode before using them.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class BattlePlayerTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class per test case, so a battlefield is not shared
    /// between tests.
    /// </summary>
    private readonly Battlefield _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Every_life_begins_with_a_unit_at_a_place_of_its_own()
    {
        _field.Enter(new PlainMode());
        OfflineBotBattlePlayer[] bots = [.. Enumerable.Range(0, 10).Select(AddBot)];
        foreach (OfflineBotBattlePlayer bot in bots)
            Spawn(bot, Battlefield.AnyTank);

        _field.Game.RunUntil(() => bots.All(bot => bot.IsAlive), atMostSeconds: 60);
        Vector3[] places = [.. bots.Select(bot => bot.Vehicle!.GetPosition())];
        // A count of 1 is the unit itself, at distance 0. Any second unit closer than 10 would
        // raise it.
        Assert.All(places, place => Assert.Equal(1, places.Count(other => Vector3.Distance(place, other) < 10)));
        Assert.Equal(10, Identity.GlobalTeamList.Count);
        // Fifty more bots, numbers 10 to 59, join the first ten without being spawned, as only
        // their names matter: 10 + 50 = 60 different ones. They come after the team list is
        // checked, which would otherwise hold more than 10.
        Assert.Equal(60, Enumerable.Range(10, 50).Select(AddBot).Concat(bots).DistinctBy(static bot => bot.NickName).Count());
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// The listeners sit on the player and not on a unit, so both lives report into one list. The
    /// totals must add up across units: 120 + 80 damage and 1 + 1 destroyed.
    /// </summary>
    [Fact]
    public void A_player_lives_on_through_units_that_die()
    {
        _field.Enter(new PlainMode());
        OfflineBotBattlePlayer bot = AddBot(0);
        List<string> heard = [];
        bot.OnVehicleLoaded.AddListener(() => heard.Add("loaded"));
        bot.OnVehicleDestroyed.AddListener(() => heard.Add("destroyed"));
        bot.OnSceneNodeDestroyed.AddListener(() => heard.Add("gone"));

        foreach (int damage in (int[])[120, 80])
        {
            Spawn(bot, Battlefield.AnyTank);
            _field.Game.RunUntil(() => bot.IsAlive, atMostSeconds: 60);
            bot.Vehicle!.basePawn!.UpdateDamageStatics(damage, destroy: 1, blockedDamage: 0);
            bot.Vehicle.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
            // Death must show at once, before another frame runs. The wreck is removed separately,
            // and "gone" belongs to that second step.
            Assert.False(bot.IsAlive);
            bot.Vehicle.ManualDestroy();
            _field.Game.Run(0.1f);
        }

        Assert.Equal(["loaded", "destroyed", "gone", "loaded", "destroyed", "gone"], heard);
        Assert.Equal((200, 2), (bot.GetTotalDamage(), bot.GetTotalDestroyed()));
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// The first word of the fate selects the branch below, so rewording a case must keep "cannot"
    /// and "gives". No case expects "loaded", and a withdrawn unit must not be reported as
    /// destroyed.
    /// </summary>
    [Theory]
    [InlineData("cannot be put together", "destroyed", "gone")]
    [InlineData("is removed in the last frame of loading", "destroyed", "gone")]
    [InlineData("gives way to another one", "gone")]
    public void A_unit_that_will_never_stand_is_lost_unless_another_takes_its_place(string fate, params string[] expected)
    {
        _field.Enter(new PlainMode());
        OfflineBotBattlePlayer bot = AddBot(0);
        List<string> heard = [];
        bot.OnVehicleLoaded.AddListener(() => heard.Add("loaded"));
        bot.OnVehicleDestroyed.AddListener(() => heard.Add("destroyed"));
        bot.OnSceneNodeDestroyed.AddListener(() => heard.Add("gone"));

        bool isBroken = fate.StartsWith("cannot");
        // CreateVehicle is called directly, without a spawn point, to get hold of the unit while
        // it is still being put together.
        BaseInitSystem unit = bot.CreateVehicle(isBroken ? new VehicleInfo { vehicleName = "Ghost", assetGuid = "ghost" } : Battlefield.AnyTank, Vector3.UnitY * 100, Quaternion.Identity)!;
        if (fate.StartsWith("gives"))
            bot.WithdrawVehicle();
        else if (!isBroken)
            unit.OnVehiclePreLoaded.AddListener(() => RemoveInNextFrame().Forget("The end of a unit"));
        _field.Game.RunUntil(() => unit.IsGone, atMostSeconds: 60);
        Assert.Equal(expected, heard);

        async Task RemoveInNextFrame()
        {
            // Waiting one frame after the preload event places the removal between that event and
            // the end of loading.
            await Frame.Next();
            unit.ManualDestroy();
        }
    }

    /// <summary>
    /// AddBot hands out the same player object again under a new number. The wreck still knows that
    /// object, but its removal must not reach listeners added by the new user.
    /// </summary>
    [Fact]
    public void Wrecks_of_an_earlier_battle_do_not_speak_for_whoever_has_the_player_now()
    {
        _field.Enter(new PlainMode());
        OfflineBotBattlePlayer bot = AddBot(0);
        Spawn(bot, Battlefield.AnyTank);
        _field.Game.RunUntil(() => bot.IsAlive, atMostSeconds: 60);
        BaseInitSystem wreck = bot.Vehicle!;
        wreck.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        GameModeManager.Instance.RemoveBattlePlayer(0);

        Assert.Same(bot, AddBot(1));
        int calls = 0;
        bot.OnSceneNodeDestroyed.AddListener(() => calls++);
        wreck.ManualDestroy();
        _field.Game.Run(0.1f);
        // IsGone proves that the removal did take place, so that zero calls mean silence and not a
        // wreck that is still waiting.
        Assert.Equal((0, true), (calls, wreck.IsGone));
    }

    /// <summary>
    /// Three requests compete for one point. One is served within 1 second and the second by 11
    /// seconds; after the victory, another 11 seconds would be enough for the third, which must not
    /// come.
    /// </summary>
    [Fact]
    public void Who_waits_for_a_free_place_does_not_appear_after_the_battle()
    {
        _field.Enter(new PlainMode());
        Transform only = PointManager.Instance.GetTeamAPoints()[0].Transform;
        int appeared = 0;
        for (int i = 0; i < 3; i++)
            PointManager.Instance.AsyncSpawnGivenPoints(ESpawnPointType.OnGround, [only], _ => appeared++);
        _field.Game.Run(1);
        Assert.Equal(1, appeared);
        _field.Game.Run(10);
        Assert.Equal(2, appeared);

        GameModeManager.Instance.ShowVictoryOrDefault(true);
        _field.Game.Run(11);
        Assert.Equal(2, appeared);
    }

    /// <param name="isNamed">False for scripts, which do not name the player.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_start_is_taken_and_its_player_not_lost_for_as_long_as_the_unit_is_being_put_together(bool isNamed)
    {
        _field.Enter(new PlainMode());
        Transform only = PointManager.Instance.GetTeamAPoints()[0].Transform;
        var slow = new SlowPlayer();
        GameModeManager.Instance.AddBattlePlayer(slow);
        int others = 0;
        // The vehicle may be null because SlowPlayer builds its own unit. Without a name, the
        // player counts as arriving only once this callback has begun to create the unit.
        PointManager.Instance.AsyncSpawnGivenPoints(ESpawnPointType.OnGround, [only], point => slow.CreateVehicle(null, point.Position, point.Rotation), isNamed ? slow : null);
        PointManager.Instance.AsyncSpawnGivenPoints(ESpawnPointType.OnGround, [only], _ => others++);
        Assert.Equal(isNamed, slow.IsArriving);
        _field.Game.Run(60);
        Assert.Equal((true, false, 0), (slow.IsArriving, slow.IsAlive, others));

        // Removing the unfinished unit must free the start, so the request that waited 60 seconds
        // is served within one more.
        slow.Vehicle!.ManualDestroy();
        _field.Game.Run(1);
        Assert.Equal((false, 1), (slow.IsArriving, others));

        // A player who waits for a kind of spawn point that the map does not have must not count as arriving.
        PointManager.Instance.AsyncSpawn(ESpawnPointType.OnWater, TeamManager.Team.red, static _ => { }, slow);
        Assert.False(slow.IsArriving);
    }

    /// <summary>A unit near the berth delays all boats, until they accept less room.</summary>
    [Fact]
    public void The_player_gets_a_berth_before_bots_that_have_waited_longer()
    {
        _field.Enter(new PlainMode());
        Vector3 ashore = PointManager.Instance.GetTeamAPoints()[0].Transform.Position;
        _field.Spawn(1, TeamManager.Team.red, ashore + Vector3.UnitY);
        Transform berth = Scene.Create("Berth").Transform;
        berth.Position = ashore + 25 * Vector3.UnitX;
        var appeared = new List<string>();
        PointManager.Instance.AsyncSpawnGivenPoints(ESpawnPointType.OnWater, [berth], _ => appeared.Add("bot"));
        _field.Game.Run(10);
        PointManager.Instance.AsyncSpawnGivenPoints(ESpawnPointType.OnWater, [berth], _ => appeared.Add("player"), new OfflineMainBattlePlayer());
        _field.Game.Run(30);
        // The bot asked 10 seconds earlier, so serving by age would give the reverse order. "bot"
        // in second place also shows that it got nothing during those 10 seconds.
        Assert.Equal(["player", "bot"], appeared);
    }

    /// <summary>
    /// Even numbers join red and odd ones blue, so 0 to 9 make five each. The team is set before
    /// the manager receives the bot.
    /// </summary>
    private static OfflineBotBattlePlayer AddBot(int uid)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, BattlePlayerManager.GetRandomBotName(), null);
        bot.BotTeam = uid % 2 == 0 ? TeamManager.Team.red : TeamManager.Team.blue;
        GameModeManager.Instance.AddBattlePlayer(bot);
        return bot;
    }

    /// <summary>
    /// Only files a request: the vehicle is created in the callback once a point is granted, so the
    /// caller must run the game afterwards.
    /// </summary>
    private static void Spawn(AbstractBattlePlayer player, VehicleInfo vehicle) =>
        PointManager.Instance.AsyncSpawn(ESpawnPointType.OnGround, player.GetTeam(), point => player.CreateVehicle(vehicle, point.Position, point.Rotation));

    private sealed class SlowPlayer : AbstractBattlePlayer
    {
        public override bool IsLocalPlayer() => false;
        public override TeamManager.Team GetTeam() => TeamManager.Team.red;

        protected override BaseInitSystem GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind)
        {
            SlowUnit unit = CreateVehicleUtility.CreateInitSystem<SlowUnit>("Slow", Battlefield.AnyTank, position, rotation);
            // The base class gets the unit before assembly starts, so it is bound by the time
            // anything can happen to it.
            onPreBind(unit);
            unit.StartAssembly();
            return unit;
        }
    }

    private sealed class SlowUnit : BaseInitSystem
    {
        /// <summary>
        /// The condition is never true, so the assembly can end only through the token.
        /// </summary>
        protected override async Task AssembleAsync(CancellationToken token) => await Frame.Until(static () => false, token);
    }
}
