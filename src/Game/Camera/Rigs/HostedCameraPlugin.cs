/*
 * Evaluates a stack of camera modes on the controller's camera at each late tick, or at once
 * through EvaluateNow. A derived class calls CreateModeStack first and then registers the death
 * and intro modes, which are taken from a pool and initialised with their host before they join
 * the stack. Culling exits the modes but keeps them, while recycling returns them to the pool and
 * drops the stack.
 */
namespace Vantrel.Core;

/// <summary>Base of the camera plugins of aircraft and soldiers, which keep their modes on a stack and show the player's death.</summary>
public abstract class HostedCameraPlugin : GameCameraPlugin, IDeathCameraHost
{
    protected PlayerCameraModeStack? ModeStack { get; private set; }
    protected DeathCameraController? DeathMode { get; private set; }
    protected IntroCameraController? IntroMode { get; private set; }

    public double FrameTimeSeconds => Controller?.FrameTimeSeconds ?? 0;
    public float FrameDeltaTime => Controller?.FrameDeltaTime ?? 0;
    public virtual Transform? CameraTransform => Controller?.Transform;

    public abstract Transform? GetPawnAnchor();
    public virtual void DetachCameraForCinematic() { }
    public virtual void ToggleXRay(bool enabled) { }
    public virtual void ToggleReplayXRay(bool enabled) { }

    public void SetCameraMode(EPlayerCameraMode mode) => ModeStack?.SetMode(mode);

    /// <summary>Updates the view at once, so that a change does not wait for the next frame.</summary>
    public void EvaluateNow()
    {
        if (IsAttached)
            EvaluateStack();
    }

    public override void TickLate() => EvaluateStack();

    public override void OnRecycled()
    {
        // The modes are returned before the fields are cleared; a kept reference could reach a
        // mode that the pool has since handed to another plugin.
        RecycleClassManager.Return(DeathMode);
        RecycleClassManager.Return(IntroMode);
        DeathMode = null;
        IntroMode = null;
        ModeStack = null;
        base.OnRecycled();
    }

    protected PlayerCameraModeStack CreateModeStack() => ModeStack = new PlayerCameraModeStack();

    protected DeathCameraController RegisterDeathMode()
    {
        DeathMode = RecycleClassManager.Get<DeathCameraController>();
        DeathMode.Init(new DeathCameraHostConfig { host = this });
        // Needs the stack from CreateModeStack; without it this line throws.
        ModeStack!.RegisterMode(DeathMode);
        return DeathMode;
    }

    protected IntroCameraController RegisterIntroMode(IIntroCameraHost host)
    {
        IntroMode = RecycleClassManager.Get<IntroCameraController>();
        IntroMode.Init(new IntroCameraHostConfig { host = host });
        ModeStack!.RegisterMode(IntroMode);
        return IntroMode;
    }

    protected override void CullActiveMode() => ModeStack?.ExitAllModes();

    /// <summary>
    /// FrameDeltaTime is the value stored by the last Update, or 0 without a controller.
    /// </summary>
    private void EvaluateStack() =>
        ModeStack?.Evaluate(new PlayerCameraFrameContext(SceneHost.Current.Now * 1000, FrameDeltaTime, GameTime.Step, IsCut: false), Controller?.Camera);
}
