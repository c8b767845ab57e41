namespace Vantrel.Core;

public struct TurretControllerConfig
{
    /// <summary>What goes up and down, what goes round, and what recoils.</summary>
    public Transform? gunTransform;
    public Transform? turretTransform;
    public Transform? dymTransform;
    public ITurretParamProvider? turretParamProvider;

    /// <summary>Those that ride on the turret.</summary>
    public InternalModule[]? modules;
    public BaseInitSystem? baseInitSystem;
}

/// <summary>A turret. It follows the point that the first of its target providers names, as fast and as far as it can.</summary>
public sealed partial class TurretController : GameComponent<TurretControllerConfig>, IVehicleTraversingModule, IVehicleElevatorModule
{
    public TurretParameter turretParams = new();

    /// <summary>The last target lies inside the arc that the turret can reach.</summary>
    public bool isTargetWithinRange = true;

    /// <summary>Limits of the gun where the turret stands now, and both present angles, in degrees.</summary>
    public float maxElevation;
    public float maxDepression;
    public float turretTraverseAngle;
    public float elevationAngle;

    /// <summary>It follows nobody.</summary>
    public bool isLocked;

    /// <summary>What the range setting adds to the elevation.</summary>
    public float fireAngle;

    /// <summary>Buffs do not count.</summary>
    public bool IsIgnoreBuffCoff;

    public BuffProperty TurretSpeedBuffedCoff { get; } = new();
    public BuffProperty GunSpeedBuffedCoff { get; } = new();
    public Transform? turretTransform => Config.turretTransform;
    public Transform? gunTransform => Config.gunTransform;
    public BaseInitSystem? baseInitSystem => Config.baseInitSystem;
}
