using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>Rules of a game mode: sides, allowed vehicles, and when the battle is won.</summary>
internal abstract class ModeRules(BattleRoom room)
{
    /// <summary>The room's vehicles, grouped by what decides where and when they may enter: there may be thousands, but only a few kinds.</summary>
    private ILookup<(EVehicleType, ESpawnPointType), VehicleMiscInfo>? _kinds;

    protected BattleRoom Room => room;

    public GameModeScore Score { get; } = new();

    /// <summary>If false, the room drops shots and hits.</summary>
    public virtual bool CanFire => true;

    public static ModeRules Create(BattleRoom room, BattleModeSetting setting) => setting.BattleMode switch
    {
        EBattleMode.EBattleModeTotalWar => new TotalWarRules(room, setting.OptTotalWarSetting!),
        EBattleMode.EBattleModeStandardWar => new StandardWarRules(room),
        EBattleMode.EBattleModeCaptureZone => new CaptureZoneRules(room, setting.OptCaptureZoneGameBattleSetting!),
        EBattleMode.EBattleModeParty => new PartyRules(room, setting.OptPartyGameBattleSetting!),
        _ => throw new BadDataException($"there is no battle mode {setting.BattleMode}")
    };

    /// <summary>Whether players can drive the vehicle in a room. They cannot drive a soldier, for example.</summary>
    public static bool CanFight(VehicleMiscInfo vehicle) => vehicle.VehicleType != EVehicleType.EVehicleTypeUnspecified;

    /// <summary>Whether clients know the vehicle's type and its kind of spawn point. If not, nobody could join the room.</summary>
    public static bool IsKnown(VehicleMiscInfo vehicle) => Enum.IsDefined(vehicle.VehicleType) && Enum.IsDefined(vehicle.PreferSpawnPointType);

    /// <summary>Side of a player who joins: the one with fewer players.</summary>
    /// <param name="before">The side that they were on when they left.</param>
    public virtual ETeam TeamForPerson(ETeam? before) => (room.CountPeople(ETeam.ETeamRed) - room.CountPeople(ETeam.ETeamBlue)) switch
    {
        < 0 => ETeam.ETeamRed,
        > 0 => ETeam.ETeamBlue,
        _ => before ?? ETeam.ETeamRed
    };

    /// <summary>
    /// Side of a new bot: the one with fewer combatants. If the number of bots is odd, the last one plays against the first player.
    /// </summary>
    public virtual ETeam TeamForBot() =>
        room.Combatants.Count(static combatant => combatant.Team == ETeam.ETeamRed) < room.Combatants.Count(static combatant => combatant.Team == ETeam.ETeamBlue)
        ? ETeam.ETeamRed
        : ETeam.ETeamBlue;

    /// <summary>Whether a player may take this vehicle now.</summary>
    public virtual ErrorCode CheckVehicle(HumanPlayer player, VehicleMiscInfo vehicle) => ErrorCode.ErrorCodeSuccess;

    public virtual SpawnPoint[] PlacesFor(Combatant combatant, VehicleMiscInfo vehicle) => room.Places.Of(combatant.Team);

    /// <summary>Pose of a vehicle that enters at this point.</summary>
    public virtual Transform PoseAt(SpawnPoint place, Combatant combatant) => place.Transform;

    /// <summary>Whether there is a spawn point for the vehicle, free or not.</summary>
    public bool HasPlace(Combatant combatant, VehicleMiscInfo vehicle) => Array.Exists(PlacesFor(combatant, vehicle), place => place.Suits(vehicle.PreferSpawnPointType));

    /// <summary>Picks a vehicle that may enter now. Null if the bot stays out.</summary>
    public virtual VehicleMiscInfo? PickForBot(Combatant bot, List<VehicleMiscInfo> vehicles, Random random)
    {
        _kinds ??= vehicles.Where(CanFight).ToLookup(static vehicle => (vehicle.VehicleType, vehicle.PreferSpawnPointType));
        VehicleMiscInfo[] fitting = [.. _kinds
            .Where(kind => room.CheckAviation(bot, kind.First()) == ErrorCode.ErrorCodeSuccess && HasPlace(bot, kind.First()))
            .SelectMany(static kind => kind)];
        return fitting.Length == 0 ? null : fitting[random.Next(fitting.Length)];
    }

    public virtual void OnEntered(Combatant combatant, BattleVehicle vehicle) { }

    /// <summary>Called once for each loss that is attributed to an enemy.</summary>
    public virtual void OnKilled(BattleVehicle vehicle) { }

    /// <summary>Adds the mode's state to a snapshot.</summary>
    public virtual void Describe(GameModeState state) { }

    /// <returns>The side that has won, <c>ETeamNone</c> for a draw, or null while the battle goes on.</returns>
    public abstract ETeam? Tick(double seconds);

    protected void BroadcastScore() => room.BroadcastScore();

    /// <summary>Scores a point for the other side, even if the shooter's vehicle has been destroyed meanwhile.</summary>
    protected void ScoreKill(BattleVehicle vehicle)
    {
        if (vehicle.Owner.Team == ETeam.ETeamRed)
            Score.BlueTeamScore++;
        else
            Score.RedTeamScore++;
        BroadcastScore();
    }

    protected ETeam FindLeader() => Score.RedTeamScore > Score.BlueTeamScore ? ETeam.ETeamRed
        : Score.BlueTeamScore > Score.RedTeamScore ? ETeam.ETeamBlue
        : ETeam.ETeamNone;
}
