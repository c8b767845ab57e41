namespace Vantrel.Core;

/// <summary>Whether a drone hovers at its starting point or follows a path.</summary>
public enum EWeaponSupportMoveType { Stationary = 0, FollowSpine = 1 }

/// <summary>References the parts of a drone's model by their function.</summary>
public sealed class WeaponSupportMonoComponent : SceneComponent
{
    /// <summary>The part that flies.</summary>
    public SceneObject? visualModel;
    /// <summary>The body that takes the recoil of the drone's guns.</summary>
    public RigidBody? rigidBody;

    public EWeaponSupportMoveType moveType;
    /// <summary>Path of the flight, relative to the starting point.</summary>
    public SplinePath followSpline = new();
    /// <summary>Speed factor over the fraction of the path that was flown.</summary>
    public AnimationCurve followSplineVelocityCurve = new(new CurveKey(0, 0, 1, 1));
    public float followSplineVelocity = 50;

    public SimpleVehicleFireSystemParameter[] fireSystemParameters = [];
    /// <summary>Sight position for the drone's guns.</summary>
    public Transform? customZoomPoint;
    /// <summary>Additional barrels.</summary>
    public TankFireTransform[] tankFireTransforms = [];
    public VehicleModuleGuid[] simpleFireGunGuids = [];
    public VehicleModuleGuid[] simpleFireTurretGuids = [];
    public SimpleFireSystemTransform[] fireSystemTransforms = [];
}

/// <summary>Rotates a drone's propellers.</summary>
public sealed class UAVPropellerMonoComponent : SceneComponent
{
    public Transform[] propellers = [];
    public Vector3 axis = Vector3.UnitY;
    /// <summary>In degrees per second.</summary>
    public float rotateSpeed = 120;

    protected override void OnFrame(float dt)
    {
        var turn = Quaternion.CreateFromAxisAngle(VectorMath.NormalizeOrZero(axis), rotateSpeed * dt * Turn.ToRadians);
        foreach (Transform propeller in propellers)
            propeller.LocalRotation = Quaternion.Normalize(propeller.LocalRotation * turn);
    }
}
