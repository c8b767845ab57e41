/*
 * Builds text replies about the current map, its items, the asset catalog and the saved maps. Long
 * lists are cut into pages by offset and count, under a header line with the total. The private
 * helpers at the end format a pose, the scene settings and the reply for an unknown guid; the
 * methods that change the map use them too, so a new wording there alters both kinds of reply.
 */
using System.Text;

namespace Vantrel.Core.GameMode;

// Describes the workshop's state for automation tools.
public sealed partial class MapDIYGameMode
{
    /// <summary>
    /// The first limits the saved names listed when a map is not found, the second the length of a
    /// description in the catalog.
    /// </summary>
    private const int MaxNamesShown = 30, ShortDescription = 200;

    public WorkshopOpResult DescribeState() => WorkshopOpResult.Success(
        $"""
        map: {(CurrentMapName.Get().Length > 0 ? CurrentMapName.Get() : "<unsaved>")}
        guid: {(CurrentMapGuid.Get().Length > 0 ? CurrentMapGuid.Get() : "<none>")}
        items: {_registeredItems.Count}
        folders: {_folders.Count}
        {DescribeSettings()}
        gizmo: {ActiveGizmoType.Get()}
        savedMaps: {(UserDIYMapDataManager.IsValid ? UserDIYMapDataManager.Instance.Saved.Count : 0)}
        """);

    public static WorkshopOpResult DescribeCatalog(string? search, int offset, int count, bool detail)
    {
        if (!DIYMapDataManager.IsValid)
            return WorkshopOpResult.Fail("DIYMapDataManager is not ready (game still loading).");

        IReadOnlyList<DIYMapBaseData> all = DIYMapDataManager.Instance.GetAllDataList();
        // The search runs before the paging, so offset and count refer to the matches and not to
        // all assets.
        DIYMapBaseData[] matches = [.. all.Where(item => TextSearch.Finds(search, item.GetDisplayName(), item.tag.GetDisplayName()))];
        DIYMapBaseData[] page = [.. matches.Skip(offset).Take(count)];
        // The range is inclusive: offset 20 with 10 entries on the page shows 20..29. A page
        // without entries ends one below its start.
        var text = new StringBuilder($"assets: {matches.Length} matched / {all.Count} total, showing {offset}..{offset + page.Length - 1}. Params: search=, offset=, count=, detail=true. Empty until DIY map bundles are loaded.");
        foreach (DIYMapBaseData item in page)
        {
            text.Append($"\n{item.itemGUID} [{item.GetJsonType().Name}] {item.GetDisplayName()} | tag:{item.tag.GetDisplayName()} bounds:{WorkshopFormat.Vector3(item.worldBoundsSize)} | mod:{item.GetLoadedBundleInfo()?.name ?? "built-in"}");
            // Line breaks become spaces, so that a description stays on its one indented line.
            if (detail && item.description.GetDisplayName() is { Length: > 0 } description)
                text.Append($"\n  desc: {WorkshopFormat.Truncate(description.Replace('\n', ' '), ShortDescription)}");
        }

        return WorkshopOpResult.Success(text.ToString());
    }

    public WorkshopOpResult DescribeItems(int offset, int count)
    {
        DIYMapItemComponent[] page = [.. _registeredItems.Skip(offset).Take(count)];
        IEnumerable<string> lines = page.Select(static item =>
            $"{item.ruleGuid} {item.GetItemGuid()} [{item.GetJsonType()}] {item.GetDisplayName()} {DescribePose(item)}");
        return WorkshopOpResult.Success(string.Join('\n', lines.Prepend($"items: {_registeredItems.Count}, showing {offset}..{offset + page.Length - 1}")));
    }

    public WorkshopOpResult DescribeProps(string ruleGuid)
    {
        if (GetItemByRuleGuid(ruleGuid) is not { } item)
            return UnknownItem(ruleGuid);

        // Brings the record up to date with the item before it is printed; otherwise it could show
        // older values.
        item.SerializeProperty();
        return WorkshopOpResult.Success(
            $"jsonClass: {item.GetJson().GetType().Name}\nTransform fields here are informational; use /map_transform to move items.\n{RecordJson.Write(item.GetJson(), indented: true)}");
    }

    public static WorkshopOpResult DescribeMaps()
    {
        if (!UserDIYMapDataManager.IsValid)
            return WorkshopOpResult.Fail("UserDIYMapDataManager is not ready.");

        IReadOnlyList<SavedMap> maps = UserDIYMapDataManager.Instance.Saved;
        return WorkshopOpResult.Success(string.Join('\n', maps.Select(static map => $"{map.Name} rules:{map.ItemCount} season:{map.Head.season}").Prepend($"saved maps: {maps.Count}")));
    }

    /// <summary>
    /// Position and rotation are those in the world, the angles in degrees, while the scale is the
    /// item's own. TransformItem replies in the same format.
    /// </summary>
    private static string DescribePose(DIYMapItemComponent item) =>
        $"pos:{WorkshopFormat.Vector3(item.Transform.Position)} euler:{WorkshopFormat.Vector3(Turn.Angles(item.Transform.Rotation))} scale:{WorkshopFormat.Vector3(item.Transform.LocalScale)}";

    private static WorkshopOpResult UnknownItem(string ruleGuid) => WorkshopOpResult.Fail($"no placed item with ruleGuid '{ruleGuid}'. See /map_items.");

    /// <summary>
    /// The vehicle types are joined by commas, the separator that ApplySceneSettings splits at, so
    /// the printed list can be passed back to it.
    /// </summary>
    private string DescribeSettings() =>
        $"season: {Season}\nocean: {SceneInfo.isOceanEnabled} height:{SceneInfo.oceanHeight}\nvehicleTypes: {string.Join(',', SceneInfo.mapSupportVehicleTypes)}";
}
