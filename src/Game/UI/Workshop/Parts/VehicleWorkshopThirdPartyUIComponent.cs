using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>
/// Brings a model file into a part, and follows the file while the player works on it. Only files that the player has chosen are
/// followed: a design from someone else may name any path.
/// </summary>
public sealed class VehicleWorkshopThirdPartyUIComponent : VehicleWorkshopUIComponent, IInspectorFeatureModule
{
    private const float ToastMs = 4000, PollInterval = 0.5f;

    /// <summary>Of the files that the player has chosen, so many of the latest are followed.</summary>
    private const int MaxWatchedPaths = 100;

    /// <summary>Each part's file as it was taken last, or found first. What is exported while another part is picked comes as soon as its own is picked again.</summary>
    private readonly Dictionary<(string RuleGuid, string Path), (DateTime Written, long Length)> _importedStamps = [];

    /// <summary>The part whose file is followed.</summary>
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

    /// <summary>The part keeps its old model unless the file holds a whole new one. Path and model change in one step.</summary>
    /// <param name="rule">The part, whatever is picked by the time the file is read.</param>
    /// <param name="path">The file.</param>
    /// <param name="isManual">The player waits for it.</param>
    /// <returns>False if the file could not be read: whoever writes it may still hold it.</returns>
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

        // Many drivers for Windows show no other window over a picture that fills the screen, so nobody would see the chooser.
        bool hidesChooser = OperatingSystem.IsWindows() && mode is WindowMode.Borderless or WindowMode.Exclusive;
        if (hidesChooser)
            display.Mode = WindowMode.Windowed;
        string? path = await display.PickFile(options);
        if (hidesChooser)
            display.Mode = mode;
        if (path is { Length: > 0 })
            await AsyncImportModel(rule, path, isManual: true);
    }

    /// <summary>Takes a file anew once nobody has written to it for a moment.</summary>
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
