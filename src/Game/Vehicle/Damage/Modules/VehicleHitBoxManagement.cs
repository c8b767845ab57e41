namespace Vantrel.Core;

/// <summary>Sits on the model of a vehicle's armour and names its racks of shells.</summary>
public sealed class VehicleHitBoxManagement : SceneComponent
{
    public List<InternalModule> ammoModules = [];
}
