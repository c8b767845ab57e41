namespace Vantrel.Core;

/// <summary>Binds a unit to the plugin that controls its view, and both to the shared camera.</summary>
public class GameCameraRig(BaseInitSystem owner, IGameCameraPlugin plugin, ICameraHudPresenter cameraHud) : IPlayerCameraStateSource
{
    private GameCameraController? _controller;
    private IGameCameraPlugin? _plugin = plugin;
    private bool _destroyed;
    private bool _loadDetached;

    public BaseInitSystem Owner { get; } = owner;

    /// <summary>The root of the shared camera, once the rig is loaded.</summary>
    public SceneObject? Root { get; private set; }
    public ICameraHudPresenter CameraHud { get; } = cameraHud;
    public bool IsReady => _controller is not null && _plugin is not null;

    public virtual Camera? OutputCamera => _controller?.Camera;
    public virtual BaseInitSystem? ViewTarget => Owner;
    public virtual Transform? CameraPoseRoot => _plugin?.CameraPoseRoot;
    public virtual EPlayerCameraMode CameraMode => _plugin?.CameraMode ?? EPlayerCameraMode.Unknown;
    public virtual bool IsThermalVisionActive => _plugin is { IsThermalVisionActive: true };
    public virtual PlayerCameraControlState CaptureControlState() => _plugin?.CaptureControlState() ?? default;

    /// <summary>Makes the next load leave the camera where it is: replays load rigs before they need them.</summary>
    public void SetLoadDetached() => _loadDetached = true;

    /// <summary>Returns false if the load was cancelled.</summary>
    public async Task<bool> LoadAsync(CancellationToken cancellation)
    {
        GameCameraController controller = await GameCameraSystem.EnsureAsync();
        if (cancellation.IsCancellationRequested)
        {
            ReleasePlugin();
            return false;
        }

        _controller = controller;
        Root = controller.RootTransform.Object;
        if (!_loadDetached)
            Unpark();
        return true;
    }

    /// <summary>Gives up the camera, and keeps the plugin.</summary>
    public void Park()
    {
        if (_plugin is not null && _controller.Exists())
            _controller.DetachPlugin(_plugin);
    }

    /// <summary>Takes the camera.</summary>
    public void Unpark()
    {
        if (_plugin is not null && _controller.Exists())
            _controller.AttachPlugin(_plugin);
    }

    /// <summary>Releases the plugin for good. The shared camera stays.</summary>
    public void Destroy()
    {
        if (_destroyed)
            return;

        _destroyed = true;
        Park();
        ReleasePlugin();
        _controller = null;
        Root = null;
    }

    /// <summary>Releases the plugin after this many seconds of game time, in which the unit can stay in view.</summary>
    public void ReleaseDeferred(float keepTime) => DestroyLater(keepTime).Forget("Releasing a camera");

    public void BeginPlaybackControl() => _plugin?.BeginPlaybackControl();
    public void ApplyPlaybackControl(in PlayerCameraControlState state, in PlayerCameraFrameContext frame) => _plugin?.ApplyPlaybackControl(state, frame);
    public void EndPlaybackControl() => _plugin?.EndPlaybackControl();

    protected virtual void OnPluginReleased() { }

    private void ReleasePlugin()
    {
        // Do not reuse a plugin that is still attached when its game ends: its listeners belong to that game.
        if (_plugin is not GameCameraPlugin { IsAttached: true })
            RecycleClassManager.Return(_plugin as IRecyable);
        _plugin = null;
        OnPluginReleased();
    }

    private async Task DestroyLater(float seconds)
    {
        await Frame.Delay(seconds);
        Destroy();
    }
}

/// <inheritdoc/>
/// <typeparam name="T">The plugin of this kind of unit.</typeparam>
public sealed class GameCameraRig<T>(BaseInitSystem owner, T plugin, ICameraHudPresenter cameraHud) : GameCameraRig(owner, plugin, cameraHud)
    where T : class, IGameCameraPlugin
{
    public T? Plugin { get; private set; } = plugin;

    protected override void OnPluginReleased() => Plugin = null;
}
