namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Receives events of the battlefield. Scene objects and groups are given by their index in the plan.</summary>
public interface ICampaignWorldReporter
{
    void ReportAreaEntered(int sceneObjectIndex, TeamManager.Team team);
    void ReportAreaExited(int sceneObjectIndex, TeamManager.Team team);
    void ReportCaptureCompleted(int sceneObjectIndex, TeamManager.Team team);
    void ReportForceVehicleDestroyed(int forceIndex);
    void ReportInitialVehicleDestroyed(TeamManager.Team team);
}
