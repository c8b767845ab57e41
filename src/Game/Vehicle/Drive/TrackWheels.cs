namespace Vantrel.Core;

/// <summary>A road wheel: its model and its wheel collider.</summary>
public sealed class RoadWheelRuntimeInfo(Transform wheelTransform, Transform boneTransform, WheelCollider col, SteerData steerData)
{
    /// <summary>Seconds in the air before the track below a wheel begins to sag.</summary>
    private const float SagDelay = 0.1f;

    public Transform wheelTransform { get; } = wheelTransform;

    /// <summary>The node of the track that follows this wheel; the wheel itself where the track has none.</summary>
    public Transform boneTransform { get; } = boneTransform;
    public WheelCollider col { get; } = col;
    public SteerData steerData { get; } = steerData;
    public float radius { get; } = col.Radius;

    /// <summary>Local rotation of the model, in degrees.</summary>
    public Vector3 wheelRotationAngles { get; set; }

    /// <summary>Rest pose of the node, fixed to the vehicle.</summary>
    public VirtualTransform boneDefaultTransform { get; init; }

    /// <summary>Sag of the track below this wheel, as a fraction of the maximum.</summary>
    public float sagWeight { get; set; }
    public float sagTotalTime { get; set; }

    /// <summary>Rotation speed in degrees per second. It falls while the wheel spins freely.</summary>
    public float angularVelocity { get; set; }

    /// <summary>In metres.</summary>
    public float GetSagDistance(float sagMaxDistance) => sagTotalTime > SagDelay ? sagWeight * sagMaxDistance : 0;
}

/// <summary>An upper wheel, which does not touch the ground: sprocket, idler or return roller.</summary>
public sealed class UpperWheelRuntimeInfo(Transform wheelTransform, float radius)
{
    public Transform wheelTransform { get; } = wheelTransform;
    public float radius { get; } = radius;
    public Vector3 wheelRotationAngles { get; set; }
}

/// <summary>Two nodes of a track. The second one keeps its distance from the first, plus the sag.</summary>
public sealed class TrackPairRuntimeInfo
{
    /// <summary>Index of the road wheel whose sag moves the pair.</summary>
    public int baseNodeIndex;
    public float distance;

    /// <summary>Direction to the second node, in the space of the first.</summary>
    public Vector3 localDir;
    public required Transform baseNode;
    public required Transform connectedNode;
}
