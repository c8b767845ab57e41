namespace Vantrel.Core;

/// <summary>It hovers where it was sent up, or flies a path.</summary>
public enum EWeaponSupportMoveType { Stationary = 0, FollowSpine = 1 }

/// <summary>Says which part of a drone's model is what.</summary>
public sealed class WeaponSupportMonoComponent : SceneComponent
{
    /// <summary>What flies.</summary>
    public SceneObject? visualModel;
    /// <summary>Takes the recoil of its guns.</summary>
    public RigidBody? rigidBody;

    public EWeaponSupportMoveType moveType;
    /// <summary>Seen from where it was sent up.</summary>
    public SplinePath followSpline = new();
    /// <summary>Multiplies the speed, over the share of the path that is flown.</summary>
    public AnimationCurve followSplineVelocityCurve = new(new CurveKey(0, 0, 1, 1));
    public float followSplineVelocity = 50;

    public SimpleVehicleFireSystemParameter[] fireSystemParameters = [];
    /// <summary>From where the player aims its guns.</summary>
    public Transform? customZoomPoint;
    /// <summary>Further barrels.</summary>
    public TankFireTransform[] tankFireTransforms = [];
    public VehicleModuleGuid[] simpleFireGunGuids = [];
    public VehicleModuleGuid[] simpleFireTurretGuids = [];
    public SimpleFireSystemTransform[] fireSystemTransforms = [];
}

/// <summary>Spins a drone's propellers.</summary>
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
