namespace Vantrel.Core;

/// <summary>Sounds of hits, turrets and reloads.</summary>
public sealed class BuiltInSoundConfig : BaseBuiltInConfig
{
    public BeHitSoundConfig beHitSoundConfig = new();
    public TurretSndxSoundData? defaultTurretSndxSoundData;
    public ReloadSndxSoundParameter reloadSoundParam = new();
}

/// <summary>The sounds that a crew hears when its vehicle is hit.</summary>
public sealed class BeHitSoundConfig
{
    public SoundEventRef beHitEvent;
    public SoundEventRef beHitRicochetEvent;
    public SoundEventRef beHitNotPiercedEvent;
}

/// <summary>Default sounds for guns and vehicles.</summary>
public sealed class BuiltInSndxCompatibleConfig : BaseBuiltInConfig
{
    public CompatibleBulletSndxSound? compatibleBulletSndxSound;
    public CompatibleVehicleEngineSndxSound? compatibleVehicleEngineSndxSound;
    public FlightSndxSoundData? fighterSoundData;
    public FlightSndxSoundData? heliSoundData;
    public FlightSndxSoundData? heliRotorSoundData;
}
