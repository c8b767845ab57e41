namespace Vantrel.Core;

/// <summary>What a crew sees around it inside a vehicle.</summary>
[StoredName("VehicleInteriorData")]
public sealed class VehicleInteriorData : ToolBarScriptableObject
{
    public string interiorName = "";
    public string guid = "";
    public AssetProp interiorModelPath = new();
}
