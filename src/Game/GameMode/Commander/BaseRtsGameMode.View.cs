using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.Interface;

namespace Vantrel.Core.GameMode;

// The commander's view: the camera above the field, the fog of war, and the view from a unit that the player drives.
public abstract partial class BaseRtsGameMode<T> : IRtsFogVisionSource
{
    private const int CameraUid = -1;

    /// <summary>Smallest radius in which a unit clears the fog, in metres.</summary>
    private const float MinSightRange = 80;

    private RtsCameraComponent? _rtsCameraComponent;
    private RtsFogOfWarComponent? _fogComponent;
    private bool _isCameraEdgePanEnabled = true;

    public PropValue<ERtsCameraMode> CameraMode { get; } = new(ERtsCameraMode.Strategic);

    /// <summary>The unit that the player drives, or null.</summary>
    public PropValue<IPawn?> ActedPawn { get; } = new();

    public FreeCameraInitSystem? FreeCameraSystem { get; private set; }
    public int FogVisionSourceCount => Units.Count;

    protected virtual bool RevealFogFromAllTeams => false;

    public FreeCamera? GetFreeCamera() => FreeCameraSystem?.CameraController;
    public void PanCameraByTouch(Vector2 panelDelta) => _rtsCameraComponent?.PanByScreenDelta(panelDelta);
    public float GetCameraDistance() => _rtsCameraComponent?.StrategicDistance ?? 0;
    public void SetCameraDistance(float distance) => _rtsCameraComponent?.SetStrategicDistance(distance);
    public void RotateCameraByTwist(float degrees) => _rtsCameraComponent?.RotateByTwist(degrees);
    public void RotateCameraByStep(float degrees) => _rtsCameraComponent?.RotateByStep(degrees);
    public void ToggleCameraMode() => CameraMode.Set(CameraMode.Get() == ERtsCameraMode.Strategic ? ERtsCameraMode.Free : ERtsCameraMode.Strategic);

    public void SetCameraEdgePanEnabled(bool enabled)
    {
        _isCameraEdgePanEnabled = enabled;
        _rtsCameraComponent?.SetEdgePanEnabled(enabled);
    }

    public void FocusSelection()
    {
        if (SelectedUnits.Count > 0)
            GetFreeCamera()?.MoveTo(SelectedUnits.Aggregate(Vector3.Zero, (sum, unit) => sum + PlaceOf(unit)) / SelectedUnits.Count);
    }

    /// <summary>Lets the player drive the first selected unit that can be driven.</summary>
    public void ActSelectedUnit()
    {
        foreach (T unit in SelectedUnits)
        {
            if (!TryGetUnitPawn(unit, out IPawn? pawn))
                continue;

            // The bot will not continue to the unit's destination when the player leaves the unit, so remove the line that leads there.
            (unit.OrderTarget, unit.HasMoveOrder) = (null, false);
            ActPawn(pawn);
            ClearSelection();
            return;
        }
    }

    public void ActPawn(IPawn? pawn)
    {
        if (pawn is null || pawn == ActedPawn.Get())
            return;

        StopActPawn();
        GameDataManager.PlayerTeam = pawn.InitSystem!.OwnerTeam;
        ActedPawn.Set(pawn);
        LocalPlayerController.GetOrCreate()?.Possess(pawn);
    }

    /// <summary>
    /// Returns the driven unit to its bot. If the player has switched to a friend's unit meanwhile, that one is returned, too.
    /// </summary>
    public void StopActPawn()
    {
        if (ActedPawn.Get() is null)
            return;

        PossessionService.Unpossess();
        ActedPawn.Get()?.SpawnDefaultController();
        ActedPawn.Set(null);
        GameDataManager.PlayerTeam = CurrentOwnerTeam.Get();
    }

    public bool TryGetFogVision(int index, out RtsFogVision vision)
    {
        vision = default;
        if (index < 0 || index >= Units.Count || Units[index].LivingVehicle is not { } vehicle || !RevealFogFromAllTeams && Units[index].OwnerTeam != CurrentOwnerTeam.Get())
            return false;

        vision = new RtsFogVision(Units[index].GetPosition(), MathF.Max(vehicle.GetViewDistance(), MinSightRange));
        return true;
    }

    public bool IsMinimapUnitInSight(IRtsMinimapUnit unit) =>
        unit is T { LivingVehicle: { } vehicle } && VisionPlugin.Instance?.IsVisibleToTeam(vehicle, CurrentOwnerTeam.Get()) == true;

    public bool IsInRangeOfSight(Vector3 position)
    {
        for (int i = 0; i < FogVisionSourceCount; i++)
        {
            if (TryGetFogVision(i, out RtsFogVision vision) && VectorMath.Horizontal(vision.Position - position).Length() <= vision.Radius)
                return true;
        }

        return false;
    }

    public void StartFogOfWar()
    {
        StopFogOfWar();
        if (_isExiting || CurrentStage.Get() != ERtsStage.Battle || FreeCameraSystem is not { RenderCamera: { } camera, Entity: { State: not EntityState.Destroyed } entity })
            return;

        _fogComponent = entity.Add<RtsFogOfWarComponent, RtsFogOfWarConfig>(new() { Camera = camera, VisionSource = this });
        SetFogSuspended(ActedPawn.Get() is not null);
    }

    public void StopFogOfWar()
    {
        RemoveFromCamera(_fogComponent);
        _fogComponent = null;
    }

    public void SetFogSuspended(bool suspended) => _fogComponent?.SetSuspended(suspended);
    public void ResetFogExploration() => _fogComponent?.ResetExploration();

    /// <summary>The unit's pawn, if the player can drive it.</summary>
    protected abstract bool TryGetUnitPawn(T unit, [NotNullWhen(true)] out IPawn? pawn);

    private void CreateCamera()
    {
        MapData map = MapDataManager.Instance.currentMap!;
        FreeCameraSystem = BattlePlayerManager.Instance.CreateFreeCameraPlayer(CameraUid, map.GetSceneCameraPos, map.GetSceneCameraRot, camera =>
        {
            camera.UIMode = FreeCameraUIMode.NoUI;
            camera.OnVehicleLoaded.AddListener(OnCameraLoaded);
        });
    }

    private void OnCameraLoaded()
    {
        FreeCamera camera = GetFreeCamera()!;
        camera.StaysAboveGround = true;
        _rtsCameraComponent = FreeCameraSystem!.Entity!.Add<RtsCameraComponent, RtsCameraConfig>(
            new() { Camera = camera, Source = FreeCameraSystem, InitialMode = CameraMode.Get() });
        _rtsCameraComponent.SetEdgePanEnabled(_isCameraEdgePanEnabled);

        // If the battle began before the camera was ready, it has no fog of war yet.
        StartFogOfWar();
    }

    private void ReleaseCamera()
    {
        FreeCameraSystem?.OnVehicleLoaded.RemoveListener(OnCameraLoaded);
        RemoveFromCamera(_rtsCameraComponent);
        _rtsCameraComponent = null;
        FreeCameraSystem = null;
    }

    private void RemoveFromCamera(GameComponent? component)
    {
        if (component is not null && FreeCameraSystem?.Entity is { State: not EntityState.Destroyed } entity && component.Entity == entity)
            entity.Remove(component);
    }

    private static void KeepViewBehindResult()
    {
        if (CamManager.Instance.GetGameCamera()?.Transform is { } view)
            CamManager.Instance.SetBackgroundPose(view.Position, view.Rotation);
    }

    private void OnCameraModeChanged(ERtsCameraMode before, ERtsCameraMode mode) => _rtsCameraComponent?.SetMode(mode);

    private void OnActedPawnChanged(IPawn? before, IPawn? pawn)
    {
        _rtsCameraComponent?.SetInputEnabled(pawn is null);
        if (pawn is null)
        {
            MouseLockManager.Instance.RemoveLock(this);
            FreeCameraSystem?.ShowCam();
        }
        else
        {
            // Lock the mouse only for the first unit. The player may switch to a friend's unit and back, and one unlock at the end must be enough.
            if (before is null)
                MouseLockManager.Instance.AddLock(this);
            FreeCameraSystem?.HideCam();
        }

        SetFogSuspended(pawn is not null);
    }

    /// <summary>Called when the player takes over, leaves or loses a unit.</summary>
    private void OnLocalPawnChanged(LocalPawnChangedEvent change) => ActedPawn.Set(change.pawn);
}
