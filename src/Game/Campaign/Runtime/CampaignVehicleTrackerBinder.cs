namespace Vantrel.Core.GameMode.Campaign;

/// <param name="OwnerTeam">Team of an initial unit.</param>
/// <param name="ForceIndex">Index of the unit's reinforcement group, or <see cref="CampaignVehicleTrackerBinder.InitialVehicleForceIndex"/>.</param>
public readonly record struct PendingBind(TeamManager.Team OwnerTeam, int ForceIndex);

/// <summary>Adds a tracker to every unit of the campaign when it is ready. A unit that fails to load counts as lost.</summary>
public sealed class CampaignVehicleTrackerBinder : Listener
{
    public const int InitialVehicleForceIndex = -1;

    private readonly Dictionary<BaseInitSystem, PendingBind> _pendingBinds = [];
    private readonly Dictionary<PendingBind, AircraftSurrenderTimer> _forces = [];
    private ICampaignWorldReporter? _reporter;

    public void Start(ICampaignWorldReporter reporter)
    {
        Stop();
        _reporter = reporter;
        Listen(GameEventManager.OnNewVehicleSpawned, OnVehicleSpawned);
        Listen(GameEventManager.OnNewVehicleRemoved, OnVehicleRemoved);
    }

    public void Stop()
    {
        StopAllListening();
        _pendingBinds.Clear();
        _forces.Clear();
        _reporter = null;
    }

    /// <summary>Makes the last aircraft of a side or group surrender after a time. Aircraft that surrender count as lost.</summary>
    public void Tick(float interval)
    {
        // Copy the list, since a loss may spawn the next group at once.
        foreach (BaseInitSystem unit in _forces.Values.SelectMany(force => force.Tick(interval)).ToArray())
        {
            unit.Entity?.Get<CampaignInitialVehicleTrackerComponent>()?.GiveUp();
            unit.Entity?.Get<CampaignForceVehicleTrackerComponent>()?.GiveUp();
        }
    }

    public void BindInitialVehicle(BaseInitSystem vehicle, TeamManager.Team ownerTeam) => Bind(vehicle, new PendingBind(ownerTeam, InitialVehicleForceIndex));

    public void BindForceVehicle(BaseInitSystem vehicle, int forceIndex) => Bind(vehicle, new PendingBind(TeamManager.Team.none, forceIndex));

    /// <summary>Adds a tracker to the unit as soon as the unit is ready.</summary>
    public void Bind(BaseInitSystem vehicle, PendingBind bind)
    {
        if (!_forces.TryGetValue(bind, out AircraftSurrenderTimer? force))
            _forces.Add(bind, force = new AircraftSurrenderTimer());
        force.Add(vehicle);
        if (vehicle.IsLoaded)
            Attach(vehicle, bind);
        else
            _pendingBinds[vehicle] = bind;
    }

    private void OnVehicleSpawned(BaseInitSystem vehicle)
    {
        if (_pendingBinds.Remove(vehicle, out PendingBind bind))
            Attach(vehicle, bind);
    }

    private void OnVehicleRemoved(BaseInitSystem vehicle)
    {
        if (_pendingBinds.Remove(vehicle, out PendingBind bind))
            ReportLoss(bind);
    }

    private void Attach(BaseInitSystem vehicle, PendingBind bind)
    {
        if (vehicle.IsDestroyed)
        {
            ReportLoss(bind);
            return;
        }

        if (vehicle.Entity is not { } entity)
        {
            GameLog.Error(LogModule.GameMode, "Campaign vehicle finished loading without an entity, tracker was dropped");
            ReportLoss(bind);
            return;
        }

        if (bind.ForceIndex == InitialVehicleForceIndex)
        {
            entity.Add<CampaignInitialVehicleTrackerComponent, CampaignInitialVehicleTrackerConfig>(
                new() { Reporter = _reporter!, VehicleSystem = vehicle, OwnerTeam = bind.OwnerTeam });
        }
        else
        {
            entity.Add<CampaignForceVehicleTrackerComponent, CampaignForceVehicleTrackerConfig>(
                new() { Reporter = _reporter!, VehicleSystem = vehicle, ForceIndex = bind.ForceIndex });
        }
    }

    private void ReportLoss(PendingBind bind)
    {
        if (bind.ForceIndex == InitialVehicleForceIndex)
            _reporter!.ReportInitialVehicleDestroyed(bind.OwnerTeam);
        else
            _reporter!.ReportForceVehicleDestroyed(bind.ForceIndex);
    }
}
