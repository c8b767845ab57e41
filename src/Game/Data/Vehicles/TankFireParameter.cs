namespace Vantrel.Core;

/// <summary>How a gun reloads: shot by shot, or from a magazine, a drum or an energy store.</summary>
public enum FireState { Simple = 0, Advance = 1, Drum = 2, Energy = 3 }

public enum ECrosshairPreferType { Default = 0, Circle = 1, Triangle = 2, Cross = 3 }

public enum EWaveInteractType { Auto = 0, None = 1, Small = 2, Middle = 3, Large = 4, Custom = 5 }

public enum ESeparateFireType { Default = 0, Rocket = 1, Bomb = 2, Smoke = 3 }

public enum ESeparateFireShortKeyType { None = 0, F4 = 1, F5 = 2, F6 = 3, F7 = 4, F8 = 5, F9 = 6 }

public enum EReloadStatePreferType { Default = 0, ForceHidden = 1 }

/// <summary>Everything about a gun: its shells, reload, accuracy, flash and sound.</summary>
[LuaApi]
public sealed class TankFireParameter
{
    public ECrosshairPreferType crosshairPreferType;
    public FireState fireState;

    /// <summary>Reload time in seconds. Magazines and drums have their own.</summary>
    public float ReloadTime;
    public bool isEnableSimpleReloadSound;
    public ReloadSndxSoundParameter? overrideSimpleReloadSound;

    /// <summary>How many shells the vehicle can carry for this gun.</summary>
    public int AmmoCount;

    /// <summary>Whether each shot is a burst of several shells.</summary>
    public bool hasSlot;

    /// <summary>Number of shells in a burst.</summary>
    public float slotCount;

    /// <summary>Duration of a burst, in seconds.</summary>
    public float slotDuration;
    public bool canFireUnderWater;
    public AdvanceFireClass advanceFireClass = new();
    public DrumFire drumFire = new();
    public TankFireEnergyVFX? energyVFX;
    public EnergyFire energyFire = new();
    public float dispersion;

    /// <summary>How much movement and firing increase the dispersion. If this is empty, the calibre decides.</summary>
    public FireSpreadParameter fireSpread;
    public BulletSndxSound? sndxBulletSound;
    public List<BulletData> bulletData = [];
    public MuzzleFire muzzleFire;

    /// <summary>Names of pooled effects.</summary>
    public string[] overrideMuzzleFires = [];
    public EWaveInteractType waveInteractType;
    public WaveInteractParameter customWaveInteract;

    /// <summary>Scale of the barrel's recoil.</summary>
    public float fireDymScale;

    /// <summary>Duration of the recoil, in seconds.</summary>
    public float fireCycleTime;
    public bool isFireDymIfExtraTurret;
    public bool disableGunAnimation;

    /// <summary>Whether a player can fire the gun only if it points nearly at the turret's target.</summary>
    public bool isInRangeFire;
    public bool IsOverrideRangeFireAngle;
    public float rangeFireAngle;
    public bool isEnableFireGroup;
    public TankFireFireGroupParameter fireGroupParm = new();
    public bool canBrakeSubFireLoop;
    public bool canFireIfMainClick;
    public bool canFireIfSubClick;
    public bool isEnableSeparateFireButton;
    public ESeparateFireType separateFireType;
    public ESeparateFireShortKeyType separateFireShortKeyType;
    public ZoomProfileData? zoomProfileData;
    public TankFireActionData? fireActionData;
    public UserSightData? customSightData;
    public EReloadStatePreferType reloadStatePreferType;
    public InstanceLuaBehaviorConfig[] vehicleLuaBehaviors = [];
    public AbstractTankFireBuffCasterSafeRef[] buffRefs = [];
    public AbstractTankFireBuffCaster[] buffs = [];

    public bool isSimpleFireState => fireState == FireState.Simple;
    public bool isAdvanceFireState => fireState == FireState.Advance;
    public bool isDrumFireState => fireState == FireState.Drum;
    public bool isEnergyFireState => fireState == FireState.Energy;
    public bool isCustomWaveInteract => waveInteractType == EWaveInteractType.Custom;

    /// <summary>Seconds between two shots, if it fires as fast as it can.</summary>
    public float ShortestPause => fireState switch
    {
        // Usually the time between two shells of a magazine. Changing the magazine can be quicker; if it holds a single shell, every shot
        // needs a change.
        FireState.Advance => MathF.Min(advanceFireClass.SmallReloadTime, advanceFireClass.LargeReloadTime),
        FireState.Drum => drumFire.fireDuration,
        FireState.Energy => energyFire.perShotInterval,
        _ => hasSlot ? slotDuration / MathF.Max(slotCount, 1) : ReloadTime
    };

    /// <summary>Makes a copy, which shares shells, sounds and effects with the original.</summary>
    public TankFireParameter Clone()
    {
        var copy = (TankFireParameter)MemberwiseClone();
        copy.advanceFireClass = advanceFireClass.Clone();
        copy.drumFire = drumFire.Clone();
        copy.energyFire = energyFire.Clone();
        copy.fireGroupParm = fireGroupParm.Clone();
        copy.bulletData = [.. bulletData];
        return copy;
    }

    /// <summary>Damage per minute with each shell, in whole points. 0 for energy weapons.</summary>
    public float[] GetDpm() => [.. bulletData.Select(bullet => MathF.Round(bullet.damage * GetShotsPerMinute()))];

    private float GetShotsPerMinute() => fireState switch
    {
        FireState.Drum => ShotsPerMinute(drumFire.reloadTime.Count, drumFire.reloadTime.Sum() + drumFire.fireDuration * drumFire.reloadTime.Count),
        FireState.Advance => ShotsPerMinute(advanceFireClass.MaxSmallAmmo, advanceFireClass.LargeReloadTime + advanceFireClass.SmallReloadTime * advanceFireClass.MaxSmallAmmo),
        FireState.Simple when hasSlot => ShotsPerMinute(slotCount + 1, slotCount * slotDuration + ReloadTime),
        FireState.Simple => ShotsPerMinute(1, ReloadTime),
        _ => 0
    };

    private static float ShotsPerMinute(float shots, float seconds) => seconds > 0 ? shots * 60 / seconds : 0;

    public enum MuzzleFire { MuzzleFire_Small = 0, MuzzleFire_Middle = 1, MuzzleFire_Large = 2, Muzzle_Smoke = 3, Custom = 4, None = 5 }

    /// <summary>Reload parameters of a magazine.</summary>
    public sealed class AdvanceFireClass
    {
        /// <summary>Seconds between two shots.</summary>
        public float SmallReloadTime;

        /// <summary>Seconds for the whole magazine.</summary>
        public float LargeReloadTime;
        public int MaxSmallAmmo;
        public bool disableMegaIcon;
        public bool isEnableSmallReloadSound;
        public ReloadSndxSoundParameter? overrideSmallReloadSound;
        public bool isEnableLargeReloadSound;
        public ReloadSndxSoundParameter? overrideLargeReloadSound;

        public AdvanceFireClass Clone() => (AdvanceFireClass)MemberwiseClone();
    }

    /// <summary>Reload parameters of a drum, which is filled shell by shell.</summary>
    public sealed class DrumFire
    {
        /// <summary>Seconds between two shots.</summary>
        public float fireDuration;

        /// <summary>Seconds for each shell.</summary>
        public List<float> reloadTime = [];
        public bool isEnableDrumReloadSound;
        public ReloadSndxSoundParameter? overrideDrumReloadSound;
        public bool disableMegaIcon;

        public DrumFire Clone()
        {
            var copy = (DrumFire)MemberwiseClone();
            copy.reloadTime = [.. reloadTime];
            return copy;
        }
    }

    /// <summary>Parameters of a gun with an energy store.</summary>
    public sealed class EnergyFire
    {
        public float perShotEnergy;
        public float totalEnergy;
        public float perShotInterval;

        /// <summary>Seconds for which the weapon's effect continues after each shot.</summary>
        public float vfxDuration;
        public bool isEnableEnergyReloadSound;
        public ReloadSndxSoundParameter? overrideEnergyReloadSound;

        public EnergyFire Clone() => (EnergyFire)MemberwiseClone();
    }
}
