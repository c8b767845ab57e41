/*
 * Runs a free camera on the game's shared camera while its unit is active. AsyncLoadResources
 * takes a pooled plugin and attaches it, which creates the FreeCamera, then ShowCam makes the unit
 * the current camera source. HideCam detaches the plugin but keeps it, so a later ShowCam resumes
 * the same view. OnDeactivate hides the camera and gives the plugin back.
 */
namespace Vantrel.Core;

public struct FreeCameraPawnConfig
{
    public FreeCameraInitSystem? initSystem;
    public FreeCameraUIMode uiMode;
}

/// <summary>Takes the shared camera for a free camera, and gives it back.</summary>
public sealed class FreeCameraPawn : BasePawn<FreeCameraPawnConfig>
{
    /// <summary>
    /// Owners that want input locked. They are kept here because a lock can be requested before the
    /// FreeCamera exists.
    /// </summary>
    private readonly ClaimSet _lockMoves = new();
    private FreeCameraPlugin? _plugin;

    public override BaseInitSystem? InitSystem => Config.initSystem;
    public FreeCameraUIMode UIMode => Config.uiMode;
    public FreeCamera? freeCamera => _plugin?.Driver;
    public Camera? mainCamera => freeCamera?.Camera;
    public bool IsSharedCameraAttached => _plugin is { IsAttached: true };

    private static PlayerCameraManager? PlayerView => LocalPlayerController.Instance?.CameraManager;

    public override void OnActivate()
    {
        base.OnActivate();
        InputActionManager.Instance.AddUsage(this);
    }

    public async Task AsyncLoadResources()
    {
        GameCameraController controller = await GameCameraSystem.EnsureAsync();
        _plugin = RecycleClassManager.Get<FreeCameraPlugin>();
        // Must precede the first attachment, which places the camera at this pose and creates the
        // driver.
        _plugin.Setup(InitSystem!.GetPosition(), InitSystem.GetRotation());
        controller.AttachPlugin(_plugin);
        // Applies locks requested during loading, when there was no driver to receive them.
        UpdateLockInput();
        freeCamera!.Init();
        // Init puts the pivot 5 m ahead of the camera; this moves it to the spawn point, so the
        // camera then orbits from 5 m behind.
        freeCamera.MoveTo(InitSystem.GetPosition());
        ShowCam();
    }

    public void ShowCam()
    {
        if (UIMode == FreeCameraUIMode.SelfHostUI)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.FREE_CAMERA_PANEL);
        if (_plugin is not null)
            GameCameraSystem.Current?.AttachPlugin(_plugin);

        // Create the player's controller if it does not exist: a commander or spectator may never have driven a unit.
        LocalPlayerController.GetOrCreate()?.CameraManager.SetCurrentCameraSource(Config.initSystem!);
    }

    /// <summary>Returns the shared camera to the player's unit, if there is one.</summary>
    public void HideCam()
    {
        if (UIMode == FreeCameraUIMode.SelfHostUI && UDocUIManager.IsValid)
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.FREE_CAMERA_PANEL);
        if (_plugin is not null)
            GameCameraSystem.Current?.DetachPlugin(_plugin);
        GameCameraSystem.ResumePossessionView();
        PlayerView?.ReleaseCurrentCameraSource(Config.initSystem);
    }

    public void AddLockInput(object owner)
    {
        _lockMoves.Add(owner);
        UpdateLockInput();
    }

    public void RemoveLockInput(object owner)
    {
        _lockMoves.Remove(owner);
        UpdateLockInput();
    }

    public PlayerCameraControlState CaptureControlState() => _plugin?.CaptureControlState() ?? default;

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        // Needs the plugin still set, to detach it before it returns to the pool.
        HideCam();
        RecycleClassManager.Return(_plugin);
        _plugin = null;
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveUsage(this);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _lockMoves.Clear();
    }

    private void UpdateLockInput()
    {
        // Merges all owners into one claim held by this pawn, which ends only when the last owner
        // has gone.
        if (_lockMoves.isHeld.Get())
            freeCamera?.AddLockInput(this);
        else
            freeCamera?.RemoveLockInput(this);
    }
}
