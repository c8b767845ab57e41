namespace Vantrel.Core;

/// <summary>A launcher with two poses: one for firing and one for loading. Angles in degrees.</summary>
[StoredName("Vantrel.Core.TankFireSpecificAngleFireBuff")]
public sealed class TankFireSpecificAngleFireBuff : AbstractTankFireBuffCaster
{
    public float fireElevationAngle;
    public float reloadElevationAngle;
    /// <summary>Whether the launcher also turns to a fixed side while it loads, and the angle. Despite the names, this is the traverse.</summary>
    public bool isSpecificReloadElevation;
    public float specificReloadElevation;

    protected override IBuffCaster CreateWorkingBuff(TankFire gun) => new TankFireSpecificAngleFireWorkingBuff(gun, this);
}

public sealed class TankFireSpecificAngleFireWorkingBuff(TankFire gun, TankFireSpecificAngleFireBuff config) : StatusBuff
{
    private readonly TurretController? _turret = gun.GetTurretController();
    private readonly TurretSpecificAngleTargetProvider _pose = new(0, 0);

    public override void ApplyBuff(IBuffReceiver receiver) => TickManager.Instance.Tick.AddListener(OnTick);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        TickManager.Instance.Tick.RemoveListener(OnTick);
        _turret?.RemoveTargetProvider(_pose);
    }

    private void OnTick()
    {
        if (_turret is null)
            return;

        bool isReady = gun.IsSpecificAngleReloaded();
        _pose.elevationAngle = isReady ? config.fireElevationAngle : config.reloadElevationAngle;
        if (isReady || !config.isSpecificReloadElevation)
            _pose.FollowAim(_turret);
        else
            _pose.traverseAngle = config.specificReloadElevation;
        // Add the pose again in every tick, since a turret drops its providers when its vehicle gets another controller.
        _turret.AddTargetProvider(_pose);
    }
}
