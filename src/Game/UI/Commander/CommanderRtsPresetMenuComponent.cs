/*
 * Connects the preset menu to the game mode, which does the saving, loading and deleting. Opening
 * and closing go through SetMenuOpen, so that the panel, the root's class and the button's
 * highlight agree. RefreshPresets reads the current map's presets into _presets and rebuilds the
 * list from them; it runs after a save, after a delete and when texts are bound. The handlers of a
 * row hold the preset it was built for.
 */
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Deployment presets for this map: save, load, delete.</summary>
public sealed class CommanderRtsPresetMenuComponent : CommanderRtsComponent
{
    private readonly List<CommonData.CommanderPreset> _presets = [];

    /// <summary>
    /// Computed from _presets on every read, so the list must be refreshed first for a new name to
    /// count.
    /// </summary>
    private string DefaultName => NameOf(CampaignDocumentUtility.FreeNumber(_presets.Select(static preset => preset.presetName), NameOf));

    public override void OnActivate()
    {
        view.PresetList.ItemTemplate = new FuncDataTemplate<CommonData.CommanderPreset?>((preset, _) => preset is null ? null : BuildRow(preset));
        view.PresetMenuButton.Click += (_, _) => SetMenuOpen(!view.PresetMenu.IsVisible);
        view.SavePresetButton.Click += (_, _) => Save();
        view.PresetMenu.Part<Button>("preset-close-button").Click += (_, _) => SetMenuOpen(false);
        UDocUIUtil.OnClick(view.PresetMenu.Part<Control>("preset-scrim"), () => SetMenuOpen(false));
        SetMenuOpen(false);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // Starting the battle or taking control of a unit must not leave the menu and its root
        // class behind.
        Watch(gameMode.CurrentStage, () => SetMenuOpen(false));
        Watch(gameMode.ActedPawn, () => SetMenuOpen(false));
    }

    public override void BindL10n()
    {
        view.PresetSaveSectionLabel.Text = $"{LocalizationManager.Get("Save")} · {LocalizationManager.Get("CommanderPreset")}";
        RefreshPresets();
    }

    private static string NameOf(int number) => $"{LocalizationManager.Get("CommanderPreset")} {number}";

    private void SetMenuOpen(bool open)
    {
        view.PresetMenu.IsVisible = open;
        view.Root.Classes.Set("cm-root--preset-open", open);
        view.PresetMenuButton.Classes.Set("g-selected", open);
        if (!open)
            return;

        // Text the player has typed survives closing and reopening; only an empty or blank field
        // gets the default name.
        if (string.IsNullOrWhiteSpace(view.PresetNameField.Text))
            view.PresetNameField.SetQuietly(DefaultName);
    }

    private void RefreshPresets()
    {
        gameMode.GetCurrentMapPresets(_presets);
        // A new array each time: assigning the same list instance again would not count as a
        // change of ItemsSource, and the old rows would stay.
        view.PresetList.ItemsSource = _presets.ToArray();
        view.PresetList.IsVisible = _presets.Count > 0;
        view.PresetEmptyLabel.IsVisible = _presets.Count == 0;
        view.PresetCountLabel.Text = view.PresetMenu.Part<TextBlock>("preset-count").Text = $"{_presets.Count}";
    }

    private Control BuildRow(CommonData.CommanderPreset preset)
    {
        Control row = RootUI.GetTemplate("tpl-commander-preset-item")!.Clone();
        row.Part<TextBlock>("preset-name").Text = preset.presetName;
        row.Part<Button>("preset-load-button").Click += (_, _) =>
            GameModeManager.Instance.ReplaceWithConfirmation(LocalizationManager.Format("OpenSaveFile", preset.presetName), () =>
            {
                gameMode.LoadPreset(preset);
                SetMenuOpen(false);
            });
        row.Part<Button>("preset-delete-button").Click += (_, _) => AskToDelete(preset);
        return row;
    }

    private void Save()
    {
        gameMode.SavePreset(view.PresetNameField.Text);
        // Comes before DefaultName is read, so that the preset just saved is among the names to
        // avoid.
        RefreshPresets();
        view.PresetNameField.SetQuietly(DefaultName);
    }

    private void AskToDelete(CommonData.CommanderPreset preset) => GameDialog.Ask(LocalizationManager.Format("ConfirmDeleteSave", preset.presetName), () =>
    {
        gameMode.DeletePreset(preset);
        RefreshPresets();
    }, AliveToken);
}
