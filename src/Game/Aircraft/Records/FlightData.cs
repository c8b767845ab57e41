namespace Vantrel.Core;

public enum ECookedOutputLocation { SharedCookedFolder = 0, NextToData = 1 }

public enum ECookedMeshCompression { High = 0, Medium = 1, Low = 2, Off = 3 }

/// <summary>What an authoring tool makes the packages of an aircraft from. Packages may carry it; the game does not ask.</summary>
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

    /// <summary>Where the author has put the points of the model.</summary>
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

/// <summary>The parts that make an aircraft fly, and the model that they were fitted to.</summary>
[StoredName("DynamicsData")]
public sealed class DynamicsData : RecordAsset
{
    public SceneObject? dynamicsPrefab;
    public SceneObject? referModel;
}
