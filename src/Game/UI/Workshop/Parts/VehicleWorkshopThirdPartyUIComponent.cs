using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>
/// Imports a model file into a part, and reloads it when the file changes (hot reload). Watches only files that the player has imported: a
/// design by someone else may contain any path.
/// </summary>
public sealed class VehicleWorkshopThirdPartyUIComponent : VehicleWorkshopUIComponent, IInspectorFeatureModule
{
    private const float ToastMs = 4000, PollInterval = 0.5f;

    /// <summary>Number of imported files to remember: only these may be watched. The newest replaces the oldest.</summary>
    private const int MaxWatchedPaths = 100;

    /// <summary>
    /// State of each part's file at the last automatic import, or when first seen. A file exported while another part is
    /// selected is imported when its own part is selected again.
    /// </summary>
    private readonly Dictionary<(string RuleGuid, string Path), (DateTime Written, long Length)> _importedStamps = [];

    /// <summary>The part for which WatchFileAsync runs.</summary>
    private DIYUserDefined.Rule? _watched;

    private static string[] ChosenPaths => VehicleDIYSettingKeys.Get<string[]>(VehicleDIYSettingKeys.ModelPaths, []);

    public void RefreshPickedRule(DIYBaseData? part, DIYUserCustomizeBaseProperty? properties)
    {
        DIYUserDefined.Rule? rule = part is DIYThirdPartyData && !GameDataManager.isMobile ? gameMode.CurPickedRule.Get()?.Rule : null;
        if (rule == _watched)
            return;

        _watched = rule;
        if (rule is not null)
            WatchFileAsync(rule).Forget("following a model file");
    }

    public void DrawRuleRows(DIYBaseData part, DIYUserCustomizeBaseProperty properties)
    {
        if (part is not DIYThirdPartyData || properties is not DIYUserCustomizeThirdPartyProperty model || gameMode.CurPickedRule.Get()?.Rule is not { } rule)
            return;

        VehicleWorkshopInspectorUIComponent inspector = Entity.Get<VehicleWorkshopInspectorUIComponent>()!;
        if (!GameDataManager.isMobile)
            inspector.DrawAction("PickFile", () => AsyncPickFile(rule).Forget("choosing a model"));
        inspector.DrawAction("ImportMesh", () => AsyncImportModel(rule, model.modelPath.GetValue(), isManual: true).Forget("importing a model"));
        inspector.EndActionRows();
    }

    /// <summary>
    /// Imports a model as a single undo step for path and mesh. The part keeps its old model if the file is incomplete or invalid.
    /// </summary>
    /// <param name="rule">The target part, even if another one is selected by the time the file is read.</param>
    /// <param name="isManual">Whether the player has requested the import, and waits for it.</param>
    /// <returns>False if the file could not be read, as another program may still be writing it.</returns>
    public async Task<bool> AsyncImportModel(DIYUserDefined.Rule rule, string path, bool isManual)
    {
        byte[]? bytes = await DIYThirdPartyData.AsyncImportMesh(path);
        GltfImport? imported = bytes is null ? null : await GltfManager.Instance.AsyncImport(bytes);
        if (AliveToken.IsCancellationRequested || gameMode.GetRule(rule.ruleGuid) != rule || (bytes is null && !isManual))
            return bytes is not null;

        if (imported is null)
        {
            GameLog.Error(LogModule.UI, $"Failed to import mesh from path: {path}");
            if (isManual)
                GameDialog.ShowToast(LocalizationManager.Format(GltfManager.Instance.GetRefusalKey(bytes), Path.GetFileName(path)), ToastMs);
            return bytes is not null;
        }

        if (gameMode.GetBinding(rule.ruleGuid)?.reference is DIYThirdPartyReference part && !part.HasRoomFor(imported))
        {
            GameDialog.ShowToast(LocalizationManager.Format("ModelPicturesTooLarge", Path.GetFileName(path)), ToastMs);
            return true;
        }

        RememberPath(path);
        bool isSameFile = rule.GetCustomProperties(out DIYUserCustomizeThirdPartyProperty? known) && known.modelPath.GetValue() == path;
        if ((rule.TryGetCustomBuffer(out byte[]? before) && before.AsSpan().SequenceEqual(bytes) && isSameFile) || !gameMode.HasRoomFor(bytes!.Length - (before?.Length ?? 0)))
            return true;

        var command = new VehicleDIYParameterCommand([rule]);
        if (VehicleDIYSubObjects.TryGetProperties(rule, out DIYUserCustomizeBaseProperty? properties) && properties is DIYUserCustomizeThirdPartyProperty model)
        {
            model.modelPath.SetValue(path);
            rule.SetCustomProperties(model);
        }

        rule.SetCustomBuffer(bytes);
        command.RefreshTargetProperties();
        gameMode.ExecuteCommand(command, isReDo: false);
        gameMode.SetDirty();
        Entity.Get<VehicleWorkshopInspectorUIComponent>()!.RefreshInspector();
        return true;
    }

    private static void RememberPath(string path)
    {
        if (ChosenPaths is var known && known.Contains(path))
            return;

        CommonDataManager.Instance.SetPropertyValue<string[]>(VehicleDIYSettingKeys.Group, VehicleDIYSettingKeys.ModelPaths, [.. known.TakeLast(MaxWatchedPaths - 1), path]);
        CommonDataManager.Instance.SaveStorage();
    }

    private static (DateTime Written, long Length) GetFileStamp(string path) => new FileInfo(path) is { Exists: true } file ? (file.LastWriteTimeUtc, file.Length) : default;

    private async Task AsyncPickFile(DIYUserDefined.Rule rule)
    {
        var options = new FileDialogOptions(LocalizationManager.Get("PickFile")) { Filters = [("GLB", "glb")] };
        IDisplay display = SceneHost.Current.Service<DisplayService>().Display;
        WindowMode mode = display.Mode;

        // Many Windows drivers show no other window over a full-screen one, which would hide the file dialog.
        bool hidesChooser = OperatingSystem.IsWindows() && mode is WindowMode.Borderless or WindowMode.Exclusive;
        if (hidesChooser)
            display.Mode = WindowMode.Windowed;
        string? path = await display.PickFile(options);
        if (hidesChooser)
            display.Mode = mode;
        if (path is { Length: > 0 })
            await AsyncImportModel(rule, path, isManual: true);
    }

    /// <summary>Polls the file, and imports it again once it has stopped changing.</summary>
    private async Task WatchFileAsync(DIYUserDefined.Rule rule)
    {
        (DateTime, long) last = default;
        while (_watched == rule && !AliveToken.IsCancellationRequested)
        {
            await Frame.DelayReal(PollInterval, AliveToken);
            if (!rule.GetCustomProperties(out DIYUserCustomizeThirdPartyProperty? model) || !model.liveLink.isEnabled || !ChosenPaths.Contains(model.modelPath.GetValue()))
                continue;

            string path = model.modelPath.GetValue();
            (DateTime, long) now = await Work.Run(() => GetFileStamp(path));
            _importedStamps.TryAdd((rule.ruleGuid, path), now);
            if (now == last && now != _importedStamps[(rule.ruleGuid, path)] && now != default && await AsyncImportModel(rule, path, isManual: false))
            {
                _importedStamps[(rule.ruleGuid, path)] = now;
                GameLog.Info(LogModule.UI, $"Reimport model for {path} due to file changes");
            }

            last = now;
        }
    }
}
