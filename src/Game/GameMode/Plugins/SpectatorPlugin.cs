namespace Vantrel.Core;

/// <summary>Lets a player who has no vehicle left fly around and watch the rest of the battle.</summary>
public sealed class SpectatorPlugin : GameModePlugin
{
    private FreeCameraInitSystem? _freeCamera;

    public bool IsWatching => _freeCamera is not null;

    /// <summary>Begins where the player looks from now.</summary>
    public void Watch()
    {
        if (IsWatching || CameraAPI.GetCameraTransform() is not { } view)
            return;

        FreeCameraInitSystem camera = _freeCamera = SpawnVehicleAPI.CreateFreeCamera(view.Position, view.Rotation);
        camera.OnVehicleLoaded.AddListener(() => camera.CameraController!.StaysAboveGround = true);
    }

    /// <summary>For a frame the wreck's camera has gone and the free one is not there yet. The view must not jump meanwhile.</summary>
    public override void LateUpdate()
    {
        if (_freeCamera is not { IsLoaded: false, IsGone: false })
            return;

        CameraAPI.SetBackgroundCameraPosition(_freeCamera.GetPosition());
        CameraAPI.SetBackgroundCameraEulerAngles(Turn.Angles(_freeCamera.GetRotation()));
    }

    protected override void OnStart() { }
    protected override void OnStop() => _freeCamera = null;
}
