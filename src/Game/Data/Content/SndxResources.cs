namespace Vantrel.Core;

/// <summary>A set of sounds that belong together, such as those of a gun or an engine.</summary>
public abstract class AbstractSndxResource : ToolBarScriptableObject
{
    public abstract SoundEventRef[] GetEvents();

    /// <summary>Whether every sound of the set is in a sound bank.</summary>
    public bool IsAllEventReferenceValid() =>
        Array.TrueForAll(GetEvents(), static sound => sound.IsEmpty || SoundBankManager.Instance.TryGetSoundBankConfig(sound, out _));
}

/// <summary>Sounds of a gun's shots.</summary>
[StoredName("BulletSndxSound")]
public sealed class BulletSndxSound : AbstractSndxResource
{
    /// <summary>Duration of a shot's sound in seconds.</summary>
    public float shotDuration = 2;

    /// <summary>Whether every shot plays the sound anew, over that of earlier shots.</summary>
    public bool playFromStart = true;
    public SoundEventRef exteriorFireEvent;
    public SoundEventRef aiFireEvent;
    public SoundEventRef interiorFireEvent;

    public override SoundEventRef[] GetEvents() => [exteriorFireEvent, aiFireEvent, interiorFireEvent];
}

/// <summary>Sounds of an aircraft's engine.</summary>
[StoredName("FlightSndxSoundData")]
public sealed class FlightSndxSoundData : AbstractSndxResource
{
    public SoundEventRef runningEvent;
    public SoundEventRef runningInteriorEvent;
    public SoundEventRef runningAIEvent;

    public override SoundEventRef[] GetEvents() => [runningEvent, runningInteriorEvent, runningAIEvent];
}

public enum EEngineType { Ground = 0, Naval = 1 }

/// <summary>Sounds of the engine and running gear of a ground vehicle or ship.</summary>
[StoredName("VehicleEngineSndxSoundData")]
public sealed class VehicleEngineSndxSoundData : AbstractSndxResource
{
    public EEngineType engineType;

    /// <summary>Seconds from the start sound to the running one.</summary>
    public float engineRunDelay = 1;
    public SoundEventRef engineStartEvent;
    public SoundEventRef engineRunningEvent;
    public SoundEventRef engineRunningInteriorEvent;
    public SoundEventRef engineRunningAIEvent;
    public SoundEventRef surfaceEvent;
    public SoundEventRef trackEvent;
    public SoundEventRef trackAIEvent;

    public bool isGround => engineType == EEngineType.Ground;

    public override SoundEventRef[] GetEvents() =>
        [engineStartEvent, engineRunningEvent, engineRunningInteriorEvent, engineRunningAIEvent, surfaceEvent, trackEvent, trackAIEvent];
}

/// <summary>When a gun's reload sound starts, and which one it is.</summary>
public sealed class ReloadSndxSoundParameter
{
    /// <summary>How many seconds before the end of the reload the sound starts.</summary>
    public float advancePlayTime = 1;
    public ReloadSndxSoundData? soundData;
}

[StoredName("ReloadSndxSoundData")]
public sealed class ReloadSndxSoundData : ToolBarScriptableObject
{
    public SoundEventRef reloadEvent;
}

[StoredName("TurretSndxSoundData")]
public sealed class TurretSndxSoundData : ToolBarScriptableObject
{
    /// <summary>Whether a motor turns the turret. If false, it is turned with a hand crank.</summary>
    public bool isPowered;
    public float scaleRatio = 1;
    public SoundEventRef turretTurnEvent;
}
