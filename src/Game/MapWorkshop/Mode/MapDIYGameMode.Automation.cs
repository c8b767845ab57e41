/*
 * Edits, saves and loads the map on behalf of a caller that passes guids, names and JSON, and
 * turns each outcome into a success or failure reply. Methods check their input first and then
 * hand the work to the editing and loading methods of this class or to the data managers. Work
 * that ends later is awaited, either up to a time limit or for two frames, so that the reply
 * describes the state afterwards. Guids are looked up among the placed items, and an unknown one
 * ends the call before anything is changed.
 */
using System.Diagnostics;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.GameMode;

// Functions of the map workshop for automation tools, which rely on the exact replies.
public sealed partial class MapDIYGameMode
{
    /// <summary>
    /// Sets the order in which missing tags are listed in the reply of SaveMapChecked.
    /// </summary>
    private static readonly eTag[] TagOrder = [eTag.TeamAStartPoint, eTag.TeamBStartPoint, eTag.PatorlPoint];

    /// <summary>
    /// Succeeds only if the item was created and still exists two frames later. The token and the
    /// time limit apply to the waiting here and are not passed on to PlaceItemAsync.
    /// </summary>
    public async Task<WorkshopOpResult> PlaceAsync(string itemGuid, Vector3 position, Vector3 eulerAngles, Vector3 scale, CancellationToken cancellation = default)
    {
        if (!DIYMapDataManager.IsValid || !DIYMapDataManager.Instance.HasGuid(itemGuid))
            return WorkshopOpResult.Fail($"unknown itemGuid '{itemGuid}'. Use /map_catalog to browse assets.");

        Task<DIYMapItemComponent?> placing = PlaceItemAsync(itemGuid, position, eulerAngles, scale);
        if (!await WorkshopWait.Until(() => placing.IsCompleted, WorkshopWait.MapSeconds, cancellation))
            return WorkshopOpResult.Fail("placement timed out (asset bundle load stuck?).");

        // The task has completed by now, so this only fetches its result, or throws its exception.
        if (await placing is not { } item)
        {
            // A null result has two causes, told apart by the last executed command. If that is a
            // placement with a CreatedItem, the asset did load and the item was turned down
            // afterwards; otherwise there was no item at all. This must run before another command
            // is executed.
            return WorkshopOpResult.Fail(_commands.ExecutedCommands.LastOrDefault() is MapDIYPlaceItemCommand { CreatedItem: not null }
                ? "placement rejected (a conflicting or duplicate singleton item already exists)."
                : "placement failed (asset could not be created).");
        }

        // An item can still be removed just after its creation. Without these frames, the reply
        // could name a ruleGuid that is gone a moment later, and count its item.
        await Frame.Next(cancellation);
        await Frame.Next(cancellation);
        return item.Exists()
            ? WorkshopOpResult.Success($"ok ruleGuid={item.ruleGuid} name={item.GetDisplayName()} items={_registeredItems.Count}", 1)
            : WorkshopOpResult.Fail("placement rejected (a conflicting or duplicate singleton item already exists).");
    }

    /// <param name="ruleGuids">GUIDs of the items, separated by commas.</param>
    public WorkshopOpResult DeleteByGuids(string ruleGuids)
    {
        if (!TryResolveItems(ruleGuids, out List<DIYMapItemComponent> items, out string error))
            return WorkshopOpResult.Fail(error);

        DeleteItems(items);
        return WorkshopOpResult.Success($"ok deleted={items.Count} items={_registeredItems.Count}", 1);
    }

    /// <inheritdoc cref="DeleteByGuids"/>
    public async Task<WorkshopOpResult> DuplicateByGuidsAsync(string ruleGuids, CancellationToken cancellation = default)
    {
        if (!TryResolveItems(ruleGuids, out List<DIYMapItemComponent> items, out string error))
            return WorkshopOpResult.Fail(error);

        // Stays null until DuplicateItems calls back, which is what the wait below tests. An empty
        // list ends the wait too, and is reported as 0 created.
        List<DIYMapItemComponent>? created = null;
        DuplicateItems(items, copies => created = copies);
        return await WorkshopWait.Until(() => created is not null, WorkshopWait.MapSeconds, cancellation)
            ? WorkshopOpResult.Success($"ok created {created!.Count}: {string.Join(", ", created.Select(static copy => copy.ruleGuid))}", 1)
            : WorkshopOpResult.Fail("duplicate timed out.");
    }

    public WorkshopOpResult TransformItem(string ruleGuid, Vector3? position, Vector3? eulerAngles, Vector3? scale)
    {
        if (GetItemByRuleGuid(ruleGuid) is not { } item)
            return UnknownItem(ruleGuid);
        if (position is null && eulerAngles is null && scale is null)
            return WorkshopOpResult.Fail("pass at least one of pos/euler/scale as 'x,y,z'.");

        // Arguments that are null are passed on as null. The reply reads the pose back from the
        // item, so it shows the result and not the request.
        SetItemTransform(item, position, eulerAngles, scale);
        return WorkshopOpResult.Success($"ok ruleGuid={ruleGuid} {DescribePose(item)}", 1);
    }

    public async Task<WorkshopOpResult> SetItemPropertiesAsync(string ruleGuid, string? json, CancellationToken cancellation = default)
    {
        if (GetItemByRuleGuid(ruleGuid) is not { } item)
            return UnknownItem(ruleGuid);
        if (string.IsNullOrEmpty(json))
            return WorkshopOpResult.Fail("pass property JSON via ?json= or the POST body. Get the current shape from /map_props first.");

        await SetItemPropertiesJson(item, json);
        // Applying values can destroy the item, so its existence is checked again before its
        // record is read.
        return item.Exists()
            ? WorkshopOpResult.Success($"ok ruleGuid={ruleGuid}\n{RecordJson.Write(item.GetJson(), indented: true)}", 1)
            : WorkshopOpResult.Fail("item was destroyed while applying properties.");
    }

    /// <summary>Changes the given settings, and returns all of them.</summary>
    public WorkshopOpResult ApplySceneSettings(string? season, bool? ocean, float? oceanHeight, string? vehicleTypes)
    {
        // Null and empty text both mean "not given". A call without any setting changes nothing
        // and returns the current ones.
        if (!string.IsNullOrEmpty(season))
        {
            if (!TryParse(season, out MapData.Season parsed))
                return WorkshopOpResult.Fail($"unknown season '{season}'. Valid: {string.Join(", ", Enum.GetNames<MapData.Season>())}");
            Season = parsed;
        }

        if (ocean is not null || oceanHeight is not null)
        {
            // A value that is not given keeps its current state, but both are applied together:
            // with only oceanHeight 5, the ocean stays on or off as it was and its height becomes
            // 5.
            SceneInfo.isOceanEnabled = ocean ?? SceneInfo.isOceanEnabled;
            SceneInfo.oceanHeight = oceanHeight ?? SceneInfo.oceanHeight;
            ApplyOceanState(SceneInfo.isOceanEnabled, SceneInfo.oceanHeight);
        }

        if (!string.IsNullOrEmpty(vehicleTypes))
        {
            // Names are collected in a new list that replaces the old one only when all are valid,
            // so "a,b" with an unknown b leaves the vehicle types as they were.
            var types = new List<EMapSupportVehicleType>();
            foreach (string name in vehicleTypes.Split(','))
            {
                if (!TryParse(name.Trim(), out EMapSupportVehicleType type))
                    return WorkshopOpResult.Fail($"unknown vehicle type '{name}'. Valid: {string.Join(", ", Enum.GetNames<EMapSupportVehicleType>())}");
                types.Add(type);
            }

            SceneInfo.mapSupportVehicleTypes = types;
        }

        bool isChange = !string.IsNullOrEmpty(season) || ocean is not null || oceanHeight is not null || !string.IsNullOrEmpty(vehicleTypes);
        return WorkshopOpResult.Success($"{(isChange ? "ok settings updated" : "current scene settings:")}\n{DescribeSettings()}");

        // Enum.TryParse also accepts numbers, even those without a member, such as "999" in a
        // small enum. IsDefined rejects these.
        static bool TryParse<T>(string text, out T value) where T : struct, Enum => Enum.TryParse(text, ignoreCase: true, out value) && Enum.IsDefined(value);
    }

    public WorkshopOpResult SaveMapChecked(string name, bool overwrite)
    {
        if (name.Length == 0)
            return WorkshopOpResult.Fail("pass ?name= for the save.");

        // Intersect keeps the order of TagOrder, whatever order the missing places are found in,
        // and drops places that are not in it.
        eTag[] missing = [.. TagOrder.Intersect(DIYMapSerializationUtil.FindMissingPlaces())];
        if (missing.Length > 0)
        {
            return WorkshopOpResult.Fail(
                $"a map needs all three tag items before saving; missing: {string.Join(", ", missing)}. Find them in /map_catalog (tag assets) and set the tag via /map_set_props.");
        }

        UserDIYMapDataManager store = UserDIYMapDataManager.Instance;
        // Checked before the design is built and written, so a refused call leaves the saved map
        // untouched.
        if (!overwrite && store.FindSaved(name) is not null)
            return WorkshopOpResult.Fail($"'{name}' already exists. Pass overwrite=true to replace it.");

        DIYMapUserDefined design = MakeNamed(name);
        if (!store.TrySave(design, out string? fault))
            return WorkshopOpResult.Fail($"'{name}' cannot be saved: {fault}");

        // Comes after the save, so a failed save does not make the new design the current one.
        SetCurrentDesign(design);
        return WorkshopOpResult.Success($"ok saved '{name}' rules={design.rules.Count}");
    }

    public async Task<WorkshopOpResult> LoadMapByNameAsync(string name, CancellationToken cancellation = default)
    {
        if (!UserDIYMapDataManager.IsValid || UserDIYMapDataManager.Instance.GetUserDefine(name) is not { } design)
        {
            // This branch is also reached when the manager is not there, so it must be tested
            // again before its list is read. At most MaxNamesShown names are listed.
            string saved = UserDIYMapDataManager.IsValid ? string.Join(", ", UserDIYMapDataManager.Instance.Saved.Take(MaxNamesShown).Select(static map => map.Name)) : "<none>";
            return WorkshopOpResult.Fail($"no saved map named '{name}'. Saved: {saved}");
        }

        await LoadMapAsync(design);
        return WorkshopOpResult.Success($"ok loaded '{name}' items={_registeredItems.Count}");
    }

    public async Task<WorkshopOpResult> StartNewMapAsync(CancellationToken cancellation = default)
    {
        // An empty design goes through the same loading as a saved one, which replaces the items
        // on the map.
        await LoadMapAsync(new DIYMapUserDefined());
        return WorkshopOpResult.Success($"ok new map (scene cleared) items={_registeredItems.Count}");
    }

    /// <summary>
    /// Replaces the map with the design in the body. Parsing and the check of the item guids come
    /// before the loading, so a body that fails either leaves the current map in place.
    /// </summary>
    public async Task<WorkshopOpResult> ApplyMapDataAsync(string? body, CancellationToken cancellation = default)
    {
        if (string.IsNullOrEmpty(body))
        {
            return WorkshopOpResult.Fail("POST a full DIYMapUserDefined JSON body: { definedName, season, rules:[{ruleGuid,itemGuid,itemJson}], sceneInfo:{...} }. "
                + "itemJson is a JSON string per asset's json class (see /map_props of a placed item for the shape).");
        }

        DIYMapUserDefined design;
        try
        {
            design = RecordJson.Read<DIYMapUserDefined>(body);
        }
        catch (BadDataException e)
        {
            return WorkshopOpResult.Fail($"failed to parse DIYMapUserDefined JSON: {e.Message}");
        }

        // Each unknown guid is reported once: rules with x, x and y, all unknown, give a count of
        // 2.
        string[] unknown = [.. design.rules.Select(static rule => rule.itemGuid).Distinct().Where(static guid => !DIYMapDataManager.Instance.HasGuid(guid))];
        if (unknown.Length > 0)
            return WorkshopOpResult.Fail($"{unknown.Length} unknown itemGuids (check /map_catalog): {string.Join(", ", unknown)}");

        await LoadMapAsync(design);
        // The two counts have different sources: the rules are those of the design, the items
        // those registered after loading. A difference shows that not every rule became an item.
        return WorkshopOpResult.Success($"ok applied {design.rules.Count} rules (not saved yet; call /map_save) items={_registeredItems.Count}");
    }

    public WorkshopOpResult RebuildNavMesh()
    {
        long start = Stopwatch.GetTimestamp();
        DIYMapCreateUtil.BuildNavigation();
        return WorkshopOpResult.Success($"ok navmesh rebuilt in {Stopwatch.GetElapsedTime(start).TotalSeconds:F2}s");
    }

    public Task<WorkshopOpResult> UndoAsync(CancellationToken cancellation = default) => StepAsync(RollCommand, "ok undo requested", cancellation);
    public Task<WorkshopOpResult> RedoAsync(CancellationToken cancellation = default) => StepAsync(ReDoCommand, "ok redo requested", cancellation);

    /// <summary>
    /// Runs the step and gives it two frames to take effect. The reply is fixed and says
    /// "requested", because the step returns nothing that tells whether there was a command to undo
    /// or redo.
    /// </summary>
    private static async Task<WorkshopOpResult> StepAsync(Action step, string reply, CancellationToken cancellation)
    {
        step();
        await Frame.Next(cancellation);
        await Frame.Next(cancellation);
        return WorkshopOpResult.Success(reply);
    }

    /// <summary>
    /// Returns true only if every guid is found; callers then use the items, and otherwise the
    /// error, which names all misses at once. Empty entries are not dropped: "a,,b" gives three
    /// lookups, the middle one with an empty guid. A guid given twice adds its item twice.
    /// </summary>
    private bool TryResolveItems(string ruleGuids, out List<DIYMapItemComponent> items, out string error)
    {
        (items, error) = ([], "");
        if (ruleGuids.Length == 0)
        {
            error = "pass ?ruleGuids=a,b,c (see /map_items).";
            return false;
        }

        var misses = new List<string>();
        foreach (string guid in ruleGuids.Split(',', StringSplitOptions.TrimEntries))
        {
            if (GetItemByRuleGuid(guid) is { } item)
                items.Add(item);
            else
                misses.Add(guid);
        }

        if (misses.Count > 0)
            error = $"unknown ruleGuids: {string.Join(", ", misses)}. See /map_items.";
        return misses.Count == 0;
    }
}
