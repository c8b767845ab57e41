namespace Vantrel.Core.FPS;

public struct ArmyWeaponConfig
{
    public BaseInitSystem initSystem;

    /// <summary>The weapon's slot.</summary>
    public long fireIndex;
    public WeaponData weaponData;

    /// <summary>The weapon's model, which is already in the soldier's hand.</summary>
    public SceneObject weaponModel;

    /// <summary>The soldier's animator. His clips also move the weapon.</summary>
    public Animator weaponAnimator;
    public ArmyPlayerData playerData;
}

/// <summary>Result of a soldier's shot at a unit of any kind. A kill has a damage of 1.</summary>
/// <param name="battleArmyPawn">The victim of a kill, if it was a soldier; otherwise null.</param>
public readonly record struct WeaponDamageCallBackInfo(BattleArmyPawn? battleArmyPawn, WeaponDamageCallBackInfo.DamageType damageType, float damage)
{
    public enum DamageType { Hit = 0, Kill = 1 }
}

/// <summary>
/// A weapon in a soldier's hands. Its bullets fly and hit like any gun's; when it fires and reloads is decided by its
/// <see cref="WeaponFSM"/>. The number of magazines is unlimited.
/// </summary>
public sealed partial class ArmyWeapon : ReloadableFireSystem<ArmyWeaponConfig>, IUpdatable
{
    private (Transform? Parent, Vector3 Position, Quaternion Rotation) _magazineHome;
    private Transform? _magazineHolder;
    private bool _magazineDetached;

    /// <summary>Raised for each hit that does damage, and for each kill.</summary>
    public event Action<WeaponDamageCallBackInfo>? OnDamagedArmy;
    public event Action<SpringForce>? OnCameraForce;

    /// <summary>Raised with the recoil of a shot, and a factor on it.</summary>
    public event Action<RecoilForce, float>? OnRecoilImpulse;

    /// <summary>The weapon shoots at the centre of this camera's picture; without one, in the direction of the barrel.</summary>
    public Camera? playerCamera { get; set; }

    /// <summary>The grip, with the player's changes.</summary>
    public ArmyWeaponSlotConfig? slotConfig { get; set; }

    /// <summary>Shots since the last pause.</summary>
    public int ContinuouslyUsedTimes { get; private set; }
    public PropValue<int> curBulletCount { get; } = new();
    public PropValue<bool> isAim { get; } = new();
    public WeaponAimComponent? AimComponent { get; private set; }
    public WeaponFSM? fsm { get; private set; }

    /// <summary>The muzzle.</summary>
    public Transform? ffPoint { get; private set; }
    public Transform? fireEffectPoint { get; private set; }
    public Transform? magazineTransform { get; private set; }

    public WeaponData weaponData => Config.weaponData;
    public SceneObject weaponModel => Config.weaponModel;
    public Animator weaponAnimator => Config.weaponAnimator;
    public ArmyPlayerData Player => Config.playerData;
    public ArmyInitSystem? armyInitSystem => baseInitSystem as ArmyInitSystem;
    public bool isReloading => fsm?.CurrentMainState == EWeaponState.Reload;

    /// <summary>Weight of the left hand's grip, from 0 to 1.</summary>
    public float ReloadLeftHandIKWeight => isReloading ? Numbers.reloadLeftHandIKCurve?.Evaluate(fsm!.ReloadNormalizedTime) ?? 0 : 1;

    private WeaponMainPropertyData Numbers => weaponData.mainPropertyData;

    public static Transform? FindByPath(Transform root, string path) => path.Length == 0 ? null : root.Find(path);

    protected override void OnInit()
    {
        base.OnInit();
        SetInitSystem(Config.initSystem);
        SetIndex(Config.fireIndex);
        DebugName = weaponData.prettyInternalWeaponName;
        (baseReloadTime, baseDispersion) = (Numbers.reloadTime, Numbers.baseSpread);
        bulletDataList.Add(Numbers.bulletData!);
        SetBulletCounts([Numbers.clipMaxBulletCount]);
        curBulletCount.Set(Numbers.clipMaxBulletCount);
    }

    /// <summary>Finds the grip and the weapon's points.</summary>
    public void ApplySlotTransforms()
    {
        slotConfig = ArmyWeaponSlotConfig.Resolve(weaponData.tpSlotConfig);
        if (ArmyWeaponSlotOverrideManager.TryGet(weaponData.itemGUID, armyInitSystem?.soliderInfo?.vrmCharacterGuid ?? "", out ArmyWeaponSlotSnapshot own))
            own.ApplyTo(slotConfig);

        AttachMagazine();
        ffPoint = FindByPath(weaponModel.Transform, slotConfig.muzzleFlashPath);
        fireEffectPoint = FindByPath(weaponModel.Transform, slotConfig.fireEffectPath) ?? ffPoint;
        magazineTransform = FindByPath(weaponModel.Transform, slotConfig.magazinePath);
        if (magazineTransform is { } magazine)
            _magazineHome = (magazine.Parent, magazine.LocalPosition, magazine.LocalRotation);
    }

    /// <summary>Creates the aiming component and the state machine.</summary>
    public void PostInit()
    {
        AimComponent = AddChild<WeaponAimComponent, WeaponAimConfig>(
            new() { weapon = this, aimInDuration = Numbers.aimInDuration, aimOutDuration = Numbers.aimOutDuration });
        AimComponent.DebugName = $"{DebugName} Aim";
        fsm = new WeaponFSM(this);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        ReloadPlugin = new FPSReloadPlugin(this);
    }

    public void Update(float dt) => AimComponent?.OnUpdate(dt);

    /// <summary>Updates the state machine. Called only for the weapon in hand.</summary>
    public void UpdateFSM(float dt) => fsm?.Update(dt);

    /// <summary>Called when the weapon is drawn.</summary>
    public void OnUseWeapon() => fsm?.SwitchWeapon();

    /// <summary>Must be called in every frame while the trigger is held.</summary>
    public void Fire(bool isIn) => fsm?.RequestTrigger(isIn && Player.CanControl ? EWeaponTrigger.FireIn : EWeaponTrigger.FireOut);

    public void Aim(bool isIn) => fsm?.RequestTrigger(isIn ? EWeaponTrigger.AimIn : EWeaponTrigger.AimOut);

    public void ForceReload() => fsm?.RequestTrigger(EWeaponTrigger.ReloadIn);

    public bool IsEmpty() => IsBulletOut(0);
    public int GetClipCurBulletCount() => bulletCountList[0];
    public int GetClipMaxBulletCount() => Numbers.clipMaxBulletCount;
    public bool HasEmptyReload() => Numbers.hasEmptyReload;
    public float GetReloadClipTime(bool isEmpty) => isEmpty && HasEmptyReload() ? Numbers.emptyReloadTime : Numbers.reloadTime;

    public void ModifyBulletCount(int by) => ResetBulletCount(GetClipCurBulletCount() + by);

    public void ResetBulletCount(int count) => curBulletCount.Set(bulletCountList[0] = count);

    public void SupplyAmmunition()
    {
        RestoreAmmunition();
        curBulletCount.Set(GetClipCurBulletCount());
    }

    public void SetMagazineHolder(Transform? leftHandBone) => _magazineHolder = leftHandBone;

    public void DetachMagazine()
    {
        if (_magazineDetached || magazineTransform is null || _magazineHolder is null)
            return;

        _magazineDetached = true;
        magazineTransform.SetParent(_magazineHolder);
    }

    public void AttachMagazine()
    {
        if (!_magazineDetached)
            return;

        _magazineDetached = false;
        magazineTransform!.SetParent(_magazineHome.Parent);
        magazineTransform.SetLocalPose(_magazineHome.Position, _magazineHome.Rotation);
    }

    public void PlayCameraForce(SpringForce force) => OnCameraForce?.Invoke(force);

    public override Transform? GetFFPoint() => ffPoint;

    public override Transform? GetFireEffectPoint() => fireEffectPoint;

    public override void AddDamage(int damage, string hitVehicle, Vector3 hitPos)
    {
        // A bullet may pass through a vehicle without damage.
        if (damage <= 0)
            return;

        base.AddDamage(damage, hitVehicle, hitPos);
        OnDamagedArmy?.Invoke(new WeaponDamageCallBackInfo(null, WeaponDamageCallBackInfo.DamageType.Hit, damage));
    }

    public override void DestroyVehicle(BaseInitSystem vehicle)
    {
        base.DestroyVehicle(vehicle);
        OnDamagedArmy?.Invoke(new WeaponDamageCallBackInfo(vehicle.basePawn as BattleArmyPawn, WeaponDamageCallBackInfo.DamageType.Kill, 1));
    }

    public override void OnDeactivate()
    {
        // Ends the sound of a reload, and takes the magazine out of the hand of a pooled model.
        if (armyInitSystem?.character is { IsLeaving: false })
            fsm?.PutAway();
        else
            fsm?.StopSounds();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (OnDamagedArmy, OnCameraForce, OnRecoilImpulse) = (null, null, null);
        (playerCamera, slotConfig, AimComponent, fsm) = (null, null, null, null);
        ffPoint = fireEffectPoint = magazineTransform = _magazineHolder = null;
        (_magazineHome, _magazineDetached) = (default, false);
        (ContinuouslyUsedTimes, _lastFireTime, lastHitscanDirection) = (0, double.NegativeInfinity, Vector3.Zero);
        curBulletCount.Reset();
        isAim.Reset();
    }
}
