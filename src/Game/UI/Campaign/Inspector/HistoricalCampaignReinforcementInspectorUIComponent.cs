/*
 * Builds the inspector rows for one reinforcement group: its own fields first, then a remove
 * button and a count for each vehicle entry. Name, team and spawn changes go through the local
 * Edit, which pairs them with an edit command, while adding and removing vehicles are commands
 * passed to Context.Execute. Each count has a binding object that opens a command at the first
 * readable value and commits it when the change ends.
 */
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Inspector rows of a reinforcement group.</summary>
public sealed class HistoricalCampaignReinforcementInspectorUIComponent : HistoricalCampaignInspectorModule
{
    public void Build(CampaignForceGroupDefinition group)
    {
        Inspector.BeginSection(LocalizationManager.Get("Deploy"));
        Inspector.AddText("reinforcement name", LocalizationManager.Get("name"), group.data.displayName).onChanged = text => Edit(() => CampaignReinforcementEditor.SetName(group, text));
        Framework.AddTeamPicker("reinforcement team", LocalizationManager.Get("Team"), group.data.ownerTeam, team => Edit(() => Context.ReinforcementEditor.SetTeam(group, team)), includeAny: false);
        Framework.AddReferencePicker("reinforcement spawn", LocalizationManager.Get("CampaignSpawnZone"), Framework.GetSceneObjectName(group.data.spawnObjectId),
            Framework.BuildSceneObjectOptions(CampaignSceneObjectType.SpawnZone), id => Edit(() => CampaignReinforcementEditor.SetSpawnObject(group, id)));
        Inspector.AddAction(LocalizationManager.Get("Delete"), () => Context.RemoveReinforcement(group), danger: true);

        Inspector.BeginSection(LocalizationManager.Get("Vehicles"));
        for (int i = 0; i < group.vehicles.Count; i++)
            AddVehicle(group, group.vehicles[i], i);
        Inspector.AddButton("add reinforcement vehicles", LocalizationManager.Get("Vehicles"), $"+ {LocalizationManager.Get("Add")}").onClicked = () =>
            PickVehicles(guids => Context.Execute(new CampaignAddVehiclesCommand(group, guids)));

        // The command is constructed before the change runs, so its constructor still sees the
        // group's old values. Without "this." the name would resolve to this local function
        // instead of the inherited method.
        void Edit(Action change) => this.Edit(new CampaignReinforcementEditCommand(group), change);
    }

    private void AddVehicle(CampaignForceGroupDefinition group, CampaignVehicleDefinition vehicle, int index)
    {
        // Shows the guid when no vehicle info is found or it has no display name.
        string name = VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicle.vehicleGuid, checkKey: true)?.GetDisplayName() ?? vehicle.vehicleGuid;
        Inspector.AddButton($"reinforcement vehicle {index}", name, LocalizationManager.Get("Remove")).onClicked = () => Context.Execute(new CampaignRemoveVehicleCommand(group, vehicle));

        var binding = new HistoricalCampaignReinforcementVehicleBinding(vehicle, Context);
        NumberScrubControl count = Inspector.AddNumber($"reinforcement count {index}", LocalizationManager.Get("CampaignCount"), whole: true).scrub;
        // The count is displayed before the handlers are connected, so showing it can't open a
        // command through OnCountChanged.
        count.SetDisplayValue(vehicle.count);
        (count.onValueChanged, count.onEndDrag) = (binding.OnCountChanged, binding.CommitCount);
    }
}

/// <summary>Edits the number of vehicles in a group. Each drag is one undo step.</summary>
public sealed class HistoricalCampaignReinforcementVehicleBinding(CampaignVehicleDefinition vehicle, HistoricalCampaignEditorContext context)
{
    private CampaignVehicleCountCommand? _countCommand;

    public void OnCountChanged(string text, bool isDragging)
    {
        if (!NumberScrubControl.TryRead(text, out float count))
            return;

        // Only the first value of a drag creates the command, before the count changes. Dragging
        // from 2 through 3 and 4 to 5 leaves one command, constructed at 2.
        _countCommand ??= new CampaignVehicleCountCommand(vehicle);
        // The cast drops the fraction: 3.9 becomes 3.
        CampaignReinforcementEditor.SetVehicleCount(vehicle, (int)count);
        if (!isDragging)
            CommitCount();
    }

    public void CommitCount()
    {
        if (_countCommand is not { } command)
            return;

        // Cleared before the commit, so a further call for the same change returns early and the
        // next change opens a new command.
        _countCommand = null;
        context.Commit(command);
    }
}
