using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The rules of battles without a network, a row each. Every change is saved and holds at once.</summary>
public sealed class ModeSelectSettingsComponent : UIChildComponent
{
    private ModeSelectPanel_ViewBinding View => (ModeSelectPanel_ViewBinding)RootUI.ViewResource;

    public override void BindL10n() => RefreshSettings();

    public void RefreshSettings()
    {
        GameModeSetting rules = CommonDataManager.Instance.GetGameModeSetting();
        View.SettingsList.Children.Clear();
        AddSlider("RepairTimeCoff", rules.repairTimeCoff, 0.1f, 5, isWhole: false, value => rules.repairTimeCoff = value);
        AddOptionToggle("ShellStrength", rules.shellStrength, value => rules.shellStrength = value);
        AddOptionToggle("AllowAutoAim", rules.allowAutoAim, value => rules.allowAutoAim = value);
        AddOptionToggle("MoonGravity", rules.isMoonGravity, value => rules.isMoonGravity = value);
        if (!GameDataManager.isNonMultiPlayerLib)
            AddSlider("MaxMultiPlayerCount", rules.maxMultiPlayerCount, 2, 30, isWhole: true, value => rules.maxMultiPlayerCount = (int)value);
        AddOptionToggle("DisplayPenetration", rules.displayPenetration, value => rules.displayPenetration = value);
        AddOptionToggle("DispersionMode", rules.dispersionMode, value =>
        {
            rules.dispersionMode = value;
            RefreshSettings();
        });

        // Where shots scatter there are no other ways to measure the range.
        if (!rules.dispersionMode.ToBool())
            AddOptionToggle("RangeFinder", rules.rangeFinder, value => rules.rangeFinder = value);
        AddOptionToggle("ZoomRatio", rules.zoomRatio, value => rules.zoomRatio = value);
        AddOptionToggle("BotSmoke", rules.botSmoke, value => rules.botSmoke = value);
    }

    private static void Save()
    {
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
        CommonDataManager.Instance.SaveStorage();
    }

    private void AddSlider(string label, float value, float lowest, float highest, bool isWhole, Action<float> change)
    {
        Control row = AddRow("tpl-slider-row", label);
        SliderField slider = UDocUIUtil.FindElement<SliderField>(row, "row-slider")!;
        TextBlock text = UDocUIUtil.FindElement<TextBlock>(row, "row-value")!;
        string format = isWhole ? "0" : "0.0";
        slider.Minimum = lowest;
        slider.Maximum = highest;
        slider.SetQuietly(value);
        text.Text = value.ToString(format, CultureInfo.InvariantCulture);
        slider.Changed += moved =>
        {
            float rounded = isWhole ? MathF.Round(moved) : moved;
            slider.SetQuietly(rounded);
            text.Text = rounded.ToString(format, CultureInfo.InvariantCulture);
            change(rounded);
            Save();
        };
    }

    private void AddOptionToggle<T>(string label, T value, Action<T> change) where T : struct, Enum
    {
        T[] options = Enum.GetValues<T>();
        Panel wrap = UDocUIUtil.FindElement<Panel>(AddRow("tpl-option-toggle-row", label), "row-toggle-wrap")!;
        string[] texts = [.. options.Select(static option => LocalizationManager.Get(option.ToString()))];
        UdocPickerBuilder.BuildPicker(wrap, RootUI.GetTemplate, texts, Math.Max(0, Array.IndexOf(options, value)), chosen =>
        {
            change(options[chosen]);
            Save();
        });
    }

    private Control AddRow(string template, string label)
    {
        Control row = RootUI.GetTemplate(template)!.CloneInto(View.SettingsList);
        UDocUIUtil.FindElement<TextBlock>(row, "row-label")!.Text = LocalizationManager.Get(label);
        return row;
    }
}
