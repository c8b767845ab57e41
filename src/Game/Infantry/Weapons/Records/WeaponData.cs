namespace Vantrel.Core.FPS;

/// <summary>All that a soldier needs to carry and fire one kind of weapon. It has a bundle of its own.</summary>
[StoredName("WeaponData")]
public sealed class WeaponData : RecordAsset
{
    public string prettyInternalWeaponName = "";

    /// <summary>GUID of the weapon. The profile stores the player's own grips under it.</summary>
    public string itemGUID = "";

    /// <summary>The model, with the points that <see cref="tpSlotConfig"/> names. It shoots along Z.</summary>
    public SceneObject? tpsWeaponPrefab;
    public AssetProp weaponInfoProp = new();
    public WeaponMainPropertyData mainPropertyData = new();
    public ArmyAnimationOverrideClips? tpAnimOverrideClips;

    /// <summary>The grip: how the weapon lies in the hands, as the difference from <see cref="ArmyWeaponSlotConfig.BaseConfig"/>.</summary>
    public ArmyWeaponSlotConfig tpSlotConfig = new();
    public FPWeaponCrosshairData? fpCrossHairData;
    public FPWeaponRecoilData? fpRecoilData;
    public FPWeaponMiscData? fpMiscData;

    public static string GetExtension() => "clientweapondata";

    /// <summary>Whether the weapon has all that a shot needs.</summary>
    public bool IsUsable() =>
        mainPropertyData is { bulletData: not null, clipMaxBulletCount: > 0 } && fpMiscData is not null && tpsWeaponPrefab?.Transform.Find(tpSlotConfig.muzzleFlashPath) is not null;
}

/// <summary>The numbers of a weapon. Durations are in seconds.</summary>
[StoredName("WeaponMainPropertyData")]
public sealed class WeaponMainPropertyData : ToolBarScriptableObject
{
    /// <summary>Interval between two shots.</summary>
    public float coolDown = 0.1f;
    public int clipMaxBulletCount = 30;
    public BulletData? bulletData;
    public float reloadTime = 1;

    /// <summary>Whether reloading an empty weapon differs, and takes <see cref="emptyReloadTime"/>.</summary>
    public bool hasEmptyReload;
    public float emptyReloadTime = 1;

    /// <summary>Whether the soldier can go on aiming during a reload.</summary>
    public bool hasReloadAim;

    /// <summary>Weight of the left hand's grip over a reload.</summary>
    public AnimationCurve? reloadLeftHandIKCurve = new(new CurveKey(0, 1, 0, -8), new CurveKey(0.45f, 0), new CurveKey(0.65f, 0), new CurveKey(1, 1, 8, 0));

    /// <summary>Fractions of a reload between which the magazine is in the left hand.</summary>
    public float magazineDetachTime = 0.15f;
    public float magazineAttachTime = 0.85f;

    /// <summary>Spread in degrees to each side, over the fraction of a magazine that was fired without a pause.</summary>
    public AnimationCurve SpreadOverTime = AnimationCurve.Ease(0, 0.8f, 1, 1);
    public float AimSpreadFactor = 0.8f;
    public float CrouchSpreadFactor = 0.95f;

    /// <summary>Affects only the crosshair, not the shots.</summary>
    public float IdleSpreadFactor = 1;
    public float WalkSpreadFactor = 0.95f;
    public float RunSpreadFactor = 0.95f;
    public float JumpSpreadFactor = 1.5f;

    // Stored in files, but without effect: the spread follows the values above.
    public float baseSpread = 1;
    public float maxSpread = 5;
    public float spreadPerShot = 0.5f;
    public float spreadRecoveryRate = 3;
    public float aimSpreadMultiplier = 0.3f;
    public float moveSpreadMultiplier = 1.5f;
    public float crouchSpreadMultiplier = 0.8f;

    public float aimInDuration = 0.2f;
    public float aimOutDuration = 0.15f;

    /// <summary>Stored in files, but unused: the field of view is the same for all weapons.</summary>
    public float aimFOVMultiplier = 0.75f;
}

/// <summary>Sounds and effects of a weapon.</summary>
[StoredName("FPWeaponMiscData")]
public sealed class FPWeaponMiscData : ToolBarScriptableObject
{
    /// <summary>Sound of a reload. It moves with the weapon, and stops with the reload.</summary>
    public SoundEventRef ReloadSoundEvent;
    public SoundEventRef EmptyReloadSoundEvent;
    public SoundEventRef ReloadStartEvent;
    public SoundEventRef ReloadEndEvent;
    public SoundEventRef FireEvent;

    /// <summary>The sound of a shot, for all listeners.</summary>
    public SoundEventRef FireP3Event;
    public List<DelayedCameraForce> ReloadLoopCamForces = [];
    public List<DelayedCameraForce> ReloadStartCamForces = [];
    public List<DelayedCameraForce> ReloadEndCamForces = [];
    public List<DelayedCameraForce> EmptyReloadLoopCamForces = [];

    /// <summary>Played after each shot, as when a bolt is worked.</summary>
    public List<DelayedCameraForce> HandlingCamForces = [];
    public VFXValuePop MuzzleFlashVFX = new();

    /// <summary>Offset of the flash from the muzzle, in the muzzle's axes.</summary>
    public Vector3 MuzzleFlashOffset;
}
