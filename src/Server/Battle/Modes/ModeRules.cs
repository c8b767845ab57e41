using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>What a battle is about: who fights whom, in what, and when it is won.</summary>
internal abstract class ModeRules(BattleRoom room)
{
    /// <summary>The room's vehicles, by what decides where and when they may enter: there may be thousands, but only a few kinds.</summary>
    private ILookup<(EVehicleType, ESpawnPointType), VehicleMiscInfo>? _kinds;

    protected BattleRoom Room => room;

    public GameModeScore Score { get; } = new();

    /// <summary>Otherwise shots and hits go nowhere.</summary>
    public virtual bool CanFire => true;

    public static ModeRules Create(BattleRoom room, BattleModeSetting setting) => setting.BattleMode switch
    {
        EBattleMode.EBattleModeTotalWar => new TotalWarRules(room, setting.OptTotalWarSetting!),
        EBattleMode.EBattleModeStandardWar => new StandardWarRules(room),
        EBattleMode.EBattleModeCaptureZone => new CaptureZoneRules(room, setting.OptCaptureZoneGameBattleSetting!),
        EBattleMode.EBattleModeParty => new PartyRules(room, setting.OptPartyGameBattleSetting!),
        _ => throw new BadDataException($"there is no battle mode {setting.BattleMode}")
    };

    /// <summary>What a game calls neither a ground vehicle nor an aircraft, soldiers for instance, can be driven by nobody here.</summary>
    public static bool CanFight(VehicleMiscInfo vehicle) => vehicle.VehicleType != EVehicleType.EVehicleTypeUnspecified;

    /// <summary>With a kind that games do not have, nobody could join.</summary>
    public static bool IsKnown(VehicleMiscInfo vehicle) => Enum.IsDefined(vehicle.VehicleType) && Enum.IsDefined(vehicle.PreferSpawnPointType);

    /// <summary>For somebody who joins: the side with fewer people.</summary>
    /// <param name="before">Where they were when they left.</param>
    public virtual ETeam TeamForPerson(ETeam? before) => (room.CountPeople(ETeam.ETeamRed) - room.CountPeople(ETeam.ETeamBlue)) switch
    {
        < 0 => ETeam.ETeamRed,
        > 0 => ETeam.ETeamBlue,
        _ => before ?? ETeam.ETeamRed
    };

    /// <summary>The side with fewer fighters. An odd bot stands against the first person.</summary>
    public virtual ETeam TeamForBot() => room.Combatants.Count(static combatant => combatant.Team == ETeam.ETeamRed) < room.Combatants.Count(static combatant => combatant.Team == ETeam.ETeamBlue)
        ? ETeam.ETeamRed
        : ETeam.ETeamBlue;

    /// <summary>Whether a player may take this vehicle now.</summary>
    public virtual ErrorCode CheckVehicle(HumanPlayer player, VehicleMiscInfo vehicle) => ErrorCode.ErrorCodeSuccess;

    public virtual SpawnPoint[] PlacesFor(Combatant combatant, VehicleMiscInfo vehicle) => room.Places.Of(combatant.Team);

    /// <summary>How somebody stands at a start.</summary>
    public virtual Transform PoseAt(SpawnPoint place, Combatant combatant) => place.Transform;

    /// <summary>The map has somewhere for it to start from, free or not.</summary>
    public bool HasPlace(Combatant combatant, VehicleMiscInfo vehicle) => Array.Exists(PlacesFor(combatant, vehicle), place => place.Suits(vehicle.PreferSpawnPointType));

    /// <summary>Null if the bot stays out for now.</summary>
    public virtual VehicleMiscInfo? PickForBot(Combatant bot, List<VehicleMiscInfo> vehicles, Random random)
    {
        _kinds ??= vehicles.Where(CanFight).ToLookup(static vehicle => (vehicle.VehicleType, vehicle.PreferSpawnPointType));
        VehicleMiscInfo[] fitting = [.. _kinds
            .Where(kind => room.CheckAviation(bot, kind.First()) == ErrorCode.ErrorCodeSuccess && HasPlace(bot, kind.First()))
            .SelectMany(static kind => kind)];
        return fitting.Length == 0 ? null : fitting[random.Next(fitting.Length)];
    }

    public virtual void OnEntered(Combatant combatant, BattleVehicle vehicle) { }

    /// <summary>An enemy has destroyed it.</summary>
    public virtual void OnKilled(BattleVehicle vehicle) { }

    /// <summary>For a snapshot.</summary>
    public virtual void Describe(GameModeState state) { }

    /// <returns>The side that has won, none for a draw, or null while the battle goes on.</returns>
    public abstract ETeam? Tick(double seconds);

    protected void BroadcastScore() => room.BroadcastScore();

    /// <summary>It brings a point, also after its shooter's own end.</summary>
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
