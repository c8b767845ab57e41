/*
 * Turns the finished files of a package into the list of vehicles, maps, parts and map items that
 * ModPacker puts into the package info. Of picks a reader by extension; the reader opens the
 * bundle, parses its JSON and copies a few fields into PackageContent. ModContent.Collect uses
 * IsVehicleOrMap earlier, to stamp the mod's version into those records, so the versions read here
 * are already the package's.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Lists the content of a package that players may lack: the game then tells them which package has it.</summary>
public static class ContentList
{
    /// <summary>
    /// Extensions are compared with their case, and a file with any other extension adds nothing.
    /// Entries follow the key order of the dictionary.
    /// </summary>
    public static List<PackageContent> Of(SortedDictionary<string, byte[]> files) => [.. files.SelectMany(static file => Path.GetExtension(file.Key) switch
    {
        ".vehicleinfo" or ".xvehicleinfo" => Record(file.Value).Select(Vehicle),
        ".mapdata" => Record(file.Value).Select(Map),
        ".diyassemble" => Pieces(file.Value, PackageContent.Part),
        ".diymapassemble" => Pieces(file.Value, PackageContent.MapItem),
        _ => []
    })];

    /// <summary>
    /// Collect parses the main asset of each match as a JSON object and sets its version, so an
    /// extension added here must belong to such a bundle.
    /// </summary>
    public static bool IsVehicleOrMap(string file) => Path.GetExtension(file) is ".vehicleinfo" or ".xvehicleinfo" or ".mapdata";

    private static IEnumerable<JsonNode> Record(byte[] content)
    {
        // The result is filled before the bundle is disposed; a lazy sequence would read from a
        // closed one.
        using var bundle = new BundleFile(new MemoryStream(content));
        return [JsonNode.Parse(bundle.Read(bundle.Main))!];
    }

    /// <summary>
    /// A missing or empty GUID falls back to the vehicle name in lower case. An enum number without
    /// a named member appears as its digits.
    /// </summary>
    private static PackageContent Vehicle(JsonNode record) => new()
    {
        kind = PackageContent.Vehicle,
        guid = Text(record, nameof(VehicleInfo.assetGuid)) is { Length: > 0 } guid ? guid : Text(record, nameof(VehicleInfo.vehicleName)).ToLowerInvariant(),
        version = Number(record, nameof(VehicleInfo.version)),
        name = Text(record, nameof(VehicleInfo.defaultName)),
        type = ((VehicleInfo.Type)Number(record, nameof(VehicleInfo.type))).ToString(),
        nation = ((NationType)Number(record, nameof(VehicleInfo.nationType))).ToString(),
        rank = Number(record, nameof(VehicleInfo.rank))
    };

    /// <summary>
    /// Without a GUID the scene name identifies the map. If buildInfo is missing too, Text gets
    /// null and the GUID is empty.
    /// </summary>
    private static PackageContent Map(JsonNode record) => new()
    {
        kind = PackageContent.Map,
        guid = Text(record, nameof(MapData.guid)) is { Length: > 0 } guid ? guid : Text(record[nameof(MapData.buildInfo)], nameof(MapData.BuildInfo.sceneName)),
        version = Number(record, nameof(MapData.version)),
        name = Text(record, nameof(MapData.mapName))
    };

    /// <summary>The parts or map items in a bundle that holds several of them.</summary>
    private static List<PackageContent> Pieces(byte[] content, string kind)
    {
        using var bundle = new BundleFile(new MemoryStream(content));
        // The main asset and records without an itemGUID are left out.
        return [.. bundle.Paths.Where(path => path.EndsWith(".json", StringComparison.Ordinal) && path != bundle.Main)
            .Select(path => JsonNode.Parse(bundle.Read(path))!).Where(static record => Text(record, nameof(DIYBaseData.itemGUID)).Length > 0)
            .Select(record => new PackageContent
            {
                kind = kind,
                guid = Text(record, nameof(DIYBaseData.itemGUID)),
                name = Text(record[nameof(DIYBaseData.displayName)], nameof(LocalizedName.defaultName))
            })];
    }

    /// <summary>
    /// A missing record or field gives an empty string, but a value that is not a string makes
    /// GetValue throw.
    /// </summary>
    private static string Text(JsonNode? record, string field) => record?[field]?.GetValue<string>() ?? "";

    private static int Number(JsonNode record, string field) => record[field]?.GetValue<int>() ?? 0;
}
