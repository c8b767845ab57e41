namespace Vantrel.Core;

/// <summary>
/// What the model of a vehicle that a player has built has beyond others: any number of guns and turrets, each with numbers of its own.
/// </summary>
public sealed class DIYVehicleComponentsReferenceManager : SceneComponent
{
    /// <summary>What moves with the main gun when it fires or is loaded.</summary>
    [NotStored] public List<VehicleAttachmentMonoComponent> mainGunAttachments = [];

    /// <summary>All but the main gun, and by which names modules find them.</summary>
    [NotStored] public List<TankFireConfig> tankFireInitParamsList = [];
    [NotStored] public List<VehicleModuleGuid> simpleFireGunGuids = [];

    /// <summary>The same for turrets.</summary>
    [NotStored] public List<TurretControllerConfig> turretInitParamsList = [];
    [NotStored] public List<VehicleModuleGuid> simpleFireTurretGuids = [];
    [NotStored] public List<VehicleSelfExplosionConfig> selfExplosionInitParamsList = [];
    [NotStored] public List<DIYVehicleLuaBehavior> diyVehicleLuaBehaviors = [];
}

/// <summary>Scripts that a part brings along.</summary>
public readonly record struct DIYVehicleLuaBehavior(SceneObject Root, List<InstanceLuaBehaviorConfig> LuaBehaviors);
