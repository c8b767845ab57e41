using Vantrel.Core.Interface;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>Raised with the gun and the kind of shell that it takes from now on.</summary>
[LuaApi]
public sealed class ToggleBulletIDEvent : StableEvent<TankFire, int>;

/// <summary>Why a gun does not fire. The names are also the keys of the texts for the player.</summary>
public enum EFireBlockedType
{
    None = 0, FireStationaryBlocked = 1, NotInRangeBlocked = 2, WeaponDamagedBlocked = 3, NotControlledBlocked = 4, UnderSeaBlocked = 5
}

/// <summary>A gun of a ground vehicle or ship.</summary>
[LuaApi]
public sealed partial class TankFire : ReloadableFireSystem<TankFireConfig>, IPawnControlledComponent, IUpdatable, IQuarterTickable, IExteriorVisibilityConsumer
{
    /// <summary>Factor from the shell's recoil to the force on the vehicle.</summary>
    private const float Recoil = 50000;

    /// <summary>The same for an additional force on the moon, which acts at the muzzle.</summary>
    private const float MoonRecoil = 500000;

    /// <summary>Default maximum angle in degrees between gun and aim, for guns that fire only when they point at it.</summary>
    private const float DefaultRangeFireAngle = 5;

    /// <summary>Lower end of the random fraction of shells that a bot's gun starts with.</summary>
    private const float MinBotAmmoFraction = 0.6f;

    private readonly List<IBuffCaster> _attachedBuffs = [];
    private ToggleBulletIDEvent? _onToggleBulletID;

    /// <summary>Additional actions of this gun before and after a shot.</summary>
    private TankFireActionData? _action;
    private Transform? _betweenBarrels;
    private bool _isInitialized;

    public ToggleBulletIDEvent OnToggleBulletID => _onToggleBulletID ??= new ToggleBulletIDEvent();

    /// <summary>A copy of the gun's data.</summary>
    public TankFireParameter? tankFireParam { get; private set; }

    /// <summary>The trajectory of the chosen shell.</summary>
    public ProjectileManager projectile { get; private set; } = new();
    /// <summary>The beam or flame of an energy weapon.</summary>
    public EnergyFirePlugin? FirePlugin { get; private set; }
    /// <summary>Whether the gun may reload and fire.</summary>
    public bool canControl { get; set; } = true;
    public bool useGravity { get; set; } = true;

    /// <summary>Whether the vehicle's exterior is visible.</summary>
    public PropValue<bool> isVisible { get; } = new(true);

    /// <summary>The barrels; they fire in turn.</summary>
    public List<TankFireTransformInstance> fireTransforms { get; } = [];

    /// <summary>The turret that carries the gun.</summary>
    public TurretController? turretController { get; set; }

    /// <summary>From where the gunner looks; null for the vehicle's own sight position.</summary>
    public Func<Transform?>? gunnerTransformProvider { get; set; }

    /// <summary>The barrel that fires next.</summary>
    public int nextFireTransformIndex { get; private set; }

    public override int UpdateOrder => ComponentOrder.Logic;
    public VehicleInitSystem? vehicleInitSystem => baseInitSystem as VehicleInitSystem;
    public bool isExtraTurret => Config.isExtraTurret;
    public bool isAutoCalculateGravity => Config.isAutoCalculateGravity;
    private TankFireTransformInstance Barrel => fireTransforms[nextFireTransformIndex];
    private bool IsBotControl => baseInitSystem is not { } owner || !owner.IsLocalPlayer();

    /// <summary>Whether this gun has gunners' posts, and all of them are lost. A boat has others for its other guns.</summary>
    private bool HasLostGunners => baseInitSystem?.ModuleManager?.InternalModules.GetGunners() is { } gunners &&
        Array.FindAll(gunners, post => post.Component!.ControlledVehicleModule.Contains(this)) is { Length: > 0 } posts && Array.TrueForAll(posts, VehicleModuleGroup.IsLost);

    /// <summary>Whether the gun is at its loading angle, or on its way there or back.</summary>
    private bool IsAwayToLoad => _attachedBuffs.Exists(static buff => buff is TankFireSpecificAngleReloadWorkingBuff);

    /// <summary>Whether the gun has shells and is not blocked, though it may still be reloading.</summary>
    internal bool CanTakeTurn => !HasNothingToFire && GetFireBlockedType() == EFireBlockedType.None;

    public override Transform? GetFFPoint() => Barrel.ffPoint;
    public override Transform? GetFireEffectPoint() => Barrel.fireEffectPoint;

    /// <summary>
    /// The place of a sight at the muzzle. With several barrels it is between them, or some shells would pass far beside the
    /// crosshair.
    /// </summary>
    public Transform? GetSightPoint()
    {
        if (fireTransforms is not [{ ffPoint: { } first }, _, ..])
            return GetFFPoint();
        if (_betweenBarrels is not null)
            return _betweenBarrels;

        Vector3 middle = fireTransforms.Aggregate(Vector3.Zero, static (sum, barrel) => sum + barrel.ffPoint!.Position) / fireTransforms.Count;
        _betweenBarrels = Scene.Create("Sight", first.Parent).Transform;
        _betweenBarrels.SetPose(middle, first.Rotation);
        return _betweenBarrels;
    }

    /// <summary>The gun's own turret, or the main turret of the vehicle.</summary>
    public TurretController? GetTurretController() => turretController ?? vehicleInitSystem?.vehicleComponents.mainTurretController;

    /// <summary>In millimetres.</summary>
    public int GetCaliber() => currentBullet?.caliber ?? 0;

    /// <summary>Fires for the player, if the player can control the gun now.</summary>
    public void Fire()
    {
        if (vehicleInitSystem?.vehicleComponents.baseVehiclePawn is { } pawn && pawn.CanUserControlGun())
            FireActionToClient(createBullet: true);
    }

    /// <summary>Fires, if nothing prevents it.</summary>
    /// <param name="createBullet">False to show only the shot, if its projectile is created separately.</param>
    public void FireActionToClient(bool createBullet)
    {
        if (IsOwnerDestroyed || createBullet && IsAwayToLoad)
            return;

        EFireBlockedType blocked = createBullet ? GetFireBlockedType() : EFireBlockedType.None;
        if (blocked == EFireBlockedType.None)
            DispatchFire(createBullet);
        else if (!IsBotControl && vehicleInitSystem?.vehicleComponents.mainTankFire == this)
            Explain(blocked);
    }

    public EFireBlockedType GetFireBlockedType() =>
        _attachedBuffs.Exists(static buff => buff is TankFireStationaryBlockFireBuff) ? EFireBlockedType.FireStationaryBlocked :
        !IsInRangeFire() ? EFireBlockedType.NotInRangeBlocked :
        !IsAllowFireCheckUnderSea() ? EFireBlockedType.UnderSeaBlocked :
        IsWeaponDamaged ? EFireBlockedType.WeaponDamagedBlocked :
        !canControl ? EFireBlockedType.NotControlledBlocked :
        EFireBlockedType.None;

    /// <summary>Whether the gun's direction allows a shot. Bots check the direction themselves.</summary>
    internal bool IsInRangeFire()
    {
        if (IsAwayToLoad && !IsBotControl)
            return false;
        if (IsBotControl || tankFireParam is not { isInRangeFire: true } gun || GetFFPoint() is not { } muzzle || GetTurretController() is not { } turret)
            return true;
        return Turn.Between(turret.GetTargetPos() - muzzle.Position, muzzle.Forward) <= (gun.IsOverrideRangeFireAngle ? gun.rangeFireAngle : DefaultRangeFireAngle);
    }

    /// <summary>Adds a buff that can prevent this gun from firing.</summary>
    public void AttachBuff(IBuffCaster buff) => _attachedBuffs.Add(buff);

    public void DeAttachBuff(IBuffCaster buff) => _attachedBuffs.Remove(buff);

    /// <summary>
    /// Whether the gun is loaded. It also counts as loaded in the short pauses between the shots of a magazine, a drum or a charge.
    /// </summary>
    public bool IsSpecificAngleReloaded() => ReloadPlugin switch
    {
        MagazineReloadPlugin magazine => magazine.IsMegaFullReloaded,
        DrumReloadPlugin drum => drum.GetDrumActiveID() >= 0,
        EnergyReloadPlugin energy => !energy.IsEnergyEmpty(),
        _ => IsReloaded()
    };

    /// <summary>Plays the sound, flash and recoil of a shot. The next shot comes from the next barrel.</summary>
    public void PlayFirePresentation()
    {
        _shots?.Play();
        PlayEffects();
        nextFireTransformIndex = (nextFireTransformIndex + 1) % fireTransforms.Count;
    }

    /// <summary>Refills the shells, and removes the buffs of the gun's values.</summary>
    public void ResetAllStatus()
    {
        RestoreAmmunition();
        ResetBuffs();
    }

    /// <summary>Index of the kind of shell that follows the loaded one, among those that are left; null if there is no other.</summary>
    public int? FindNextBullet()
    {
        int[] order = preferredBulletOrder ?? [.. Enumerable.Range(0, bulletDataList.Count)];
        int index = Array.IndexOf(order, currentBulletId);
        for (int i = 1; i <= order.Length; i++)
        {
            int shell = order[(index + i) % order.Length];
            if (shell != currentBulletId && !IsBulletOut(shell))
                return shell;
        }

        return null;
    }

    public override void SelectBullet(int selectId)
    {
        int before = currentBulletId;
        base.SelectBullet(selectId);
        if (currentBulletId == before)
            return;

        projectile.Load(bulletDataList[currentBulletId]);
        OnToggleBulletID.Invoke(this, currentBulletId);
    }

    /// <summary>Sets the ammunition rack from which the gun is loaded. Some racks make it reload faster or more slowly.</summary>
    public void SetActiveAmmoModule(InternalModule? module)
    {
        if (baseInitSystem?.VehicleBuffContainer is not { } buffs)
            return;

        buffs.IterateBuffs<TankFireAmmoSupplyReloadBuff>(buff =>
        {
            if (buff.TankFire == this)
                buffs.RemoveBuff(buff, interrupted: true);
        });
        if (module is { isCustomAmmoRackInUseReloadTimeCoff: true })
            buffs.AddBuff(new TankFireAmmoSupplyReloadBuff(this, module.customAmmoRackInUseReloadTimeCoff));
    }

    public void Update(float dt)
    {
        if (!_isInitialized)
            return;

        UpdateReloadSystem();
        UpdateSounds();
        if (!IsBotControl)
            OnUpdateSpread(dt);
        foreach (TankFireTransformInstance barrel in fireTransforms)
            barrel.TickGunAnimation(dt);
    }

    public void QuarterTick(float interval)
    {
        if (_isInitialized && IsBotControl)
            OnUpdateSpread(interval);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        fireTransforms.Insert(0, new TankFireTransformInstance(Config.ffPoint, Config.fireEffectPoint, Config.gunDym));

        TankFireParameter gun = tankFireParam = Config.tankFireParamProvider!.GetTankFireParam();
        bulletDataList.AddRange(gun.bulletData);
        LoadShells(gun);
        baseReloadTime = gun.ReloadTime;
        baseDispersion = gun.dispersion;
        hasSlot = gun.hasSlot;
        slotCount = gun.slotCount;
        slotDuration = gun.slotDuration;
        if (GameDataManager.DispersionMode && !gun.fireSpread.IsConfigured())
        {
            gun.fireSpread = FireSpreadParameter.GetDefault(GetCaliber());
            gun.fireSpread.dispersion = UnsetSpread;
        }

        ReloadPlugin = gun.fireState switch
        {
            FireState.Simple => new SimpleReloadPlugin(this),
            FireState.Advance => new MagazineReloadPlugin(this, gun.advanceFireClass),
            FireState.Drum => new DrumReloadPlugin(this, gun.drumFire),
            FireState.Energy => new EnergyReloadPlugin(this, gun.energyFire),
            _ => null
        };
        CheckBulletCount();
        if (GetBulletAtIndex(currentBulletId) is { } shell)
            projectile.Load(shell);
        AddSounds(gun);
        AddBeam(gun);
        _isInitialized = true;
        _action = gun.fireActionData?.Copy();
        _action?.OnIntialized(this);
    }

    public override void AddListeners()
    {
        Listen(baseInitSystem!.OnVehicleDestroyed, StopSounds);
        base.AddListeners();
    }

    public override void OnDeactivate()
    {
        StopSounds();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _onToggleBulletID = null;
        _action = null;
        _betweenBarrels = null;
        _attachedBuffs.Clear();
        FirePlugin = null;
        tankFireParam = null;
        projectile = new ProjectileManager();
        canControl = useGravity = true;
        isVisible.Reset();
        fireTransforms.Clear();
        turretController = null;
        gunnerTransformProvider = null;
        nextFireTransformIndex = 0;
        _isInitialized = false;
        ResetSpread();
    }

    protected override void OnInit()
    {
        base.OnInit();
        SetInitSystem(Config.initSystem);
        SetIndex(Config.fireIndex);
    }

    protected override bool UseGravityForBullet => useGravity;
    protected override bool CanReload() => canControl && BarrelDamagedBuffedCoff.GetBuffValue(1) > 0;
    protected override bool OnTryFire() => vehicleInitSystem?.vehicleComponents.tankFireFireGroupManager.TryFire(this) ?? true;
    protected override void OnBeforeFired() => _action?.OnBeforeFired();

    /// <summary>A burst widens the dispersion only when it is over.</summary>
    protected override void OnAfterFired()
    {
        _isSpreadFired = true;
        _action?.OnAfterFired();
    }

    /// <summary>Applies the recoil, plays the effects, and passes on to the next barrel.</summary>
    protected override void OnPostBulletCreated(long bulletUid, BulletData bulletData)
    {
        // The shot's number decides which barrel is next: so a client that has missed a remote shot shows the right barrel again at the next one.
        BulletUIDUtil.DecodeUID(bulletUid, out _, out _, out long shot, out _);
        nextFireTransformIndex = (int)(shot % fireTransforms.Count);

        if (Config.fireRecoilPoint is { } point && (Config.attachedRigidbody ?? vehicleInitSystem?.vehicleComponents.rigidbody) is { } body)
        {
            body.AddForceAtPosition(-point.Forward * (Recoil * bulletData.fireRecoil * Physics.FixedStep), point.Position);
            if (GameDataManager.IsMoonGravity && GetFFPoint() is { } muzzle)
                body.AddForceAtPosition(-point.Forward * (MoonRecoil * bulletData.fireRecoil * Physics.FixedStep), muzzle.Position);
        }

        PlayFirePresentation();
    }

    private void Explain(EFireBlockedType blocked)
    {
        // Without a gunner, name the key for replacing him, unless the crew replaces him by itself.
        bool isAutomatic = vehicleInitSystem!.vehicleComponents.battleVehiclePawn?.IsAutoSubstituteCrew() == true;
        if (blocked == EFireBlockedType.WeaponDamagedBlocked && HasLostGunners)
            InformationUtil.SendNote(LocalizationManager.Get("MedKit"), isAutomatic ? null : InputActionManager.Instance.gameControl.Ground.MedKit);
        else
            InformationUtil.SendCenterInformation($"{LocalizationManager.Get("GunInfo")} {LocalizationManager.Get(blocked.ToString())}");
    }

    /// <summary>
    /// The player's gun gets the chosen shells. Offline, a bot's may get fewer
    /// than it could hold, and no smoke, which would only hide its enemies.
    /// </summary>
    private void LoadShells(TankFireParameter gun)
    {
        // A vehicle that is being assembled has no controller yet, so only its role tells whether it is the local player's.
        if (baseInitSystem?.InstanceNetType != InstanceNetType.LocalPlayer)
        {
            int each = IntMath.Round((float)gun.AmmoCount / Math.Max(gun.bulletData.Count, 1));
            SetBulletCounts([.. gun.bulletData.Select(shell => shell.GetMaxCapability(
                !GameDataManager.OfflineMode.Get() ? each : shell is SmokeBullet ? 0 : Math.Max(IntMath.Round(each * Rand.Game.Range(MinBotAmmoFraction, 1)), 1)))]);
            return;
        }

        CommonData.AmmunitionConfigure.AmmunitionSlotInfo choice = AmmunitionUtil.ResolveSlotInfo(gun, AmmunitionUtil.FindConfig(baseInitSystem.ChoiceKey));
        SetBulletCounts([.. gun.bulletData.Select((shell, i) => shell.GetMaxCapability(choice.bulletArray[i]))]);
        preferredBulletOrder = AmmunitionUtil.ResolveDisplayOrder(gun, choice);
        currentBulletId = Array.Find(preferredBulletOrder, kind => !IsBulletOut(kind));
    }

    private bool IsAllowFireCheckUnderSea() => tankFireParam is { canFireUnderWater: true } || !OceanManager.Instance.IsOceanEnabled ||
        !IsUnderSea(GetFireEffectPoint()) && !IsUnderSea(GetFFPoint());

    private static bool IsUnderSea(Transform? point) => point is not null && OceanManager.Instance.IsUnderSea(point.Position);
}
