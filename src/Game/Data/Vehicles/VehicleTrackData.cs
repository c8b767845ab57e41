namespace Vantrel.Core;

public enum ETrackWidthSizeType { Auto = 0, Manual = 1 }

public enum ETrackDirection { Left = 0, Right = 1 }

/// <summary>The path of a vehicle's tracks, and the meshes of their links.</summary>
[StoredName("VehicleTrackData")]
public class VehicleTrackData : RecordAsset
{
    public Vector3 trackScale = Vector3.One;

    /// <summary>Whether the two lists of links replace the two single meshes.</summary>
    public bool useTrackMeshList;

    /// <summary>The mesh of a link for both sides, unless the left side has its own.</summary>
    public SceneObject? TrackMesh;
    public SceneObject? LeftTrackMesh;
    public List<SceneObject> rightTrackMeshes = [];
    public List<SceneObject> leftTrackMeshes = [];
    public ETrackWidthSizeType trackWidthSizeType;
    public float manualTrackWidth = 0.2f;

    /// <summary>Distance between two links in metres.</summary>
    public float TrackDistance = 0.12f;

    /// <summary>Numbers of the nodes that swing on a spring, counted from 1.</summary>
    public int[] SpringNode = [];
    public PairNode[] PairNodes = [];
    public float suspensionYOffSet;
    public Vector3 TrackCenterOffSet = new(0, 0.5f, 0);
    public float wheelBoneYOffset = 0.08f;
    public float firstWheelBoneYOffset;
    public float lastWheelBoneYOffset;
    public float firstWheelBoneZOffset = 0.65f;
    public float lastWheelBoneZOffset = 0.65f;
    public List<TrackNode> trackNodes = [];
    public TrackKnot leftTrackKnot = TrackKnot.Default();
    public TrackKnot rightTrackKnot = TrackKnot.Default();
    public bool isCustomSag;
    public float sagMaxDistance = 0.15f;
    public float sagExponentialPower = 0.5f;
    public Vector3 LeftTrackCenter;
    public Vector3 RightTrackCenter;

    /// <summary>Positions of the track's nodes relative to its centre.</summary>
    public Vector3[] RelativeBones = [];

    public SceneObject? GetTrackMesh(ETrackDirection direction) => useTrackMeshList
        ? GetTrackMeshes(direction)?.FirstOrDefault()
        : direction == ETrackDirection.Left ? LeftTrackMesh ?? TrackMesh : TrackMesh;

    public bool HasTrackMesh() => GetTrackMesh(ETrackDirection.Left) is not null && GetTrackMesh(ETrackDirection.Right) is not null;

    public List<SceneObject>? GetTrackMeshes(ETrackDirection direction) => direction switch
    {
        ETrackDirection.Left => leftTrackMeshes,
        ETrackDirection.Right => rightTrackMeshes,
        _ => null
    };

    public TrackKnot GetTrackKnot(ETrackDirection direction) => direction switch
    {
        ETrackDirection.Left => leftTrackKnot,
        ETrackDirection.Right => rightTrackKnot,
        _ => TrackKnot.Default()
    };

    public Vector3 GetTrackCenter(ETrackDirection direction) => direction switch
    {
        ETrackDirection.Left => LeftTrackCenter,
        ETrackDirection.Right => RightTrackCenter,
        _ => default
    };
}

/// <summary>The tracks of a vehicle that a player has built.</summary>
[StoredName("DIYVehicleTrackData")]
public sealed class DIYVehicleTrackData : VehicleTrackData
{
    [NotStored] public bool EnableTrack;
}

/// <summary>Tangents at both ends of a track's path.</summary>
public struct TrackKnot
{
    public float headTangentIn;
    public float tailTangentIn;
    public float headTangentOut;
    public float tailTangentOut;

    public static TrackKnot Default() => new() { headTangentIn = -0.1f, tailTangentIn = -0.1f, headTangentOut = 0.2f, tailTangentOut = 0.2f };
}

/// <summary>Two nodes of a track that move together.</summary>
public struct PairNode
{
    public int baseNode;
    public int connectNode;
}

/// <summary>A node on the paths of both tracks.</summary>
public struct TrackNode
{
    public Vector3 leftNode;
    public Vector3 rightNode;

    public readonly Vector3 GetNode(ETrackDirection direction) => direction switch
    {
        ETrackDirection.Left => leftNode,
        ETrackDirection.Right => rightNode,
        _ => default
    };

    public void SetNode(ETrackDirection direction, Vector3 point)
    {
        if (direction == ETrackDirection.Left)
            leftNode = point;
        else if (direction == ETrackDirection.Right)
            rightNode = point;
    }
}
