namespace Vantrel.Core;

/// <summary>Whether a free camera opens its own panel, or leaves the screen to the code that created it.</summary>
public enum FreeCameraUIMode { SelfHostUI = 0, NoUI = 1 }

/// <summary>
/// The free camera as a unit, which is spawned and removed like a vehicle. This object stays where it was spawned; its
/// <see cref="FreeCamera"/> moves.
/// </summary>
[LuaApi]
public sealed class FreeCameraInitSystem : BaseInitSystem, IPlayerCameraStateSource
{
    private FreeCameraPawn? _pawn;

    /// <summary>Set it before calling <see cref="Initialize"/>.</summary>
    public FreeCameraUIMode UIMode { get; set; }

    /// <summary>Null unless the unit is ready.</summary>
    public FreeCamera? CameraController => _pawn?.freeCamera;

    /// <summary>The camera that all units share, even while another unit uses it.</summary>
    public Camera? RenderCamera => _pawn?.mainCamera;

    public Camera? OutputCamera => _pawn is { IsSharedCameraAttached: true } ? RenderCamera : null;
    public BaseInitSystem? ViewTarget => null;
    public Transform? CameraPoseRoot => null;
    public EPlayerCameraMode CameraMode => EPlayerCameraMode.Free;
    public bool IsThermalVisionActive => false;

    public void Initialize() => StartAssembly();

    public void ShowCam() => _pawn?.ShowCam();
    public void HideCam() => _pawn?.HideCam();
    public void AddLockInput(object owner) => _pawn?.AddLockInput(owner);
    public void RemoveLockInput(object owner) => _pawn?.RemoveLockInput(owner);

    public override Transform Body => Anchor;
    public PlayerCameraControlState CaptureControlState() => (_pawn?.CaptureControlState() ?? default) with { Mode = CameraMode };

    /// <summary>Does nothing: a camera needs no buffs.</summary>
    public override void RefreshInitialBuffs() { }

    protected override async Task AssembleAsync(CancellationToken token)
    {
        await Frame.Next(token);
        MainPlayer = this;
        InitEntity(Anchor);
        basePawn = _pawn = Entity!.Add<FreeCameraPawn, FreeCameraPawnConfig>(new() { initSystem = this, uiMode = UIMode });
        ActivateEntity();
        await _pawn.AsyncLoadResources();
        OnVehicleLoaded.Invoke();
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();
        _pawn = null;
    }
}
