namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Hears what happens on the battlefield. Places and groups are named by where they stand in the plan.</summary>
public interface ICampaignWorldReporter
{
    void ReportAreaEntered(int sceneObjectIndex, TeamManager.Team team);
    void ReportAreaExited(int sceneObjectIndex, TeamManager.Team team);
    void ReportCaptureCompleted(int sceneObjectIndex, TeamManager.Team team);
    void ReportForceVehicleDestroyed(int forceIndex);
    void ReportInitialVehicleDestroyed(TeamManager.Team team);
}
