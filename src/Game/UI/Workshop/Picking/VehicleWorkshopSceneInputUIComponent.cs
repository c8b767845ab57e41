using Avalonia;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Raised when the player taps the scene of the vehicle workshop.</summary>
public sealed class FreeCameraClickScreenEvent : IVtrEvent
{
    /// <summary>In pixels from the lower left.</summary>
    public Vector2 clickPos;
}

/// <summary>Touch control of the camera, and taps on the scene.</summary>
public sealed class VehicleWorkshopSceneInputUIComponent : VehicleWorkshopUIComponent
{
    public override void OnActivate() => ctrl.Chrome.SetCamera(gameMode.FreeCamSystem?.CameraController);

    public override void AddListeners()
    {
        base.AddListeners();
        ctrl.Chrome.Gestures.onTap = DispatchClick;
    }

    private void DispatchClick(Vector2 panelPosition) =>
        VtrEventManager.DispatchEvent(new FreeCameraClickScreenEvent { clickPos = UDocUIUtil.PanelToScreen(RootUI.UIDocument.Root, new Point(panelPosition.X, panelPosition.Y)) });
}
