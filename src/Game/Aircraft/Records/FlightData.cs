namespace Vantrel.Core;

public enum ECookedOutputLocation { SharedCookedFolder = 0, NextToData = 1 }

public enum ECookedMeshCompression { High = 0, Medium = 1, Low = 2, Off = 3 }

/// <summary>
/// Source record from which an authoring tool builds the packages of
/// an aircraft. Packages may contain it, but the game does not use it.
/// </summary>
[StoredName("FlightData")]
public sealed class FlightData : RecordAsset
{
    public DynamicsData? dynamicsData;
    public FlightTextData? flightTextData;
    public VehicleHitBox? vehicleHitBox;
    public CacheData cacheData = new();
    public ECookedOutputLocation cookedLocation;
    public ECookedMeshCompression cookedMeshCompression;
    public bool isGenLOD = true;
    public bool isPriorityAdvanceLOD;
    public string[] lodExtraItemPaths = [];
    public bool IsConvexCollider = true;

    /// <summary>Poses of the model's points, set by the author.</summary>
    public sealed class CacheData
    {
        public VehicleObjectTransformData MainCameraFollowTarget;
        public VehicleObjectTransformData BotPoint;
        public VehicleObjectTransformData FFRefer;
    }
}

public struct VehicleObjectTransformData
{
    public Vector3 localPosition;
    public Vector3 localEulerAngle;
}

/// <summary>The parts for the flight simulation, and the model to which they were fitted.</summary>
[StoredName("DynamicsData")]
public sealed class DynamicsData : RecordAsset
{
    public SceneObject? dynamicsPrefab;
    public SceneObject? referModel;
}
