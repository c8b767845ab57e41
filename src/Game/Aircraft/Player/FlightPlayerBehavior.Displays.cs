/*
 * Opens and closes the aircraft's screens, and reopens them by doing both in turn. The effect
 * overlay reads a static reference to the simulation, which is set before the overlay is shown and
 * cleared before it is removed.
 */
namespace Vantrel.Core;

// The screens that belong to the aircraft.
public sealed partial class FlightPlayerBehavior
{
    private void ShowDisplays()
    {
        UIManager.Instance.ShowUI(UIEnum.VEHICLE_BASE_UI);
        UIManager.Instance.ShowUI(UIEnum.FLIGHT_UI);
        FlightEffectOverlayCtrl.flightSimulation = Simulation;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.FLIGHT_EFFECT_OVERLAY);
        if (Parts.radarSystem is { } radar)
            UDocUIManager.Instance.ShowGameComponentUI<FlightRadarOverlayCtrl>(UDocUIEnum.FLIGHT_RADAR_OVERLAY, screen => screen.Setup(radar));
    }

    private void RemoveDisplays()
    {
        FlightEffectOverlayCtrl.flightSimulation = null;
        // Each manager is checked by itself, so if one is gone, the other's screens are still
        // removed.
        if (UIManager.IsValid)
        {
            UIManager.Instance.RemoveUI(UIEnum.VEHICLE_BASE_UI);
            UIManager.Instance.RemoveUI(UIEnum.FLIGHT_UI);
        }

        if (UDocUIManager.IsValid)
        {
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.FLIGHT_EFFECT_OVERLAY);
            // Requested even for an aircraft without radar, for which ShowDisplays skips this
            // screen.
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.FLIGHT_RADAR_OVERLAY);
        }
    }

    protected override void ReopenDisplays()
    {
        // Without a camera plugin, the player is not looking out of this aircraft, so its screens
        // stay as they are.
        if (_cameraPlugin is null)
            return;

        // Input held on the old screens must end before they go, or it would carry over to the new
        // ones.
        SetFirePressed(mainFired: false, bombFired: false, rocketFired: false);
        _controlInput!.ResetIntent();
        RemoveDisplays();
        ShowDisplays();
    }
}
