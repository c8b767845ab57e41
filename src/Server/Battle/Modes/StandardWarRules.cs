using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>Players have a few vehicles, each for one life. A side that has none left loses, or the one that is behind when the time is up.</summary>
internal sealed class StandardWarRules(BattleRoom room) : ModeRules(room)
{
    private readonly Dictionary<Combatant, int> _botLives = [];
    private bool _isComplete;

    /// <summary>Players who drop out return to their own side, however many players it has, since bots may have replaced some of them.</summary>
    public override ETeam TeamForPerson(ETeam? before) => before ?? base.TeamForPerson(before);

    public override ErrorCode CheckVehicle(HumanPlayer player, VehicleMiscInfo vehicle) =>
        player.Queue.Exists(entry => entry.VehicleInfo!.Guid == vehicle.Guid && entry.UseNumber > 0) ? ErrorCode.ErrorCodeSuccess : ErrorCode.ErrorCodeNoUseTime;

    public override VehicleMiscInfo? PickForBot(Combatant bot, List<VehicleMiscInfo> vehicles, Random random) =>
        LivesOf(bot) > 0 ? base.PickForBot(bot, vehicles, random) : null;

    public override void OnEntered(Combatant combatant, BattleVehicle vehicle)
    {
        if (combatant is not HumanPlayer player)
        {
            _botLives[combatant] = LivesOf(combatant) - 1;
            return;
        }

        VehicleQueue used = player.Queue.First(entry => entry.VehicleInfo!.Guid == vehicle.Kind.Guid);
        used.UseNumber--;
        player.Link.Send(new RspVehicleQueueUseNumber { VehicleGuid = vehicle.Kind.Guid, UseNumber = used.UseNumber });
    }

    public override void OnKilled(BattleVehicle vehicle) => ScoreKill(vehicle);

    public override void Describe(GameModeState state) => state.OptStandardWarGameModeState = new StandardWarGameModeState { LeftTime = Room.Settings.StandardWarTime - Room.Now };

    public override ETeam? Tick(double seconds)
    {
        if (Room.Now >= Room.Settings.StandardWarTime)
            return FindLeader();
        if (Room.IsGathering)
            return null;

        if (!_isComplete)
            Room.ReplaceMissing();
        _isComplete = true;
        bool red = CanGoOn(ETeam.ETeamRed), blue = CanGoOn(ETeam.ETeamBlue);
        return red && blue ? null : red ? ETeam.ETeamRed : blue ? ETeam.ETeamBlue : ETeam.ETeamNone;
    }

    private bool CanGoOn(ETeam team) => Room.Combatants.Any(combatant => combatant.Team == team && (combatant.IsAlive || HasVehicleLeft(combatant)));

    private bool HasVehicleLeft(Combatant combatant) => combatant is HumanPlayer player
        ? player.Queue.Exists(entry => entry.UseNumber > 0 && (!Room.Places.IsKnown || HasPlace(player, entry.VehicleInfo!)))
        : LivesOf(combatant) > 0;

    private int LivesOf(Combatant bot) => _botLives.GetValueOrDefault(bot, Room.Settings.StandardWarBotLives);
}
