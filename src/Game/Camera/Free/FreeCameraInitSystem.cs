namespace Vantrel.Core;

/// <summary>Whether a free camera opens its own panel, or leaves the screen to the code that created it.</summary>
public enum FreeCameraUIMode { SelfHostUI = 0, NoUI = 1 }

/// <summary>A <see cref="FreeCamera"/> as a unit: it is spawned like a vehicle and goes with the others. It stays where it was spawned.</summary>
[LuaApi]
public sealed class FreeCameraInitSystem : BaseInitSystem, IPlayerCameraStateSource
{
    private FreeCameraPawn? _pawn;

    /// <summary>To be set before <see cref="Initialize"/>.</summary>
    public FreeCameraUIMode UIMode { get; set; }

    /// <summary>Null until the unit stands ready.</summary>
    public FreeCamera? CameraController => _pawn?.freeCamera;

    /// <summary>The shared camera, whoever has it now.</summary>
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

    /// <summary>Nothing can harm a camera, so nothing shields it.</summary>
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
