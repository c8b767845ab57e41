using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Shows a mode's presets in the form. The player selects and confirms one, and can create, rename and delete presets.</summary>
public sealed class PresetPickerComponent : BattleConfigComponent
{
    private BattlePresetHelper? _presets;

    /// <summary>Called when the player has confirmed; the chosen preset is the active one by then.</summary>
    public Action? OnPresetSelected { get; set; }

    public void Build(BattlePresetHelper presetHelper)
    {
        _presets = presetHelper;
        ctrl.OnConfirmClicked = () => OnPresetSelected?.Invoke();
        ctrl.ClearOptions();
        ctrl.AddSection("SavedPresets");
        ctrl.AddText("PresetHint");
        Panel list = ctrl.AddEmbeddedContainer("preset-list");
        for (int i = 0; i < presetHelper.GetPresetCount(); i++)
            AddRow(list, presetHelper, i);
        ctrl.AddButton("NewPresetHint", "NewPreset", () => ctrl.Dialog.AskName("NewPreset", "", name => Change(() => presetHelper.CreatePreset(name))));
    }

    public void Cleanup()
    {
        _presets = null;
        OnPresetSelected = null;
    }

    private void AddRow(Panel list, BattlePresetHelper presets, int index)
    {
        // The name of the first preset is a text key until the player renames it.
        string stored = presets.GetPresetName(index), name = stored == "Default" ? LocalizationManager.Get("Default") : stored;
        string description = presets.GetPresetDescription(index);
        Control row = ctrl.GetTemplate("tpl-bc-preset")!.CloneInto(list);
        row.Classes.Set("g-selected", index == presets.GetActiveIndex());
        row.Part<TextBlock>("name").Text = name;
        row.Part<TextBlock>("description").Text = description;
        row.Part<TextBlock>("description").IsVisible = description.Length > 0;

        UDocUIUtil.OnClick(row.Part<Control>("choose"), () => Change(() => presets.SetActiveIndex(index)));
        row.Part<Button>("rename").Click += (_, _) => ctrl.Dialog.AskName("Rename", name, text => Change(() => presets.RenamePreset(index, text)));
        row.Part<Button>("describe").Click += (_, _) => ctrl.Dialog.AskText("Description", description, text => Change(() => presets.SetPresetDescription(index, text)));
        Button delete = row.Part<Button>("delete");
        delete.IsEnabled = presets.GetPresetCount() > 1;
        delete.Click += (_, _) => ctrl.Dialog.AskDelete(name, () => Change(() => presets.DeletePreset(index)));
    }

    private void Change(Action change)
    {
        change();
        Build(_presets!);
    }
}
