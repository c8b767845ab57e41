namespace Vantrel.Core.Data;

// Authored description of a running gear with sprung arms and jointed links. The game itself does not use it.

[StoredName("Vantrel.Core.Data.PhysicTrackCreateData")]
public sealed class PhysicTrackCreateData : RecordAsset
{
    /// <summary>Mass of the vehicle, in kilograms.</summary>
    public float mass = 2000;
    public RoadWheelCreateData roadWheelCreateData = new();
    public SupportWheelCreateData supportWheelCreateData = new();
    public SprocketWheelCreateData sprocketWheelCreateData = new();
    public IdlerWheelWheelCreateData idlerWheelWheelCreateData = new();
    public TrackBeltCreateData trackBeltCreateData = new();

    /// <summary>Sets one sprocket and one idler a side, whatever was entered.</summary>
    public void OnValidate() => sprocketWheelCreateData.number = idlerWheelWheelCreateData.number = 1;
}

/// <summary>Wheels of one type, in a row from front to back on each side.</summary>
public class WheelCreateData
{
    public Vector3 origin;
    public PhysicsMaterial? physicMaterial;
    public float space;

    /// <summary>Number of wheels on each side.</summary>
    public int number;
    public SceneObject? rightWheelPrefab;
    public float wheelMass = 100;

    /// <summary>Distance from the centre of the vehicle to either side.</summary>
    public float wheelDistance = 2.7f;
    public float wheelRadius = 0.3f;
    public float reinForceRadius = 0.3f;

    public virtual Vector3 GetWheelPos(bool isRight, int index) => GetWheelPosition(isRight, index, wheelDistance);

    protected Vector3 GetWheelPosition(bool isRight, int index, float distance) =>
        origin + new Vector3(isRight ? distance : -distance, 0, -space * index);
}

/// <summary>Wheels on arms.</summary>
public sealed class RoadWheelCreateData : WheelCreateData
{
    /// <summary>Distance from the arm's pivot to the centre of the wheel.</summary>
    public float wheelLength = 0.2f;
    public SceneObject? armPrefab;
    public float armMass = 200;
    public float armDistance = 2;

    /// <summary>Angle of the arm in degrees: 0 points back, -90 down.</summary>
    public float armAngle;
    public float armAnchor;
    public float armSpringForce = 30000;
    public float armDamperForce = 500;
    public float armTarget = -25;
    public float armForwardLimit;
    public float armBackwardLimit = 30;
    public float reinforceDistance = 0.4f;

    public Vector3 GetArmPos(bool isRight, int index) => GetWheelPosition(isRight, index, armDistance);

    public override Vector3 GetWheelPos(bool isRight, int index)
    {
        (float sin, float cos) = MathF.SinCos((armAngle + 90) * Turn.ToRadians);
        return base.GetWheelPos(isRight, index) - new Vector3(0, cos, sin) * wheelLength;
    }
}

public sealed class SupportWheelCreateData : WheelCreateData;

public sealed class SprocketWheelCreateData : WheelCreateData;

public sealed class IdlerWheelWheelCreateData : WheelCreateData;

/// <summary>The arc angle of a belt around a wheel, in hundredths of a degree.</summary>
public enum TrackArc
{
    Arc_10 = 1000,
    Arc_1125 = 1125,
    Arc_12 = 1200,
    Arc_18 = 1800,
    Arc_20 = 2000,
    Arc_2571 = 2571,
    Arc_3000 = 3000,
    Arc_3600 = 3600,
    Arc_4500 = 4500,
    Arc_6000 = 6000,
    Arc_9000 = 9000
}

/// <summary>Values for both belts.</summary>
public sealed class TrackBeltCreateData
{
    public Vector3 origin;
    public SceneObject? leftTrackMesh;
    public SceneObject? rightTrackMesh;
    public float distance = 2.7f;

    /// <summary>Distance from link to link.</summary>
    public float space = 0.35f;

    /// <summary>Mass of one link, in kilograms.</summary>
    public float mass = 37;
    public float angularDrag = 50;
    public TrackArc frontArcAngle = TrackArc.Arc_3000;
    public TrackArc rearArcAngle = TrackArc.Arc_3000;
    public int numberOfStraight = 17;
    public PhysicsMaterial? physicMaterial;
    public float radiusOfReinforceCollider = 0.36f;
}
