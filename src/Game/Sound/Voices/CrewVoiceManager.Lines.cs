/*
 * Maps each kind of crew line to the sound field of a voice pack, the sound parameter that picks
 * its variant, and whether it may wait in the queue. The numeric value of a CrewVoiceType is its
 * index into Lines, so row order and enum numbers must change together. Resolve checks that range
 * before it calls EventOf and ParameterOf, which index unchecked; PlayVoiceCore then reads
 * IsQueueable to decide between waiting and dropping.
 */
namespace Vantrel.Core;

// The table of all lines of a crew.
public sealed partial class CrewVoiceManager
{
    // Sound parameters that select the variant of a line.
    public const string PARAM_BATTLE_TYPE = "battle_type";
    /// <summary>
    /// The subtitles index Enum.GetNames, which sorts by value, so a number matches the action's
    /// own value only while those run from 0 without gaps.
    /// </summary>
    public const string PARAM_TACTICAL_COMMAND = "tactical_command";
    /// <summary>
    /// Takes an index, not metres: 0 is 25 m, 1 to 20 are steps of 50 m, so 16 means 800 m, and 21
    /// jumps to 1500 m.
    /// </summary>
    public const string PARAM_TARGET_DISTANCE = "target_distance";
    public const string PARAM_HIT_LOCATION = "hit_location";
    /// <summary>
    /// Shared by CrewKilled and CrewTakenOver, so both must number the roles alike, from 0 for the
    /// commander to 4 for the reloader.
    /// </summary>
    public const string PARAM_CREW_ROLE = "crew_role";
    public const string PARAM_MODULE_TYPE = "module_type";
    public const string PARAM_BULLET_TYPE = "bullet_type";
    public const string PARAM_HATCH_STATE = "hatch_state";
    /// <summary>
    /// By the subtitles 0 means on and 1 means off, the reverse of a bool converted to a number.
    /// </summary>
    public const string PARAM_STABILIZER_STATE = "stabilizer_state";
    public const string PARAM_VEHICLE_FIRE_STATE = "vehicle_fire_state";
    public const string PARAM_RADAR_STATE = "radar_state";
    /// <summary>
    /// Only 2 and 3 have subtitles, so a preview, which takes the first valid value, starts at 2.
    /// </summary>
    public const string PARAM_APS_STATE = "aps_state";
    public const string PARAM_TARGET_STATE = "target_state";
    public const string PARAM_TURRET_STATE = "turret_state";
    public const string PARAM_READY_RACK_STATE = "ready_rack_state";
    public const string PARAM_BEAM_STATE = "beam_state";
    public const string PARAM_THERMAL_STATE = "thermal_state";
    public const string PARAM_VIEW_STATE = "view_state";

    /// <summary>All lines, in the order of <see cref="CrewVoiceType"/>.</summary>
    private static readonly Line[] Lines =
    [
        new(static pack => ref pack.ArmorRicochetEvent, null, IsQueueable: true),
        new(static pack => ref pack.EnemyKilledEvent, null, IsQueueable: true),
        new(static pack => ref pack.StartBattleEvent, PARAM_BATTLE_TYPE, IsQueueable: false),
        new(static pack => ref pack.VehicleDestroyedEvent, null, IsQueueable: false),
        new(static pack => ref pack.ArmorPiercedEvent, null, IsQueueable: true),
        new(static pack => ref pack.ArmorNotPiercedEvent, null, IsQueueable: true),
        new(static pack => ref pack.SupplyAmmoEvent, null, IsQueueable: false),
        new(static pack => ref pack.RepairCompleteEvent, null, IsQueueable: false),
        new(static pack => ref pack.TacticalCommandEvent, PARAM_TACTICAL_COMMAND, IsQueueable: false),
        new(static pack => ref pack.TargetDistanceEvent, PARAM_TARGET_DISTANCE, IsQueueable: true),
        new(static pack => ref pack.VehicleHitEvent, PARAM_HIT_LOCATION, IsQueueable: false),
        new(static pack => ref pack.CrewKilledEvent, PARAM_CREW_ROLE, IsQueueable: true),
        new(static pack => ref pack.CrewTakenOverEvent, PARAM_CREW_ROLE, IsQueueable: true),
        new(static pack => ref pack.ModuleDamageEvent, PARAM_MODULE_TYPE, IsQueueable: true),
        new(static pack => ref pack.ModuleRepairEvent, PARAM_MODULE_TYPE, IsQueueable: false),
        new(static pack => ref pack.AmmoSelectEvent, PARAM_BULLET_TYPE, IsQueueable: true),
        new(static pack => ref pack.HatchEvent, PARAM_HATCH_STATE, IsQueueable: false),
        new(static pack => ref pack.StabilizerEvent, PARAM_STABILIZER_STATE, IsQueueable: false),
        new(static pack => ref pack.AmmoLoadedEvent, null, IsQueueable: false),
        new(static pack => ref pack.SmokeDeployedEvent, null, IsQueueable: false),
        new(static pack => ref pack.EnemyOnFireEvent, null, IsQueueable: true),
        new(static pack => ref pack.VehicleFireEvent, PARAM_VEHICLE_FIRE_STATE, IsQueueable: true),
        new(static pack => ref pack.RadarEvent, PARAM_RADAR_STATE, IsQueueable: false),
        new(static pack => ref pack.ApsEvent, PARAM_APS_STATE, IsQueueable: false),
        new(static pack => ref pack.TargetStateEvent, PARAM_TARGET_STATE, IsQueueable: false),
        new(static pack => ref pack.TurretStateEvent, PARAM_TURRET_STATE, IsQueueable: false),
        new(static pack => ref pack.ReadyRackStateEvent, PARAM_READY_RACK_STATE, IsQueueable: false),
        new(static pack => ref pack.BeamStateEvent, PARAM_BEAM_STATE, IsQueueable: false),
        new(static pack => ref pack.ThermalStateEvent, PARAM_THERMAL_STATE, IsQueueable: false),
        new(static pack => ref pack.ViewStateEvent, PARAM_VIEW_STATE, IsQueueable: false),
        new(static pack => ref pack.ShotFiredEvent, null, IsQueueable: true)
    ];

    /// <summary>
    /// Func cannot return by reference; this type lets EventOf hand out the pack's field itself, so
    /// that a caller can also assign it.
    /// </summary>
    private delegate ref SoundEventRef EventField(CrewSndxVoiceData pack);

    /// <summary>The lines that a crew can speak. Profiles store the numbers.</summary>
    public enum CrewVoiceType
    {
        /// <summary>
        /// The number is also passed to IsVoiceEnabled, so renumbering would switch the wrong lines
        /// on or off.
        /// </summary>
        ArmorRicochet = 0,
        EnemyKilled = 1,
        StartBattle = 2,
        /// <summary>
        /// Clears waiting and delayed lines, then plays as forced, without asking whether the
        /// player enabled it.
        /// </summary>
        VehicleDestroyed = 3,
        /// <summary>
        /// Numbers do not rank shot results: OutcomePriority puts this above ArmorNotPierced,
        /// though its number is lower.
        /// </summary>
        ArmorPierced = 4,
        ArmorNotPierced = 5,
        SupplyAmmo = 6,
        RepairComplete = 7,
        TacticalCommand = 8,
        /// <summary>
        /// Different distances can wait together, since the duplicate check compares the parameter
        /// value too.
        /// </summary>
        TargetDistance = 9,
        VehicleHit = 10,
        CrewKilled = 11,
        CrewTakenOver = 12,
        ModuleDamage = 13,
        ModuleRepair = 14,
        AmmoSelect = 15,
        Hatch = 16,
        Stabilizer = 17,
        AmmoLoaded = 18,
        SmokeDeployed = 19,
        /// <summary>
        /// Dropped by a kill like the shot results, but has no outcome priority, so it never
        /// replaces one.
        /// </summary>
        EnemyOnFire = 20,
        VehicleFire = 21,
        Radar = 22,
        Aps = 23,
        TargetState = 24,
        TurretState = 25,
        ReadyRackState = 26,
        BeamState = 27,
        ThermalState = 28,
        ViewState = 29,
        ShotFired = 30
    }

    /// <summary>The field of a voice pack that holds the sound of a line.</summary>
    public static ref SoundEventRef EventOf(CrewSndxVoiceData pack, CrewVoiceType type) => ref Lines[(int)type].Event(pack);

    /// <summary>The sound parameter that selects the variant of a line; null for a line without variants.</summary>
    public static string? ParameterOf(CrewVoiceType type) => Lines[(int)type].Parameter;

    /// <summary>A line that is neither queueable nor forced is dropped while another one is playing.</summary>
    private sealed record Line(EventField Event, string? Parameter, bool IsQueueable);
}
