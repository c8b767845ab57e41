using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;

namespace Vantrel.Server;

/// <summary>
/// One battle, without sockets and threads: messages of players go in, broadcasts go out, and <see cref="Tick"/> advances the battle. Games simulate
/// driving, flight and hits; the room stores and forwards their reports, and decides where vehicles enter, who scores and who wins.
/// </summary>
internal sealed partial class BattleRoom : IBattle
{
    /// <summary>Minimum seconds between two regular updates of the score.</summary>
    private const double ScoreInterval = 0.5;

    private readonly OneRoom _content;
    private readonly BattleSettings _settings;
    private readonly TimeProvider _time;
    private readonly CensorService _censor;
    private readonly Random _random;
    private readonly BattleRecorder? _recorder;
    private readonly long _start;
    private readonly ModeRules _mode;

    /// <summary>Limits chat by user key, since a player who comes back has another ID in the battle.</summary>
    private readonly KeyedRateLimiter<string> _chatLimiter;

    /// <summary>Limit the reliable and the unreliable datagrams that one player's reports cause for all others.</summary>
    private readonly FairRateLimiter _reliableLimiter, _unreliableLimiter;

    /// <summary>
    /// Limits joins from one subnet, since all other players are told of each. All players of a school may join at once, and once more when its
    /// router has failed, but not again and again.
    /// </summary>
    private readonly KeyedRateLimiter<ulong> _joinLimiter;

    /// <summary>Limits repairs of a vehicle to the rate of the quickest supply. Two repairs may still end at the same time.</summary>
    private readonly KeyedRateLimiter<uint> _repairLimiter;

    /// <summary>Limits the shots of a vehicle. A gun's report and its shell count separately.</summary>
    private readonly KeyedRateLimiter<(uint Vehicle, bool IsShell)> _shotLimiter;

    /// <summary>
    /// Limits how many results of hits a player gets reliably. Further ones may get lost, or they would fill the connection.
    /// </summary>
    private readonly KeyedRateLimiter<uint> _hitReportLimiter;

    /// <summary>
    /// Limits the clouds and other effects that one subnet puts into the games of others: a hundred small ones may exist at once, and more for
    /// a short while. Leaving and coming back does not reset the limit.
    /// </summary>
    private readonly KeyedRateLimiter<ulong> _effectLimiter;

    private readonly List<HumanPlayer> _players = [];
    private readonly List<Combatant> _bots = [];
    private readonly Dictionary<uint, BattleVehicle> _vehicles = [];

    /// <summary>All players who ever took part, for reports about those who have left.</summary>
    private readonly Dictionary<uint, AccountInfo> _everybody = [];
    private uint _lastPlayerId;

    /// <summary>
    /// Counts joins, losses, and games that respond again. A game that joined after a loss does not know that vehicle, and would complain about
    /// messages on it.
    /// </summary>
    private int _order;
    private double _lastTick, _emptySince, _scoreToldAt;
    private bool _isScoreDirty;
    private ETeam? _winner;

    public BattleRoom(CmdCreateBattleServerRoom order, BattleSettings settings, CensorService censor, TimeProvider time, Random random, BattleRecorder? recorder)
    {
        Uid = order.RoomUid;
        _content = order.OneRoom!;
        _hasSurfaceVehicles = _content.VehicleInfos.Exists(static vehicle => ModeRules.CanFight(vehicle) && vehicle.VehicleType != EVehicleType.EVehicleTypeFlight);
        _settings = settings;
        _censor = censor;
        _time = time;
        _random = random;
        _recorder = recorder;
        _start = time.GetTimestamp();
        _chatLimiter = new KeyedRateLimiter<string>(time, settings.ChatsPerSecond * settings.ChatBurstSeconds,
            TimeSpan.FromSeconds(settings.ChatsPerSecond > 0 ? 1 / settings.ChatsPerSecond : 0));
        _joinLimiter = new KeyedRateLimiter<ulong>(time, burst: 2 * settings.MostPlayersInRoom, TimeSpan.FromSeconds(2));
        _repairLimiter = new KeyedRateLimiter<uint>(time, burst: 2, TimeSpan.FromSeconds(15));
        _shotLimiter = new KeyedRateLimiter<(uint, bool)>(time, settings.ShotsPerSecond, TimeSpan.FromSeconds(settings.ShotsPerSecond > 0 ? 1 / settings.ShotsPerSecond : 0));
        _hitReportLimiter = new KeyedRateLimiter<uint>(time, burst: 250, TimeSpan.FromSeconds(1) / 50);
        _effectLimiter = new KeyedRateLimiter<ulong>(time, burst: 4000, TimeSpan.FromSeconds(1) / 100);
        _reliableLimiter = new FairRateLimiter(settings.ReportsPerSecond, settings.BurstSeconds);
        _unreliableLimiter = new FairRateLimiter(settings.MessagesPerSecond, settings.BurstSeconds);
        _queues = order.OptStandardWarRoomSetting?.UserVehicleQueues ?? [];
        _mode = ModeRules.Create(this, _content.BattleModeSetting!);
        _random.Shuffle(_botNames);
        AddRoutes();
        AddBots((int)Math.Min(Base.BotNumber, MessageBounds.MAX_BOT_NUMBER));
    }

    public uint Uid { get; }

    /// <summary>Called with a subnet (<see cref="ClientSubnet"/>) that has reached a limit, and the name of the setting.</summary>
    public Action<ulong, string> LimitReached { get; init; } = static (_, _) => { };

    /// <summary>Battle time: seconds since the room was opened.</summary>
    public double Now => _time.GetElapsedTime(_start).TotalSeconds;

    /// <summary>Whether the battle has ended, with or without a result.</summary>
    public bool IsOver { get; private set; }

    public int PeopleCount => _players.Count;
    public IReadOnlyList<HumanPlayer> People => _players;
    public IEnumerable<Combatant> Combatants => _bots.Concat(_players);
    public IEnumerable<BattleVehicle> LiveVehicles => _vehicles.Values.Where(static vehicle => !vehicle.IsDestroyed);
    public BattleSettings Settings => _settings;
    public BaseGameBattleSetting Base => _content.BattleModeSetting!.BaseGameBattleSetting ?? new BaseGameBattleSetting();

    public void Tick()
    {
        if (IsOver)
            return;

        double now = Now, seconds = now - _lastTick;
        _lastTick = now;
        if (_players.Count == 0)
        {
            IsOver = now - _emptySince >= _settings.EmptyRoomLife;
            return;
        }

        MarkUnresponsive(now);
        RequestSpawnPoints();
        ProcessSpawnQueue(now);
        RepeatMovement(now);
        _smoke.RemoveAll(cloud => now >= cloud.EndTime);
        _chaff.RemoveAll(cloud => now >= cloud.EndTime);
        if (_isScoreDirty && now >= _scoreToldAt + ScoreInterval)
            BroadcastScore();
        _winner ??= _mode.Tick(seconds) ?? (_lastVehicleId >= MaxVehicles ? ETeam.ETeamNone : null);
        if (_winner is { } winner && now >= _verdictUntil)
            End(winner);
    }

    /// <param name="winner"><see cref="ETeam.ETeamNone"/> for a draw, which both sides lose.</param>
    public void End(ETeam winner)
    {
        IsOver = true;
        if (_isScoreDirty)
            BroadcastScore();
        foreach (HumanPlayer player in _players)
        {
            player.Link.Send(new RspBattleResult { IsWin = player.Team == winner });
            player.Link.CloseGracefully();
        }
    }

    /// <summary>Ends the battle without a result. The players are disconnected after a while.</summary>
    public void Close()
    {
        IsOver = true;
        foreach (HumanPlayer player in _players)
            player.Link.CloseGracefully();
    }

    /// <summary>Sends the score of both sides, and of each combatant.</summary>
    public void BroadcastScore()
    {
        (_isScoreDirty, _scoreToldAt) = (false, Now);
        var news = new RspBroadcastModeScore { Score = _mode.Score };
        news.PlayerScores.AddRange(Combatants.Select(static combatant => combatant.ToScore()));
        Broadcast(news);
    }

    public void Broadcast(PackedMessage message, HumanPlayer? except = null)
    {
        KcpChannel channel = BattleChannels.Of(message.Message);
        foreach (HumanPlayer player in _players)
        {
            if (player != except)
                player.Link.Send(message, channel);
        }

        _recorder?.Write(Now, message);
    }

    /// <summary>Sends a message to the players whose games know the vehicle.</summary>
    /// <param name="reliablyTo">Up to a rate limit, this player gets the message on the reliable channel, even if the others do not.</param>
    private void BroadcastAbout(BattleVehicle vehicle, PackedMessage message, HumanPlayer? except = null, HumanPlayer? reliablyTo = null)
    {
        KcpChannel channel = BattleChannels.Of(message.Message);
        foreach (HumanPlayer player in _players)
        {
            if (player != except && player.JoinedOrder < vehicle.LostOrder)
                player.Link.Send(message, player == reliablyTo && _hitReportLimiter.TryConsume(player.Id) ? KcpChannel.Reliable : channel);
        }

        _recorder?.Write(Now, message);
    }
}
