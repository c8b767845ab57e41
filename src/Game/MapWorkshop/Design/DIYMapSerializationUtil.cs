using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Thrown if a point that battles need is missing on the map.</summary>
public sealed class DIYMapSerializationTagException(eTag tag) : Exception($"Can not seralize map due to missing tag:{tag}")
{
    public eTag Tag => tag;
}

/// <summary>Builds the scene of a design, and makes a design from the scene.</summary>
[LuaApi]
public static class DIYMapSerializationUtil
{
    /// <summary>Points that a battle needs. The exception names the first missing one.</summary>
    internal static readonly eTag[] NeededTags = [eTag.TeamBStartPoint, eTag.TeamAStartPoint, eTag.PatorlPoint];

    /// <summary>The design of everything that stands in the scene. The player is told which start and patrol points are missing.</summary>
    /// <param name="existingGuid">Empty for a new one.</param>
    /// <param name="definedName">The design's name.</param>
    /// <param name="left">Items that could not be made when the design was loaded. They stay in the design.</param>
    public static DIYMapUserDefined SerializeCurrentScene(string definedName, string existingGuid, DIYMapUserDefined? left = null)
    {
        if (FindMissingPlaces() is { Length: > 0 } missing)
        {
            GameDialog.Tell(Describe(missing));
            throw new DIYMapSerializationTagException(missing[0]);
        }

        return GatherScene(definedName, existingGuid, left);
    }

    /// <summary>Creates the design of the scene without checking for missing points.</summary>
    internal static DIYMapUserDefined GatherScene(string definedName, string existingGuid, DIYMapUserDefined? left)
    {
        var design = new DIYMapUserDefined { guid = existingGuid.Length > 0 ? existingGuid : Guid.NewGuid().ToString("n"), definedName = definedName };
        foreach (DIYMapItemComponent item in Items())
        {
            if (!design.extraInfos.Exists(info => info.itemGuid == item.GetItemGuid()))
                design.extraInfos.Add(Summarize(item));
            item.SerializeProperty();
            design.rules.Add(new DIYMapUserDefined.Rule { ruleGuid = item.ruleGuid, itemGuid = item.GetItemGuid(), itemJson = RecordJson.Write(item.GetJson()) });
        }

        design.rules.AddRange(left?.rules ?? []);
        design.extraInfos.AddRange(left?.extraInfos.Where(info => !design.extraInfos.Exists(known => known.itemGuid == info.itemGuid)) ?? []);
        return design;
    }

    /// <summary>The points that a battle needs and the map lacks.</summary>
    internal static eTag[] FindMissingPlaces() => [.. NeededTags.Except(Items().Select(static item => item.GetJson()).OfType<DIYMapTagItemComponentJson>().Select(static point => point.tag))];

    /// <summary>The message that tells the player what the map still needs.</summary>
    /// <param name="others">Keys of the names of what it needs besides places. They are listed first.</param>
    internal static string Describe(eTag[] missing, params string[] others) =>
        LocalizationManager.Format("MapPlacesMissing", LocalizationManager.List([.. others.Concat(missing.Order().Select(static tag => tag.GetNameKey())).Select(LocalizationManager.Get)]));

    /// <summary>Starts to make all items, and does not wait until they are complete.</summary>
    public static void DeserializeToCurrentScene(DIYMapUserDefined design, bool isRuntimeMode)
    {
        foreach (DIYMapUserDefined.Rule rule in design.rules)
        {
            NameRule(rule);
            DIYMapCreateUtil.AsyncCreateData(rule, isRuntimeMode, onLoaded: null);
        }
    }

    /// <summary>Makes the whole map: creates the items, and works out where bots can drive.</summary>
    /// <param name="progress">Gets the number of finished items, and the number of all items.</param>
    /// <returns>The items that could not be made.</returns>
    public static async Task<DIYMapUserDefined> AsyncDeserializeToCurrentScene(DIYMapUserDefined design, Action<int, int>? progress, bool isRuntimeMode)
    {
        var failed = new HashSet<DIYMapUserDefined.Rule>();
        BaseGameMode? mode = GameModeManager.Instance.GetGameMode();
        int done = 0;
        foreach (DIYMapUserDefined.Rule rule in design.rules)
        {
            NameRule(rule);
            DIYMapCreateUtil.AsyncCreateData(rule, isRuntimeMode, item => Settle(rule, item));
        }

        await Frame.Until(() => done == design.rules.Count);
        await Frame.Next();
        if (!isRuntimeMode && GameModeManager.Instance.GetGameMode() != mode)
            throw new OperationCanceledException("The player has left the map's workshop");

        Finish(isRuntimeMode);
        if (isRuntimeMode)
        {
            DIYMapCreateUtil.BuildSeaFloor();
            await PlantBatcher.GatherAsync(Items().OfType<DIYMapPropItemComponent>());
        }

        // Leave out failed items that are in the scene nevertheless: only the landscape that they load is missing.
        HashSet<string> standing = [.. Items().Select(static item => item.ruleGuid)];
        return CollectUnavailable(design, design.rules.FindAll(rule => failed.Contains(rule) && !standing.Contains(rule.ruleGuid)));

        // Counts failed items as done, too, or the loading would never end.
        void Settle(DIYMapUserDefined.Rule rule, SceneObject? item)
        {
            if (item is null)
                failed.Add(rule);
            done++;
            progress?.Invoke(done, design.rules.Count);
        }
    }

    /// <summary>Tells the player which items could not be created, and which landscapes are missing.</summary>
    internal static bool ReportMissing(DIYMapUserDefined left)
    {
        string[] missing = [.. left.extraInfos.Select(static info => info.itemName), .. Items().OfType<DIYMapSubSceneComponent>().Select(static landscape => landscape.MissingMap).OfType<string>()];
        if (missing.Length > 0)
            GameDialog.Tell(LocalizationManager.Format("MapItemsMissing", LocalizationManager.List(missing)));
        return missing.Length > 0;
    }

    /// <summary>Removes all items, together with their effects on fog and light.</summary>
    public static void CleanScene()
    {
        DIYMapCreateUtil.CancelPending();
        foreach (DIYMapItemComponent item in Items(inactive: true))
        {
            // Deactivate the old item at once, so that new items do not find it.
            item.Object.Active = false;
            item.Object.Destroy();
        }

        SceneAtmosphere.Relight();
    }

    private static DIYMapUserDefined CollectUnavailable(DIYMapUserDefined design, List<DIYMapUserDefined.Rule> rules)
    {
        var left = new DIYMapUserDefined { rules = rules };
        foreach (string itemGuid in rules.Select(static rule => rule.itemGuid).Distinct())
        {
            MapItemExtraInfo info = design.extraInfos.Find(info => info.itemGuid == itemGuid)
                ?? new MapItemExtraInfo { itemGuid = itemGuid, itemName = DIYMapDataManager.Instance.GetData(itemGuid)?.GetDisplayName() ?? itemGuid };
            GameLog.Error(LogModule.DIY, $"丢失文件. 名称: {info.itemName} GUID: {info.itemGuid}");
            left.extraInfos.Add(info);
        }

        return left;
    }

    private static void Finish(bool isRuntimeMode)
    {
        List<DIYMapItemComponent> items = Items();

        // If their landscape is missing, do not snap items to the ground: they would move to other ground, and be saved there.
        bool hasGround = isRuntimeMode || !items.OfType<DIYMapSubSceneComponent>().Any(static landscape => landscape.MissingMap is not null);
        if (hasGround)
        {
            foreach (DIYMapPropItemComponent prop in items.OfType<DIYMapPropItemComponent>().Where(static prop => prop.isSnapTerrain()))
                prop.SnapTerrain();
        }

        DIYMapCreateUtil.BuildNavigation();
        if (hasGround)
        {
            foreach (DIYMapTagItemComponent point in items.OfType<DIYMapTagItemComponent>().Where(static point => point.isBakeNavPoint()))
                point.BuildNavigation(isBuildNav: false);
        }

        items.ForEach(static item => item.OnSceneLoaded());
    }

    private static List<DIYMapItemComponent> Items(bool inactive = false)
    {
        List<DIYMapItemComponent> items = Scene.Collect<DIYMapItemComponent>(inactive);
        items.Sort(DIYMapItemComponent.ByOrder);
        return items;
    }

    private static void NameRule(DIYMapUserDefined.Rule rule)
    {
        if (rule.ruleGuid.Length == 0)
            rule.ruleGuid = Guid.NewGuid().ToString("n");
    }

    private static MapItemExtraInfo Summarize(DIYMapItemComponent item) => new()
    {
        itemGuid = item.GetItemGuid(),
        itemName = item.GetDisplayName(),
        jsonType = item.GetJsonType(),
        boundsCenter = new SerializeVector3(item.GetWorldBoundsCenter()),
        boundsSize = new SerializeVector3(item.GetWorldBoundsSize())
    };
}
