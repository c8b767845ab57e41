namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Reports the loss of a campaign's unit once: at its death, when it is removed alive, or when it gives up.</summary>
public abstract class CampaignVehicleTracker<TConfig> : GameComponent<TConfig> where TConfig : struct
{
    private bool _isReported;

    protected abstract BaseInitSystem Vehicle { get; }

    public void GiveUp() => OnLost();

    public override void AddListeners()
    {
        Listen(Vehicle.OnVehicleDestroyed, OnLost);
        Listen(Vehicle.OnSceneNodeDestroyed, OnLost);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isReported = false;
    }

    protected abstract void Report();

    private void OnLost()
    {
        if (_isReported)
            return;

        _isReported = true;
        Report();
    }
}

public struct CampaignInitialVehicleTrackerConfig
{
    public ICampaignWorldReporter Reporter;
    public BaseInitSystem VehicleSystem;
    public TeamManager.Team OwnerTeam;
}

/// <summary>Reports the loss of a unit of the initial forces.</summary>
public sealed class CampaignInitialVehicleTrackerComponent : CampaignVehicleTracker<CampaignInitialVehicleTrackerConfig>
{
    protected override BaseInitSystem Vehicle => Config.VehicleSystem;

    protected override void Report() => Config.Reporter.ReportInitialVehicleDestroyed(Config.OwnerTeam);
}

public struct CampaignForceVehicleTrackerConfig
{
    public ICampaignWorldReporter Reporter;
    public BaseInitSystem VehicleSystem;
    public int ForceIndex;
}

/// <summary>Reports the loss of a unit of a reinforcement group.</summary>
public sealed class CampaignForceVehicleTrackerComponent : CampaignVehicleTracker<CampaignForceVehicleTrackerConfig>
{
    protected override BaseInitSystem Vehicle => Config.VehicleSystem;

    protected override void Report() => Config.Reporter.ReportForceVehicleDestroyed(Config.ForceIndex);
}
