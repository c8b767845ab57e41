namespace Vantrel.Core;

/// <summary>References the levels of detail of a model, so that the finest one can be forced.</summary>
public class BaseLODComponent : SceneComponent
{
    public LodGroup? lodGroup;

    public void ForceLOD0() => lodGroup?.ForcedLevel = 0;
}

public sealed class VehicleLODComponent : BaseLODComponent;

/// <summary>Marks the hull in the model of a vehicle.</summary>
public sealed class VehicleMainBodyComponent : SceneComponent;
