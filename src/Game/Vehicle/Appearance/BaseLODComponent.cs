namespace Vantrel.Core;

/// <summary>Names the levels of detail of a model, so that a model that is looked at closely can keep its finest.</summary>
public class BaseLODComponent : SceneComponent
{
    public LodGroup? lodGroup;

    public void ForceLOD0() => lodGroup?.ForcedLevel = 0;
}

public sealed class VehicleLODComponent : BaseLODComponent;

/// <summary>Marks the hull in the model of a vehicle.</summary>
public sealed class VehicleMainBodyComponent : SceneComponent;
