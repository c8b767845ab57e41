namespace Vantrel.Core;

// The screens that belong to the vehicle, and what its active protection tells the crew.
public sealed partial class VehiclePlayerBehavior
{
    /// <summary>What the crew's line knows a shot by.</summary>
    private const int InterceptSucceeded = 2, InterceptFailed = 3;

    private readonly List<VehicleApsAttachmentComponent> _launchers = [];

    private static void ReportIntercept(APSInterceptInfo shot) =>
        CrewVoiceManager.Instance.PlayVoice(CrewVoiceManager.CrewVoiceType.Aps, shot.isSuccessful ? InterceptSucceeded : InterceptFailed);

    private void ShowDisplays()
    {
        UIManager.Instance.ShowUI(UIEnum.VEHICLE_BASE_UI);
        UIManager.Instance.ShowUI(UIEnum.TANK_UI);
        if (Vehicle.GetRadarSystem() is { } radar)
            UDocUIManager.Instance.ShowGameComponentUI<GroundAARadarOverlayCtrl>(UDocUIEnum.GROUND_AA_RADAR_OVERLAY, screen => screen.Setup(radar));
        ShowApsUI(Vehicle);
    }

    private void ShowApsUI(VehicleInitSystem vehicle)
    {
        List<VehicleApsAttachment> launchers = Parts.GetAttachments<VehicleApsAttachment>().FindAll(static aps => aps is { Component: not null, apsProfile: not null });
        if (launchers.Count > 0)
            UDocUIManager.Instance.ShowGameComponentUI<ApsOverlayCtrl>(UDocUIEnum.APS_OVERLAY, screen => screen.Setup(vehicle, launchers));

        _launchers.AddRange(launchers.Select(static aps => aps.Component!));
        foreach (VehicleApsAttachmentComponent launcher in _launchers)
            Hear(launcher.OnIntercepted, ReportIntercept);
    }

    private void RemoveDisplays()
    {
        foreach (VehicleApsAttachmentComponent launcher in _launchers)
            StopHearing(launcher.OnIntercepted, ReportIntercept);
        _launchers.Clear();
        if (UIManager.IsValid)
        {
            UIManager.Instance.RemoveUI(UIEnum.VEHICLE_BASE_UI);
            UIManager.Instance.RemoveUI(UIEnum.TANK_UI);
        }

        if (UDocUIManager.IsValid)
        {
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.GROUND_AA_RADAR_OVERLAY);
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.APS_OVERLAY);
        }
    }

    protected override void ReopenDisplays()
    {
        if (_cameraPlugin is null)
            return;

        RemoveDisplays();
        ShowDisplays();
    }
}
