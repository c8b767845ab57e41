namespace Vantrel.Core;

/// <summary>Lets a player without a vehicle fly around and watch the battle.</summary>
public sealed class SpectatorPlugin : GameModePlugin
{
    private FreeCameraInitSystem? _freeCamera;

    public bool IsWatching => _freeCamera is not null;

    /// <summary>Starts the free camera at the present view.</summary>
    public void Watch()
    {
        if (IsWatching || CamManager.Instance.GetGameCamera()?.Transform is not { } view)
            return;

        FreeCameraInitSystem camera = _freeCamera = CreateVehicleUtility.CreateFreeCamera(view.Position, view.Rotation);
        camera.OnVehicleLoaded.AddListener(() => camera.CameraController!.StaysAboveGround = true);
    }

    /// <summary>Keeps the view in place until the free camera is ready.</summary>
    public override void LateUpdate()
    {
        if (_freeCamera is { IsLoaded: false, IsGone: false })
            CamManager.Instance.SetBackgroundPose(_freeCamera.GetPosition(), _freeCamera.GetRotation());
    }

    protected override void OnStart() { }
    protected override void OnStop() => _freeCamera = null;
}
