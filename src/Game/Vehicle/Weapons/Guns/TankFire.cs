namespace Vantrel.Core;

/// <summary>Raised with the gun and the kind of shell that it takes from now on.</summary>
public sealed class ToggleBulletIDEvent : StableEvent<TankFire, int>;

/// <summary>A gun of a ground vehicle or ship.</summary>
public sealed partial class TankFire : ReloadableFireSystem<TankFireConfig>
{
    public TankFireParameter? tankFireParam;

    /// <summary>It may reload and fire.</summary>
    public bool canControl = true;
    public bool useGravity = true;

    /// <summary>The barrels; they fire in turn.</summary>
    public List<TankFireTransformInstance> fireTransforms = [];

    /// <summary>The turret that carries the gun.</summary>
    public TurretController? turretController;
    public int nextFireTransformIndex;

    public VehicleInitSystem? vehicleInitSystem => baseInitSystem as VehicleInitSystem;
    public bool isExtraTurret => Config.isExtraTurret;
}
