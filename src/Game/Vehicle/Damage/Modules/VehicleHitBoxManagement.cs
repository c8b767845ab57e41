namespace Vantrel.Core;

/// <summary>Lists the ammo racks, on the armour model of a vehicle.</summary>
public sealed class VehicleHitBoxManagement : SceneComponent
{
    public List<InternalModule> ammoModules = [];
}
