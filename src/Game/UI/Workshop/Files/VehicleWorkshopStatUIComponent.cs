namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Form for the properties of the whole design: description, rank, hit points, nation, spawn point.</summary>
public sealed class VehicleWorkshopStatUIComponent : VehicleWorkshopFormUIComponent
{
    private const int MinHp = 10, MaxHp = 10000;

    protected override string Title => "Stat";

    public void OpenStat() => Open();

    protected override void BuildOptions(BattleConfigCtrl form)
    {
        DIYUserDefined design = gameMode.CurUserDefined.Get();
        form.AddSection("Stat");
        AddFileRows(form, design);
        form.AddTextField("Description", design.description, text => Change(() => design.description = text));
        form.AddText($"Guid: {design.GetLoadGuid()}");
        form.AddToggle("IsApplyParentScale", design.isApplyParentScale, isOn =>
        {
            Change(() => design.isApplyParentScale = isOn);
            gameMode.AsyncApplyRuleChanges(isIncrement: false).Forget("parts keep their size");
        });

        // Overrides of rank and hit points start with the current value, within the range of the slider.
        form.AddToggle("IsRankOverride", design.isRankOverride, isOn => ChangeRows(() =>
            (design.overrideRank, design.isRankOverride) = (Math.Max(design.GetRank(), VehicleInfoManager.MinRank), isOn)));
        if (design.isRankOverride)
            form.AddSlider("OverrideRank", design.GetRank(), VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank, wholeNumbers: true, rank => Change(() => design.overrideRank = (int)rank));

        form.AddToggle("IsHPOverride", design.isHPOverride, isOn => ChangeRows(() =>
            (design.overrideHP, design.isHPOverride) = (Math.Clamp(design.GetHp(), MinHp, MaxHp), isOn)));
        if (design.isHPOverride)
            form.AddSlider("OverrideHP", design.GetHp(), MinHp, MaxHp, wholeNumbers: true, hp => Change(() => design.overrideHP = (int)hp));

        form.AddToggle("IsNationOverride", design.isIsoNationOverride, isOn => ChangeRows(() => design.isIsoNationOverride = isOn));
        if (design.isIsoNationOverride)
            AddChoice(form, "NationOverride", design.overrideIsoNation, NationTypeExtension.GetDisplayName, nation => design.overrideIsoNation = nation);

        form.AddToggle("IsModuleDisabled", design.isModuleDisabled, isOn => Change(() => design.isModuleDisabled = isOn));
        AddChoice(form, "SpawnPointType", design.preferSpawnPointType, static type => LocalizationManager.Get($"SpawnPointType_{type}"), type => design.preferSpawnPointType = type);
    }

    private void AddFileRows(BattleConfigCtrl form, DIYUserDefined design)
    {
        if (!UserDIYDataManager.IsValid || UserDIYDataManager.Instance.GetYamlVehicleInfo(design.definedName) is not { } saved)
            return;

        string path = Path.GetFullPath(saved.yamlFilePath);
        form.AddButton(ScreenshotSaver.RedactUserName(LocalizationManager.Format("FileSavedPath", path)), "Copy", () => Display.Clipboard = path);

        // Offer a text editor for text files only. It would corrupt designs with meshes or models, which are binary files.
        if (!GameDataManager.isMobile && saved.IsText())
            form.AddButton("OpenFileInSystem", "Edit", () => GameDialog.Ask(LocalizationManager.Get("PopupFileEditCaution"), () => Display.OpenPage(new Uri(path)), AliveToken));
    }

    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;

    private void AddChoice<T>(BattleConfigCtrl form, string label, T current, Func<T, string> nameOf, Action<T> choose) where T : struct, Enum
    {
        T[] values = Enum.GetValues<T>();
        string[] names = [.. values.Select(nameOf)];
        form.AddDropdown(label, nameOf(current), names, name => Change(() => choose(values[Array.IndexOf(names, name)])));
    }

    private void Change(Action change)
    {
        change();
        gameMode.SetDirty();
    }

    private void ChangeRows(Action change)
    {
        Change(change);
        RefreshOptions();
    }
}
