namespace Vantrel.Core;

/// <summary>A wheel that carries the vehicle: what is seen of it, and the sprung wheel behind it.</summary>
public sealed class RoadWheelRuntimeInfo(Transform wheelTransform, Transform boneTransform, WheelCollider col, SteerData steerData)
{
    /// <summary>Seconds in the air before the track below a wheel begins to hang.</summary>
    private const float SagDelay = 0.1f;

    public Transform wheelTransform { get; } = wheelTransform;

    /// <summary>The node of the track that follows this wheel; the wheel itself where the track has none.</summary>
    public Transform boneTransform { get; } = boneTransform;
    public WheelCollider col { get; } = col;
    public SteerData steerData { get; } = steerData;
    public float radius { get; } = col.Radius;

    /// <summary>The wheel's own turn, in degrees.</summary>
    public Vector3 wheelRotationAngles { get; set; }

    /// <summary>Where the node rests, fixed in the vehicle.</summary>
    public VirtualTransform boneDefaultTransform { get; init; }

    /// <summary>How much of the greatest sag the track has below this wheel, 0 to 1.</summary>
    public float sagWeight { get; set; }
    public float sagTotalTime { get; set; }

    /// <summary>Of the wheel that is seen, in degrees per second.</summary>
    public float angularVelocity { get; set; }

    /// <summary>In metres.</summary>
    public float GetSagDistance(float sagMaxDistance) => sagTotalTime > SagDelay ? sagWeight * sagMaxDistance : 0;
}

/// <summary>A roller that only carries the track.</summary>
public sealed class UpperWheelRuntimeInfo(Transform wheelTransform, float radius)
{
    public Transform wheelTransform { get; } = wheelTransform;
    public float radius { get; } = radius;
    public Vector3 wheelRotationAngles { get; set; }
}

/// <summary>Two nodes of a track that keep their distance: the return run hangs from its wheels.</summary>
public sealed class TrackPairRuntimeInfo
{
    /// <summary>The road wheel whose sag moves the pair.</summary>
    public int baseNodeIndex;
    public float distance;

    /// <summary>From the first node to the second one, as the first one sees it.</summary>
    public Vector3 localDir;
    public required Transform baseNode;
    public required Transform connectedNode;
}
