namespace Vantrel.Core;

// The screens that belong to the aircraft.
public sealed partial class FlightPlayerBehavior
{
    private void ShowDisplays()
    {
        UIManager.Instance.ShowUI(UIEnum.VEHICLE_BASE_UI);
    }

    private void RemoveDisplays()
    {
        if (UIManager.IsValid)
            UIManager.Instance.RemoveUI(UIEnum.VEHICLE_BASE_UI);
    }

    /// <summary>Fingers have other displays than keys.</summary>
    private void ReopenDisplays()
    {
        if (_cameraPlugin is null)
            return;

        SetFirePressed(mainFired: false, bombFired: false, rocketFired: false);
        _controlInput!.ResetIntent();
        RemoveDisplays();
        ShowDisplays();
    }
}
