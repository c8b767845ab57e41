using VehiclePreset = Vantrel.Core.CommonData.HistoricalPreset.VehiclePreset;

namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Adds vehicles to a group. If the group already has an entry for a vehicle, its count grows by 1, up to the maximum.</summary>
public sealed class CampaignAddVehiclesCommand(CampaignForceGroupDefinition group, IReadOnlyList<string> vehicleGuids) : HistoricalCampaignBaseCommand
{
    private readonly List<CampaignVehicleDefinition> _addedEntries = [];

    /// <summary>Entries whose count was raised. An entry is listed once for each vehicle added to it.</summary>
    private readonly List<CampaignVehicleDefinition> _incrementedEntries = [];
    private bool _isPlanned;

    public override void OnExecute(HistoricalGameMode gameMode, bool isReDo)
    {
        if (!_isPlanned)
        {
            Plan();
            return;
        }

        _incrementedEntries.ForEach(static entry => entry.count++);
        group.vehicles.AddRange(_addedEntries);
    }

    public override void OnRollExecute(HistoricalGameMode gameMode)
    {
        _addedEntries.ForEach(entry => group.vehicles.Remove(entry));
        _incrementedEntries.ForEach(static entry => entry.count--);
    }

    private void Plan()
    {
        _isPlanned = true;
        foreach (string guid in vehicleGuids)
        {
            if (group.vehicles.Find(entry => entry.vehicleGuid == guid) is not { } known)
            {
                known = CampaignDocumentUtility.CreateVehicle(guid);
                group.vehicles.Add(known);
                _addedEntries.Add(known);
            }
            else if (known.count < CampaignDocumentUtility.MaxVehicles)
            {
                known.count++;
                _incrementedEntries.Add(known);
            }
        }
    }
}

/// <summary>Adds vehicles to the campaign's initial forces, each as a separate entry.</summary>
public sealed class CampaignAddInitialVehiclesCommand(List<VehiclePreset> initialVehicles, IReadOnlyList<string> vehicleGuids, TeamManager.Team ownerTeam)
    : HistoricalCampaignBaseCommand
{
    private List<VehiclePreset>? _addedVehicles;

    public override bool AffectsCampaignDocument() => false;

    public override void OnExecute(HistoricalGameMode gameMode, bool isReDo)
    {
        _addedVehicles ??= [.. vehicleGuids.Select(guid => new VehiclePreset { vehicleGuid = guid, ownerTeam = ownerTeam, count = 1 })];
        initialVehicles.AddRange(_addedVehicles);
    }

    public override void OnRollExecute(HistoricalGameMode gameMode) => _addedVehicles!.ForEach(vehicle => initialVehicles.Remove(vehicle));
}
