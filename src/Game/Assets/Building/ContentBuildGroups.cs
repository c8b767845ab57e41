namespace Vantrel.Core.AssetSystem;

// Groups of content that go into a package together. Only authoring tools read these.

[StoredName("CamouflageBuildGroup")]
public sealed class CamouflageBuildGroup : GenericBuildGroup
{
    public List<CamouflageData> camouflageDatas = [];

    public override List<EngineObject> GetBuildObjects() => [.. camouflageDatas];
}

[StoredName("LuaGameModeBuildGroup")]
public sealed class LuaGameModeBuildGroup : GenericBuildGroup
{
    public List<RecordAsset> modeDatas = [];

    public override List<EngineObject> GetBuildObjects() => [.. modeDatas];
}

[StoredName("VehicleBuildGroup")]
public sealed class VehicleBuildGroup : GenericBuildGroup
{
    public List<VehicleInfo> vehicleInfos = [];

    public override List<EngineObject> GetBuildObjects() => [.. vehicleInfos];
}

[StoredName("MapBuildGroup")]
public sealed class MapBuildGroup : GenericBuildGroup
{
    public List<MapBuild> mapDatas = [];

    public override List<EngineObject> GetBuildObjects() => [.. mapDatas.Select(static map => new MapBuildWrapper { mapBuild = map })];
}

/// <summary>A map's record and its scene.</summary>
public sealed class MapBuild
{
    public MapData? mapData;
    public EngineObject? scene;
}

[StoredName("MapBuildWrapper")]
public sealed class MapBuildWrapper : RecordAsset
{
    public MapBuild mapBuild = new();
}

/// <summary>Records of content whose models are packed again before a package is built.</summary>
[StoredName("PrefabPackerGroup")]
public sealed class PrefabPackerGroup : RecordAsset
{
    public List<RecordAsset> baseDataList = [];
    public List<RecordAsset> mapBaseDataList = [];
    public List<RecordAsset> vehicleDataList = [];
    public List<FlightData> flightDataList = [];
}

/// <summary>LOD meshes that a tool has generated, each with its key.</summary>
[StoredName("GeneratedLodData")]
public sealed class GeneratedLodData : RecordAsset
{
    public List<Mesh> meshList = [];
    public List<string> keyList = [];
}
