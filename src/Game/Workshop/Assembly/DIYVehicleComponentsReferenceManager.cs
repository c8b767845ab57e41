namespace Vantrel.Core;

/// <summary>Additional references of player-built vehicles: any number of guns and turrets, each with its own parameters.</summary>
public sealed class DIYVehicleComponentsReferenceManager : SceneComponent
{
    /// <summary>Attachments of the main gun and its turret.</summary>
    [NotStored] public List<VehicleAttachmentMonoComponent> mainGunAttachments = [];

    /// <summary>All guns except the main one, and the GUIDs by which modules refer to them.</summary>
    [NotStored] public List<TankFireConfig> tankFireInitParamsList = [];
    [NotStored] public List<VehicleModuleGuid> simpleFireGunGuids = [];

    /// <summary>All turrets except the main one, and the GUIDs by which modules refer to them.</summary>
    [NotStored] public List<TurretControllerConfig> turretInitParamsList = [];
    [NotStored] public List<VehicleModuleGuid> simpleFireTurretGuids = [];
    [NotStored] public List<VehicleSelfExplosionConfig> selfExplosionInitParamsList = [];
    [NotStored] public List<DIYVehicleLuaBehavior> diyVehicleLuaBehaviors = [];
}

/// <summary>Scripts that a part brings along.</summary>
public readonly record struct DIYVehicleLuaBehavior(SceneObject Root, List<InstanceLuaBehaviorConfig> LuaBehaviors);
