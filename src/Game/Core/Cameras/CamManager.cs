namespace Vantrel.Core;

/// <summary>
/// Manages the cameras that show the game. While there is no other camera, its background camera keeps the screen from going blank.
/// </summary>
public class CamManager : IManager<CamManager>
{
    private readonly List<Camera> _cameras = [];

    /// <summary>Chooses the game camera. If this is null, or returns null, the manager uses one of its own cameras.</summary>
    public static Func<Camera?>? AuthorityCameraResolver { get; set; }

    public Camera? backgroundCamera { get; private set; }

    public void AddCamera(Camera cam)
    {
        _cameras.Add(cam);
        RefreshCameras();
    }

    public void RemoveCamera(Camera cam)
    {
        _cameras.Remove(cam);
        RefreshCameras();
    }

    /// <summary>The camera that the player looks through.</summary>
    public Camera? GetGameCamera() => AuthorityCameraResolver?.Invoke() ?? _cameras.FirstOrDefault() ?? backgroundCamera;

    /// <summary>Sets the pose of the background camera, which shows the map while there is no other camera.</summary>
    public void SetBackgroundPose(Vector3 position, Quaternion rotation) => backgroundCamera?.Transform.SetPose(position, rotation);

    public virtual void RefreshCameras()
    {
        if (backgroundCamera.Exists())
            backgroundCamera.Object.Active = _cameras.Count == 0;
    }

    protected override void OnFirstFrame()
    {
        SceneObject background = Scene.Create("BackgroundCamera");
        background.KeepAcrossScenes();
        backgroundCamera = background.Add<Camera>(static camera =>
        {
            camera.Order = -1;
            camera.Near = 0.5f;
            camera.Far = 5000;
        });
        RefreshCameras();
    }
}
