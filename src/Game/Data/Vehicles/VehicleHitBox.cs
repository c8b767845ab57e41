namespace Vantrel.Core;

/// <summary>The armour and modules of a vehicle.</summary>
[StoredName("VehicleHitBox")]
public sealed class VehicleHitBox : RecordAsset
{
    public string guid = "";
    public VehicleInfo.Type vehicleType;

    /// <summary>Hit points that files store for battles with hit points. The game does not read them.</summary>
    public int hitPoints = 80;
    public List<OverrideModuleHitPoint> overrideModuleHitPoints = [];

    /// <summary>The model that the boxes were fitted to.</summary>
    public SceneObject? ReferModel;
    public SceneObject? ExternalArmorModel;
    public SceneObject? InternalModuleModel;

    /// <summary>Armour and modules combined in one model.</summary>
    public SceneObject? HitBoxPrefab;
    public bool isDIYPart;
    public List<VehicleHitBox> linkedVehicleHitBoxes = [];

    public sealed class OverrideModuleHitPoint
    {
        public int hitPoint = 20;
        public EInternalModuleType internalModuleType;
    }
}
