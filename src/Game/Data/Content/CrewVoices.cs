/*
 * Holds the sound events of a crew's voice, one reference for each battle situation. The base
 * class carries what identifies a voice: its display name, nation and guid. The sealed class adds
 * only the events, and neither class plays them.
 */
namespace Vantrel.Core;

/// <summary>The voices of a crew.</summary>
public abstract class BaseCrewVoiceData : ToolBarScriptableObject
{
    public LocalizedName voiceName = new();
    public NationType nationType;
    [Stored] private string _guid = "";

    /// <summary>
    /// Falls back to Name while _guid is empty, so renaming such a record also changes the
    /// identifier that callers get.
    /// </summary>
    public string GetGuid() => _guid.Length > 0 ? _guid : Name;
}

/// <summary>Crew voices with one sound for each situation.</summary>
[StoredName("CrewSndxVoiceData")]
public sealed class CrewSndxVoiceData : BaseCrewVoiceData
{
    /// <summary>
    /// SoundEventRef is a struct, so an event that nobody assigns has a null guid, not an empty
    /// one. Test IsEmpty, which covers both, before using any of these fields.
    /// </summary>
    public SoundEventRef StartBattleEvent;
    public SoundEventRef ArmorPiercedEvent;
    public SoundEventRef EnemyKilledEvent;
    public SoundEventRef ArmorNotPiercedEvent;
    public SoundEventRef ArmorRicochetEvent;
    public SoundEventRef VehicleDestroyedEvent;
    public SoundEventRef CrewKilledEvent;
    public SoundEventRef ModuleDamageEvent;
    public SoundEventRef TargetDistanceEvent;
    public SoundEventRef CrewTakenOverEvent;
    public SoundEventRef ModuleRepairEvent;
    public SoundEventRef TacticalCommandEvent;
    public SoundEventRef VehicleHitEvent;
    public SoundEventRef AmmoSelectEvent;
    public SoundEventRef HatchEvent;
    public SoundEventRef StabilizerEvent;
    public SoundEventRef VehicleFireEvent;
    public SoundEventRef RadarEvent;
    public SoundEventRef ApsEvent;
    public SoundEventRef TargetStateEvent;
    public SoundEventRef TurretStateEvent;
    public SoundEventRef ReadyRackStateEvent;
    public SoundEventRef BeamStateEvent;
    public SoundEventRef ThermalStateEvent;
    public SoundEventRef ViewStateEvent;
    public SoundEventRef SupplyAmmoEvent;
    public SoundEventRef RepairCompleteEvent;
    public SoundEventRef AmmoLoadedEvent;
    public SoundEventRef SmokeDeployedEvent;
    public SoundEventRef EnemyOnFireEvent;
    public SoundEventRef ShotFiredEvent;
}
