namespace Vantrel.Core;

/// <summary>The interior of a vehicle, as seen by its crew.</summary>
[StoredName("VehicleInteriorData")]
public sealed class VehicleInteriorData : ToolBarScriptableObject
{
    public string interiorName = "";
    public string guid = "";
    public AssetProp interiorModelPath = new();
}
