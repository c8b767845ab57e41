using Vantrel.Core.Buff;

namespace Vantrel.Core;

/// <summary>A gun that is loaded in a special pose. Angles in degrees.</summary>
[StoredName("Vantrel.Core.TankFireSpecificAngleReloadBuff")]
public sealed class TankFireSpecificAngleReloadBuff : AbstractTankFireBuffCaster
{
    /// <summary>Whether, and for how many seconds, the gun stays on the target before it moves to the loading pose.</summary>
    public bool hasDelay;
    public float delay;
    /// <summary>Whether the turret stands still while loading, at its current angle or at a fixed one.</summary>
    public bool isTraverseLocked;
    public bool hasSpecificTraverseAngle;
    public float specificTraverseAngle;
    /// <summary>Whether the gun loads at a fixed elevation. Otherwise it keeps its current one.</summary>
    public bool hasSpecificElevationAngle;
    public float specificElevationAngle;
    /// <summary>Whether turret and gun have other speeds while they hold the loading pose or move to it, and the changes as fractions.</summary>
    public bool isOverrideTraverseSpeed;
    public float overrideTraverseSpeedCoff;
    public bool isOverrideElevationSpeed;
    public float overrideElevationSpeedCoff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(nameof(TankFireSpecificAngleReloadBuff));

    protected override IBuffCaster CreateWorkingBuff(TankFire gun) => new TankFireSpecificAngleReloadWorkingBuff(gun, this);
}

public sealed class TankFireSpecificAngleReloadWorkingBuff(TankFire gun, TankFireSpecificAngleReloadBuff config) : StatusBuff
{
    private readonly TurretController? _turret = gun.GetTurretController();
    private readonly TurretSpecificAngleTargetProvider _pose = new(0, 0);
    private BuffContainer _buffs = null!;
    /// <summary>Time at which the gun will move to its loading pose; null if it is not about to.</summary>
    private float? _attachTime;
    /// <summary>
    /// Seconds that the gun took to reach its loading pose. It leaves
    /// the pose this long before it is loaded, to be on target in time.
    /// </summary>
    private float? _wayTime;
    private float _attachedAt;
    /// <summary>True from the move to the pose until the gun is back on its aim, since a shot would go in the wrong direction.</summary>
    private bool _holdsFire;
    private TankFireSpecificAngleReloadStatusBuff? _status;
    private OverrideTurretSpeedBuff? _traverseSpeed;
    private OverrideTurretSpeedBuff? _elevationSpeed;

    public override string GetBuffDisplayName() => config.GetBuffDisplayName();

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        _buffs = receiver.GetBuffContainer()!;
        gun.OnFired.AddListener(OnFired);
        gun.OnToggleBulletID.AddListener(OnShellChanged);
        TickManager.Instance.Tick.AddListener(OnTick);
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        Detach();
        AllowFire();
        gun.OnFired.RemoveListener(OnFired);
        gun.OnToggleBulletID.RemoveListener(OnShellChanged);
        TickManager.Instance.Tick.RemoveListener(OnTick);
    }

    private void OnFired(IBaseFireSystem weapon, long index) => BeginReload();

    private void OnShellChanged(TankFire weapon, int kind) => BeginReload();

    private void BeginReload()
    {
        if (_status is null && !gun.IsSpecificAngleReloaded())
            _attachTime ??= GameTime.Now + (config.hasDelay ? config.delay : 0);
    }

    private void OnTick()
    {
        if (_turret is null)
            return;

        if (_status is not null && _wayTime is null && _turret.IsLaid())
            _wayTime = GameTime.Now - _attachedAt;

        // Release a gun without shells from the loading pose as well, since it is not being loaded.
        if (gun.IsReloaded() || gun.IsBulletOut(gun.currentBulletId) || gun.ReloadPlugin!.GetReloadLeftTime() < _wayTime)
            Detach();
        else if (GameTime.Now >= _attachTime)
            Attach(_turret);

        if (_status is not null && !config.isTraverseLocked)
            _pose.FollowAim(_turret);
        if (_holdsFire && _status is null && _turret.IsLaid())
            AllowFire();
    }

    private void Attach(TurretController turret)
    {
        _attachTime = null;
        if (!_holdsFire)
            gun.AttachBuff(this);
        _holdsFire = true;
        (_attachedAt, _wayTime) = (GameTime.Now, null);
        _pose.traverseAngle = config is { isTraverseLocked: true, hasSpecificTraverseAngle: true } ? config.specificTraverseAngle : turret.turretTraverseAngle;
        _pose.elevationAngle = config.hasSpecificElevationAngle ? config.specificElevationAngle : turret.elevationAngle;
        turret.AddTargetProvider(_pose);

        _buffs.AddBuff(_status = new TankFireSpecificAngleReloadStatusBuff());
        if (config.isOverrideTraverseSpeed)
            _buffs.AddBuff(_traverseSpeed = new OverrideTurretSpeedBuff(turret, EOverrideTurretSpeedType.Traverse, config.overrideTraverseSpeedCoff));
        if (config.isOverrideElevationSpeed)
            _buffs.AddBuff(_elevationSpeed = new OverrideTurretSpeedBuff(turret, EOverrideTurretSpeedType.Elevation, config.overrideElevationSpeedCoff));
    }

    private void AllowFire()
    {
        gun.DeAttachBuff(this);
        _holdsFire = false;
    }

    private void Detach()
    {
        _attachTime = _wayTime = null;
        _turret?.RemoveTargetProvider(_pose);
        _buffs.Drop(ref _status, interrupted: true);
        _buffs.Drop(ref _traverseSpeed, interrupted: true);
        _buffs.Drop(ref _elevationSpeed, interrupted: true);
    }
}

/// <summary>Shows that the gun is in its loading pose, or on the way there.</summary>
public sealed class TankFireSpecificAngleReloadStatusBuff : StatusBuff, IBuffIcon
{
    public Texture? IconSprite => GameRoot.GlobalCoreConfig.builtInIconConfig.specificAngleReloadIcon;
    public Color IconColor => Color.White;
}
