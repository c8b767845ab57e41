namespace Vantrel.Core;

/// <summary>The root of every vehicle that drives or swims. It loads the model and builds the running vehicle around it.</summary>
public sealed partial class VehicleInitSystem : BaseInitSystem
{
    public VehicleComponents vehicleComponents { get; } = new();

    /// <summary>The numbers of this very vehicle; changing them changes no other.</summary>
    public VehicleTextData? vehicleTextData { get; private set; }
    public VehicleComponentsReferenceManager? referenceManager { get; private set; }

    /// <summary>The model.</summary>
    public SceneObject? InstanceMesh { get; private set; }

    public PlayerStateParameter CurPlayerStateParam => vehicleTextData!.PSParameter;
    public TankControllerParameter CurEngineParam => vehicleTextData!.GetEngineParam();
    public TurretParameter CurMainTurretParam => vehicleTextData!.GetTurretParam();
    public TankFireParameter CurMainTankFireParam => vehicleTextData!.GetTankFireParam();
    public PassiveWaterInteractParameter CurWaterPassiveParam => vehicleTextData!.PassiveWaterInteractParameter;

    public override bool HasKillFloor => true;
}
