namespace Vantrel.Core;

/// <summary>
/// The camera that all units of a battle share: "CamRig" below its root, "Camera" below that, and before it the point at which
/// guns are aimed. One plugin at a time moves it, and may attach its parts to other objects.
/// </summary>
public sealed class GameCameraController : SceneComponent
{
    public static Vector3 CameraTargetLocalPosition => GameCameraFactory.CameraTargetLocalPosition;

    public Camera Camera { get; private set; } = null!;
    public GameEntity? Entity { get; private set; }
    public Transform RootTransform { get; private set; } = null!;
    public Transform CamRigTransform { get; private set; } = null!;
    public Transform CameraTargetTransform { get; private set; } = null!;
    public IGameCameraPlugin? ActivePlugin { get; private set; }
    public bool IsPlaybackControlled => ActivePlugin is { IsPlaybackControlled: true };

    /// <summary>The clock for the plugins that move the camera.</summary>
    public double FrameTimeSeconds { get; set; }
    public float FrameDeltaTime { get; set; }
    public float FixedFrameDeltaTime { get; set; }

    public void Initialize(Transform root, Transform camRig, Transform cameraTarget)
    {
        RootTransform = root;
        CamRigTransform = camRig;
        CameraTargetTransform = cameraTarget;
        Camera = Object.Get<Camera>()!;

        Entity = GameWorldRunner.World!.CreateEntity(Transform);
        Entity.Add<GameCameraTickComponent, GameCameraTickConfig>(new() { controller = this });
        Entity.Activate();
    }

    /// <summary>Hands the camera to a plugin. The previous plugin loses it.</summary>
    public void AttachPlugin(IGameCameraPlugin plugin)
    {
        Object.Active = true;
        if (plugin == ActivePlugin)
            return;

        Release();
        ActivePlugin = plugin;
        try
        {
            plugin.OnAttach(this);
            Object.Get<AudioListener>()!.Carrier = plugin.CameraPoseRoot;
        }
        catch
        {
            // Detach the plugin again: one that is only half attached would fail anew in every frame.
            ActivePlugin = null;
            RestoreStructure();
            Object.Active = false;
            throw;
        }
    }

    /// <summary>Takes the camera away from the plugin, if it has it. Nothing is shown through it then.</summary>
    public void DetachPlugin(IGameCameraPlugin plugin)
    {
        if (plugin != ActivePlugin)
            return;

        Release();
        Object.Active = false;
    }

    protected override void OnRemoved()
    {
        if (GameRoot.IsQuitting)
        {
            ActivePlugin?.OnQuit();
            return;
        }

        ActivePlugin?.OnDetach();
        ActivePlugin = null;
        GameWorldRunner.World?.DestroyEntity(Entity);
        Entity = null;
    }

    private void Release()
    {
        if (ActivePlugin is not { } plugin)
            return;

        plugin.OnDetach();
        ActivePlugin = null;
        RestoreStructure();
    }

    private void RestoreStructure()
    {
        RootTransform.SetParent(null);
        Hang(CamRigTransform, RootTransform, Vector3.Zero);
        Hang(Transform, CamRigTransform, Vector3.Zero);
        Hang(CameraTargetTransform, Transform, CameraTargetLocalPosition);
    }

    private static void Hang(Transform part, Transform parent, Vector3 position)
    {
        part.SetParent(parent, keepWorldPose: false);
        part.SetLocalPose(position, Quaternion.Identity);
    }
}
