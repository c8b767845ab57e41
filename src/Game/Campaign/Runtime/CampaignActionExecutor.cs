namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Executes the actions of a campaign's stages.</summary>
public sealed class CampaignActionExecutor(HistoricalGameMode gameMode, CampaignWorldState world, CampaignVehicleTrackerBinder trackers, ICampaignWorldReporter reporter)
{
    private const float MessageSeconds = 2;

    private readonly Queue<string> _messages = [];
    private readonly VehicleFootprints _hulls = new();
    private CampaignRuntimePlan? _plan;
    private bool _isShowingMessages;

    public void Start(CampaignRuntimePlan plan) => _plan = plan;

    public void Stop()
    {
        _plan = null;
        _messages.Clear();
    }

    public void Execute(CampaignActionPlan action)
    {
        switch (action.ActionType)
        {
            case CampaignStageActionType.ShowMessage:
                ShowMessage(action.Message);
                break;
            case CampaignStageActionType.SpawnReinforcement:
                SpawnReinforcement(action.TargetIndex);
                break;
            default:
                throw new InvalidOperationException($"Unsupported compiled campaign action: {action.ActionType}");
        }
    }

    public static int GetVehicleCount(CampaignForcePlan force) => force.Vehicles.Sum(static vehicle => Math.Max(vehicle.Count, 0));

    /// <summary>
    /// Spawns a group. The group counts as present at once, even while the models of its vehicles are still being loaded.
    /// </summary>
    public void SpawnReinforcement(int forceIndex)
    {
        CampaignForcePlan force = _plan!.Reinforcements[forceIndex];
        world.SpawnForce(forceIndex, GetVehicleCount(force));

        var arrivals = new List<(OfflineBotBattlePlayer Bot, VehicleInfo Vehicle)>();
        foreach (CampaignVehiclePlan vehicle in force.Vehicles)
        {
            for (int i = 0; i < vehicle.Count; i++)
                arrivals.Add((gameMode.AddBot(force.Data.ownerTeam), vehicle.VehicleInfo));
        }

        SpawnGroup(force, _plan.SceneObjects[force.SpawnObjectIndex].Data, arrivals).Forget("A reinforcement group");
    }

    private async Task SpawnGroup(CampaignForcePlan force, CampaignSceneObjectData zone, List<(OfflineBotBattlePlayer Bot, VehicleInfo Vehicle)> arrivals)
    {
        CampaignRuntimePlan? plan = _plan;
        int arrived = 0;
        try
        {
            await _hulls.LoadAsync(arrivals.Select(static arrival => arrival.Vehicle).Concat(UnitsOnField().Select(static unit => unit.VehicleInfo).OfType<VehicleInfo>()));
            var formation = new SpawnFormation(zone.position.ToVector3(), Turn.Euler(zone.eulerAngles.ToVector3()));
            Vector3[] places = formation.Arrange([.. arrivals.Select(arrival => (arrival.Vehicle, _hulls.Of(arrival.Vehicle)))], [.. UnitsOnField().Select(HullOf)]);
            for (; arrived < arrivals.Count && plan == _plan && gameMode.CanCompleteInitialSpawn(); arrived++)
            {
                (OfflineBotBattlePlayer bot, VehicleInfo vehicle) = arrivals[arrived];
                if (bot.CreateVehicle(vehicle, places[arrived], formation.Rotation) is { } unit)
                    trackers.BindForceVehicle(unit, force.Index);
                else
                    reporter.ReportForceVehicleDestroyed(force.Index);
            }
        }
        finally
        {
            // If a vehicle fails, count the remaining ones as lost, so that the campaign does not wait for them.
            for (; arrived < arrivals.Count && plan == _plan; arrived++)
                reporter.ReportForceVehicleDestroyed(force.Index);
        }
    }

    /// <summary>All units on the field, including wrecks and units that are still being assembled.</summary>
    private static IEnumerable<BaseInitSystem> UnitsOnField() =>
        Scene.Collect<BaseInitSystem>().Where(static unit => unit is not FreeCameraInitSystem);

    private OccupiedFootprint HullOf(BaseInitSystem unit)
    {
        Transform transform = unit.Body ?? unit.Anchor;
        return new OccupiedFootprint(transform.Position, transform.Rotation, _hulls.Of(unit.VehicleInfo));
    }

    /// <summary>Queues a message. Only one is shown at a time, and the end of a stage often coincides with the start of the next.</summary>
    private void ShowMessage(string message)
    {
        _messages.Enqueue(message);
        if (!_isShowingMessages)
            ShowMessages().Forget("A campaign's messages");
    }

    private async Task ShowMessages()
    {
        _isShowingMessages = true;
        await Frame.Until(() => _plan is null || !gameMode.IsPlayerArriving);
        while (_messages.TryDequeue(out string? message))
        {
            GameDialog.ShowToast(message, MessageSeconds * 1000);
            await Frame.DelayReal(MessageSeconds);
        }

        _isShowingMessages = false;
    }
}
