using Vantrel.Core.GameMode;
using static Vantrel.Core.VehicleDIYSettingKeys;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Settings of the workshop, and the export of designs.</summary>
public sealed partial class VehicleWorkshopSettingUIComponent : VehicleWorkshopFormUIComponent
{
    /// <summary>Debounce: after this time without movement, the slider counts as released.</summary>
    private const float DebounceSeconds = 0.3f;

    private MapData[] _diyMaps = [];
    private int _transparencyChanges;

    protected override string Title => "Setting";

    public override void OnActivate() => _diyMaps = [.. MapDataManager.Instance.GetMapList(MapData.Mode.VehicleDIY)];

    public void OpenSetting() => Open();

    protected override void BuildOptions(BattleConfigCtrl form)
    {
        form.AddSection("Misc");
        if (BuildSetting.Get("LinkManual") is { Length: > 0 } manual)
            form.AddButton("BasicTutorial", "Visit", () => WebViewManager.Instance.OpenURL(manual));

        AddNumber(form, "SlotScale", SlotScale, 1, 0.1f, 3);
        AddNumber(form, "AxisScale", AxisScale, 1, 0.1f, 5);
        AddNumber(form, "CameraMoveScale", CameraMoveScale, 1, 0.1f, 10);
        AddNumber(form, "DragSensitivity", DragSensitivity, 1, 0.1f, 10);
        AddSwitch(form, "EnableGrid", EnableGrid);
        AddNumber(form, "GridAlpha", GridAlpha, 1, 0.1f, 5);
        AddNumber(form, "GridOffset", GridOffset, 0, 0, 5);
        AddSwitch(form, "EnableHierarchy", EnableHierarchy);
        AddSwitch(form, "SelectionOutline", SelectionOutline);
        AddSwitch(form, "ClickForPick", ClickForPick);
        AddSwitch(form, "AutoSelectPastedObject", AutoSelectPastedObject);
        AddSwitch(form, "SymmetryWithScale", SymmetryWithScale, fallback: false);
        AddNumber(form, "HitBoxTransparency", HitBoxTransparency, 0.3f, 0, 1, () => RebuildPlatesAsync().Forget("plates of another transparency"));
        form.AddDropdown("BackgroundMap", VehicleDIYGameMode.GetScene(out _)?.GetDisplayName() ?? "", [.. _diyMaps.Select(static map => map.GetDisplayName())], ChooseMap);
        AddSwitch(form, "SceneVisibility", SceneVisibility, saved: gameMode.RefreshSceneVisibility);

        form.AddSection("Share");
        form.AddButton("ExportPackage", "Export", () => DIYDataPackageManager.Instance.ExportUserDefine(gameMode.CreateExportCopy()).Forget("a package of a design"));
        AddShareRows(form);
    }

    private void AddNumber(BattleConfigCtrl form, string label, string key, float fallback, float min, float max, Action? saved = null) =>
        form.AddSlider(label, Get(key, fallback), min, max, wholeNumbers: false, value => Save(() => StorageAPI.SetNumberValue(Group, key, value), saved));

    private void AddSwitch(BattleConfigCtrl form, string label, string key, bool fallback = true, Action? saved = null) =>
        form.AddToggle(label, Get(key, fallback), isOn => Save(() => StorageAPI.SetBooleanValue(Group, key, isOn), saved));

    /// <summary>Applies the new transparency. Waits until the slider rests, as all parts have to be rebuilt.</summary>
    private async Task RebuildPlatesAsync()
    {
        int change = ++_transparencyChanges;
        await Frame.DelayReal(DebounceSeconds, AliveToken);
        if (change == _transparencyChanges)
            await gameMode.AsyncApplyRuleChanges(isIncrement: false);
    }

    private void ChooseMap(string name)
    {
        if (Array.Find(_diyMaps, map => map.GetDisplayName() == name) is not { } chosen)
            return;

        Save(() => StorageAPI.SetStringValue(Group, BackgroundMap, chosen.guid));
        GameDialog.ShowToast(LocalizationManager.Get("BackgroundMapChangedPop"));
    }

    private void Save(Action store, Action? saved = null)
    {
        store();
        StorageAPI.SaveStorage();
        gameMode.RaiseOptionsSaved();
        saved?.Invoke();
    }
}
