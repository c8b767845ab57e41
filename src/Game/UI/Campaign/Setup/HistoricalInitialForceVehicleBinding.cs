/*
 * Turns the buttons of a vehicle row into undoable commands on one preset entry. Count and team
 * changes meet in ExecuteEdit, while Delete removes the entry from the current preset's list.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using VehiclePreset = Vantrel.Core.CommonData.HistoricalPreset.VehiclePreset;

namespace Vantrel.Core;

/// <summary>Edits a vehicle of the initial forces. Each change is one undo step.</summary>
public sealed class HistoricalInitialForceVehicleBinding(HistoricalGameMode gameMode, VehiclePreset vehiclePreset)
{
    public void DecreaseCount() => ExecuteEdit(vehiclePreset.ownerTeam, vehiclePreset.count - 1);
    public void IncreaseCount() => ExecuteEdit(vehiclePreset.ownerTeam, vehiclePreset.count + 1);
    public void SwitchTeam() => ExecuteEdit(TeamManager.GetOpposite(vehiclePreset.ownerTeam), vehiclePreset.count);
    public void Delete() => gameMode.ExecuteCommand(new CampaignRemoveInitialVehicleCommand(gameMode.CurPreset.Get().vehiclePresets, vehiclePreset));

    /// <summary>
    /// The command must be created before the entry is written and must capture the result after
    /// it, so that it can compare both states. If clamping returns the old count, nothing has
    /// changed and no empty undo step is recorded.
    /// </summary>
    public void ExecuteEdit(TeamManager.Team ownerTeam, int count)
    {
        var command = new CampaignInitialVehicleEditCommand(vehiclePreset);
        (vehiclePreset.ownerTeam, vehiclePreset.count) = (ownerTeam, CampaignDocumentUtility.ClampCount(count));
        command.CaptureResult();
        if (command.HasChanged())
            gameMode.ExecuteCommand(command);
    }
}
