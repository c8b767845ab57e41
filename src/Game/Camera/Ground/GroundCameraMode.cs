/*
 * Gives camera modes shared access to their controller, with empty defaults for the optional
 * hooks. UpdateView sets the mode, then leaves the rest of the view to the derived class's
 * WriteCameraView. The config must hold a controller before the accessors are used.
 */
namespace Vantrel.Core;

public struct CameraControllerConfig
{
    public ICameraModeContext? cameraController;
}

/// <summary>Base of most camera modes of a ground vehicle or ship.</summary>
public abstract class GroundCameraMode : GameComponent<CameraControllerConfig>, IGroundCameraControllerModule, IPlayerCameraMode
{
    public abstract EPlayerCameraMode Mode { get; }
    public abstract bool CanUserTrigger { get; }
    public virtual PlayerCameraTransitionParams BlendIn => PlayerCameraTransitionParams.Cut;
    public virtual bool SupportsZoom => true;

    protected ICameraModeContext _cameraController => Config.cameraController!;
    protected CameraInputCache _currentInput => _cameraController.CurrentInput;
    protected VehicleInitSystem _vehicleInitSystem => _cameraController.VehicleInitSystem;

    public abstract void OnEnter();

    public virtual void OnExit() { }

    public virtual void Update() { }

    public virtual void FixedUpdate() { }

    public virtual void HandleDelta(float deltaX, float deltaY) { }

    /// <summary>
    /// Both inputs come by reference, so an override limits them in place; without one they stay as
    /// they are.
    /// </summary>
    public virtual void ClampInputs(ref CameraInputCache commonInput, ref CameraInputCache zoomInput) { }

    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view)
    {
        view.Mode = Mode;
        // Runs after Mode is set, so the override receives it already filled in.
        WriteCameraView(ref view);
    }

    protected abstract void WriteCameraView(ref PlayerCameraControlState view);
}
