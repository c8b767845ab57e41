/*
 * Registers two console commands that try to load the model of each listed workshop part or map
 * item and log the result. Both reduce their list to name, GUID and URI and pass it to one shared
 * loop.
 */
namespace Vantrel.Core;

// Finds parts and map items whose models do not load.
public sealed partial class ConsoleCommandManager
{
    private void AddWorkshopCommands()
    {
        // The list is read inside the lambda, so parts added after registration are checked too.
        GameLog.AddCommand(CommandScope.NoGameMode, "DebugDIY", "调试，加载所有 DIY 模型，检查是否存在无法加载资源。 Debug for checking null diy prefab",
            () => ValidateAsync("DIYData", DIYDataManager.Instance.datas.Select(static part => ($"{part.Name} {part.GetDisplayName()}", part.itemGUID, part.ABLoadUri))).Forget("Validating the parts"));
        GameLog.AddCommand(CommandScope.NoGameMode, "DebugMapDIY", "调试，加载所有 DIY Map 模型，检查是否存在无法加载资源。 Debug for checking null diy map prefab",
            () => ValidateAsync("DIYMapData", DIYMapDataManager.Instance.GetAllDataList().Select(static item => (item.GetDisplayName(), item.itemGUID, item.ABLoadUri))).Forget("Validating the map items"));
    }

    /// <summary>
    /// Loads one model at a time: each handle is disposed before the next load starts, so handles
    /// don't pile up over a long list.
    /// </summary>
    private static async Task ValidateAsync(string kind, IEnumerable<(string Name, string Guid, string Uri)> models)
    {
        // Copy the list, since packages may be added while the command runs.
        foreach ((string name, string guid, string uri) in models.ToArray())
        {
            using IAssetHandle<SceneObject>? model = await AssetSys.LoadAsync<SceneObject>(uri, new LoadOptions { RetentionOverride = Retention.Immediate });
            // A null handle counts as a failure; `using` accepts null, so the loop goes on to the
            // next model.
            if (model is null)
                GameLog.Error(LogModule.Resource, $"Failed to validate {kind} : {name} {guid}");
            else
                GameLog.Info(LogModule.Resource, $"Validate succeed for {name}");
        }
    }
}
