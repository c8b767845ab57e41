/*
 * Carries the steps that camera plugins share when they gain or lose the shared camera, and leaves
 * the movement itself to subclasses. GameCameraController calls OnAttach and OnDetach, and these
 * call the subclass hooks at fixed points. Playback control is a separate state, switched through
 * GameCameraRig, which the controller reports for its active plugin.
 */
namespace Vantrel.Core;

/// <inheritdoc cref="IGameCameraPlugin"/>
public abstract class GameCameraPlugin : Listener, IGameCameraPlugin, IRecyable
{
    public GameCameraController? Controller { get; private set; }
    public bool IsPlaybackControlled { get; private set; }
    public bool IsAttached => Controller is not null;

    public abstract EPlayerCameraMode CameraMode { get; }
    public abstract Transform? CameraPoseRoot { get; }
    public virtual bool IsThermalVisionActive => false;
    protected abstract GameCameraLensSettings LensSettings { get; }
    protected virtual ECameraRendererSlot RendererSlot => ECameraRendererSlot.Forward;

    public void OnAttach(GameCameraController controller)
    {
        Controller = controller;
        LensSettings.Apply(controller.Camera);
        CameraRendererSlotComponent.Of(controller.Camera).SetBase(RendererSlot);
        // Runs last, so a subclass finds Controller set and can still adjust the lens and renderer
        // slot applied above.
        OnAttached();
    }

    /// <summary>
    /// The order matters: ResetSharedCameraState and the hooks before it may still need the camera,
    /// so Controller is cleared last. From then on IsAttached is false, and GameCameraRig may
    /// return the plugin for reuse.
    /// </summary>
    public void OnDetach()
    {
        CullActiveMode();
        StopAllListening();
        OnDetached();
        ResetSharedCameraState();
        Controller = null;
    }

    /// <summary>
    /// Leaves Controller set and the camera untouched, so IsAttached stays true and GameCameraRig
    /// does not recycle the plugin.
    /// </summary>
    public void OnQuit() => StopAllListening();
    public virtual void TickFrame(float deltaTime) { }
    public virtual void TickFixed(float fixedDeltaTime) { }
    public virtual void TickLate() { }
    public abstract PlayerCameraControlState CaptureControlState();
    public virtual void ApplyPlaybackControl(in PlayerCameraControlState state, in PlayerCameraFrameContext frame) { }

    public void BeginPlaybackControl()
    {
        IsPlaybackControlled = true;
        OnBeginPlaybackControl();
    }

    public void EndPlaybackControl()
    {
        IsPlaybackControlled = false;
        OnEndPlaybackControl();
    }

    /// <summary>
    /// A reused plugin must not start with an old controller or playback flag, so overrides need to
    /// call this base method.
    /// </summary>
    public virtual void OnRecycled()
    {
        Controller = null;
        IsPlaybackControlled = false;
    }

    protected abstract void OnAttached();
    protected virtual void OnDetached() { }

    /// <summary>Exits the active modes.</summary>
    protected virtual void CullActiveMode() { }

    /// <summary>Resets the shared camera, so that the next unit finds it as it was.</summary>
    protected virtual void ResetSharedCameraState()
    {
        ThermalVisionUtil.ToggleThermal(Controller?.Camera, state: false, profile: null);
        XRayLayerVisibility.Release(Controller?.Camera);
    }

    protected virtual void OnBeginPlaybackControl() { }
    protected virtual void OnEndPlaybackControl() { }
}
