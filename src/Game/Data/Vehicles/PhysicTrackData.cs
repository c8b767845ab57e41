namespace Vantrel.Core;

/// <summary>Physically simulated tracks, whose links are separate bodies. Packages may contain such records, but they have no effect.</summary>
[StoredName("PhysicTrackData")]
public sealed class PhysicTrackData : RecordAsset
{
    public string guid = "";
    public int physicSolverIteration = 30;
    public SceneObject? physicPrefab;
    public Axis torqueAxis;

    public float wheelRaidus = 0.3f;
    public float torque = 2000;
    public float maxSpeed = 24;
    public float turnBrakeDrag = 150;

    /// <summary>Seconds until a change of direction takes effect.</summary>
    public float switchDirectionLag = 0.5f;
    public TransmissionFlowType flowType;
    public float pivotTurnRate = 0.3f;

    /// <summary>Whether acceleration follows <see cref="accelerationCurve"/>.</summary>
    public bool accelerationFlag;
    public float accelerationTime = 4;
    public float decelerationTime = 0.1f;
    public AnimationCurve accelerationCurve = AnimationCurve.Line(0, 0, 1, 1);
    public bool torqueLimitter;
    public float maxSlopeAngle = 45;

    /// <summary>Below these speeds the parking brake holds.</summary>
    public float parkingBrakeVelocity = 0.5f;
    public float parkingBrakeAngularVelocity = 0.1f;
    public bool useLandingDrag = true;
    public float landingDrag = 20;
    public float landingTime = 1.5f;
    public bool useAntiSlip = true;
    public float rayDistance = 1;
    public bool useDownforce;
    public float downforce = 25000;

    /// <summary>Whether the wheels shrink while the vehicle is stuck.</summary>
    public bool useResizeWheelColliderFlag = true;
    public float wheelReduceSizeScale = 0.8f;
    public float wheelBackSizeTime = 1;
    public bool isTrackBreakable;
    public float maxBreakForce = 100000;
}

public enum Axis { X = 0, Y = 1, Z = 2 }

/// <summary>The physical tracks that fit one vehicle. Has no effect either.</summary>
[StoredName("VehiclePhysicTrackData")]
public sealed class VehiclePhysicTrackData : RecordAsset
{
    public SceneObject? physicTrackPrefab;

    public bool isSupport => physicTrackPrefab is not null;
}
