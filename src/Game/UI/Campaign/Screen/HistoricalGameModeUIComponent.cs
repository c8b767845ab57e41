using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>A part of the campaign's screen.</summary>
public abstract class HistoricalGameModeUIComponent : UIChildComponent<HistoricalGameModeUICtrl, HistoricalGameMode_ViewBinding>
{
    protected const string SelectedClass = "g-selected";
    protected HistoricalGameMode gameMode => ctrl.GameMode;

    /// <summary>State that the editor's panels share. Not available while the player takes over a vehicle.</summary>
    protected HistoricalCampaignEditorContext Context => ctrl.EditorContext!;

    protected static void SetVisible(Control? element, bool visible) => UDocUIUtil.SetVisible(element, visible);
    protected static void ShowToast(string key) => GameDialog.ShowToast(LocalizationManager.Get(key));

    /// <summary>Opens the vehicle selection.</summary>
    protected void PickVehicles(Action<IReadOnlyList<string>> onPicked) =>
        ModeAPI.ShowVehicleQueuePicker("SelectVehicles", new ClientUserVehicleQueue(), MaxPicks, queue =>
        {
            if (IsAlive && queue is { vehicleGuids.Count: > 0 })
                onPicked(queue.vehicleGuids);
        });

    private const int MaxPicks = 50;
}
