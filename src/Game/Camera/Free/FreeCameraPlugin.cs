namespace Vantrel.Core;

/// <summary>Lends the shared camera to a <see cref="FreeCamera"/>, which keeps its position while other units have the shared camera.</summary>
public sealed class FreeCameraPlugin : GameCameraPlugin
{
    private Vector3 _spawnPosition;
    private Quaternion _spawnRotation;

    /// <summary>The free camera; null until the plugin has had the shared camera.</summary>
    public FreeCamera? Driver { get; private set; }

    public override EPlayerCameraMode CameraMode => EPlayerCameraMode.Free;
    public override Transform? CameraPoseRoot => null;
    protected override GameCameraLensSettings LensSettings => GameCameraFactory.ObserveLens;

    public void Setup(Vector3 position, Quaternion rotation) => (_spawnPosition, _spawnRotation) = (position, rotation);

    public override void TickFrame(float deltaTime) => Driver!.Tick();
    public override void TickLate() => Driver!.TickLate();

    public override PlayerCameraControlState CaptureControlState()
    {
        var state = new PlayerCameraControlState { Mode = CameraMode };
        if (Controller is { } controller)
            PlayerCameraOutput.Capture(controller.Camera, ref state);
        return state;
    }

    public override void OnRecycled()
    {
        Driver = null;
        Setup(default, default);
        base.OnRecycled();
    }

    protected override void OnAttached()
    {
        if (Driver is null)
        {
            Controller!.Transform.SetPose(_spawnPosition, _spawnRotation);
            Driver = new FreeCamera(Controller.Camera);
            return;
        }

        Driver.ApplyPose();
        Driver.ApplyProjection();
        Driver.ApplyRendererSlot();
    }
}
