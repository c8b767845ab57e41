/*
 * Serves the load and save panels of the main overlay while the campaign screen is open. It
 * registers itself in OnActivate and leaves in OnDeactivate; the two buttons only make the panels
 * visible. RefreshLoadList fills two lists in the same order, and the index given to HandleLoad or
 * HandleDelete refers to that result.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Core.Interface;
using HistoricalPreset = Vantrel.Core.CommonData.HistoricalPreset;

namespace Vantrel.Core;

/// <summary>Loads and saves campaigns through the panels of the main overlay.</summary>
public sealed class HistoricalGameModeLoadSaveHandler : HistoricalGameModeUIComponent, ILoadSaveHandler
{
    /// <summary>
    /// Runs parallel to FilterLoadNames, so both must be refilled together.
    /// </summary>
    private readonly List<HistoricalPreset> _filterPresets = [];

    public List<string> FilterLoadNames { get; } = [];

    public override void OnActivate()
    {
        GameMainLoadSaveUIComponent.Instance?.SetLoadSaveUICom(this);
        view.LoadPresetButton.Click += static (_, _) => GameMainLoadSaveUIComponent.LoadVisibility.Set(true);
        view.SavePresetButton.Click += static (_, _) => GameMainLoadSaveUIComponent.SaveVisibility.Set(true);
    }

    public override void OnDeactivate()
    {
        GameMainLoadSaveUIComponent.Instance?.ClearLoadSaveUICom(this);
        base.OnDeactivate();
    }

    public override void BindL10n()
    {
        view.LoadPresetButton.Content = LocalizationManager.Get("Load");
        view.SavePresetButton.Content = LocalizationManager.Get("Save");
    }

    public void RefreshLoadList(FilterLoadName filter)
    {
        _filterPresets.Clear();
        _filterPresets.AddRange(CommonDataManager.Instance.GetHistoricalPresets().Where(preset => filter(preset.presetName)));
        FilterLoadNames.Clear();
        FilterLoadNames.AddRange(_filterPresets.Select(static preset => preset.presetName));
    }

    public void HandleLoad(int index)
    {
        HistoricalPreset preset = _filterPresets[index];
        // The preset is loaded in the callback, not here, and WouldReplaceWork tells the dialog
        // whether current work is at stake.
        GameModeManager.Instance.ReplaceWithConfirmation(LocalizationManager.Format("OpenSaveFile", preset.presetName), () => gameMode.LoadPreset(preset), gameMode.WouldReplaceWork(preset));
    }

    public void HandleDelete(int index) => gameMode.DeletePreset(_filterPresets[index]);
    public void HandleSave(string name) => gameMode.SavePreset(name);

    /// <summary>The campaign's own name, or an unused one for new campaigns and examples of the game.</summary>
    public string GetDefaultSaveName()
    {
        string name = gameMode.CurPreset.Get().presetName;
        // The campaign's own name is returned even if a preset already has it; only names of
        // examples are replaced.
        if (name.Length > 0 && !ExampleCampaigns.Load().Exists(example => example.presetName == name))
            return name;

        name = name.Length > 0 ? name : LocalizationManager.Get("HistoricalPreset");
        string free = name;
        // If "Alpha" and "Alpha 2" exist, the loop tries both and returns "Alpha 3". An unused
        // name is returned without a number.
        for (int i = 2; HistoricalGameMode.FindPresetIndex(CommonDataManager.Instance.GetHistoricalPresets(), free) >= 0; i++)
            free = $"{name} {i}";
        return free;
    }

    public void HandleOnSaveVisibilityChanged(bool visible) { }
    public void HandleOnLoadVisibilityChanged(bool visible) { }
}
