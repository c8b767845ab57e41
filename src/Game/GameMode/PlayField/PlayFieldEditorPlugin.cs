using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>
/// Editor of the play field. The player leaves the vehicle, and can pause time,
/// move vehicles, aim and fire their guns, and inspect their armour.
/// </summary>
public sealed class PlayFieldEditorPlugin : GameModePlugin
{
    public const int FreeCameraPlayerUid = -100;

    /// <summary>
    /// In metres: the clearance above the surface for a placed vehicle, and the start height and length of the ray that finds the surface.
    /// </summary>
    private const float GroundClearance = 0.5f, ProbeHeight = 150, ProbeDepth = 5000;

    private readonly FreeLookSession _session = new(FreeCameraPlayerUid);

    /// <summary>
    /// True if the player has closed the editor without having a vehicle. The free camera then stays until the next vehicle is ready.
    /// </summary>
    private bool _pendingHideCamera;

    public PropValue<bool> IsPaused { get; } = new();
    public PropValue<bool> IsEditorActive => _session.IsActive;
    public FreeCameraInitSystem? FreeCamSystem => _session.FreeCamSystem;

    /// <summary>The player's own vehicle while the editor is open.</summary>
    public BaseInitSystem? SuspendedVehicle => _session.SuspendedVehicle;

    public bool CanEnter() => ViewSessionService.CanBegin(EViewSessionKind.FreeLook) && _session.CanEnter();

    public void EnterEditor()
    {
        if (!CanEnter())
            return;

        _pendingHideCamera = false;
        ViewSessionService.TryBegin(this, EViewSessionKind.FreeLook, presentHud: true);
        _session.Enter(() =>
        {
            FreeCamSystem!.CameraController!.StaysAboveGround = true;
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.PLAYFIELD_EDITOR_PANEL);
        });
    }

    public void ExitEditor()
    {
        ViewSessionService.End(this);
        if (!IsEditorActive.Get())
            return;

        CloseTools();
        if (_session.Exit())
            return;

        _pendingHideCamera = true;
        (GameModeManager.Instance.GetGameMode() as PlayFieldGameMode)?.HandleEditorExitWithDeadVehicle();
    }

    public void HandlePlayerVehicleDestroyed() => _session.HandlePlayerVehicleDestroyed();

    public void InspectArmor(BaseInitSystem? vehicle)
    {
        if (IsEditorActive.Get())
            ArmorInspectService.Begin(vehicle, FreeCamSystem!.RenderCamera);
    }

    public void TogglePause() => SetPaused(!IsPaused.Get());

    /// <summary>Drops a unit onto the surface below a position. It leans with the slope, unless it is a soldier.</summary>
    public void EndVehicleDrag(BaseInitSystem? vehicle, Vector3 position, Quaternion rotation)
    {
        if (!IsEditorActive.Get() || vehicle is null)
            return;

        if (Physics.Raycast(position + Vector3.UnitY * ProbeHeight, -Vector3.UnitY, out RayHit surface, ProbeDepth, SceneLayers.EnvironmentMasks))
        {
            position = surface.Point + surface.Normal * GroundClearance;
            rotation = Turn.FromTo(Vector3.Transform(Vector3.UnitY, rotation), surface.Normal) * rotation;
        }

        position = (vehicle as VehicleInitSystem)?.AtDraught(position) ?? position;
        if (vehicle is FPS.ArmyInitSystem soldier)
        {
            soldier.instance?.Transform.SetPose(position, Turn.Euler(0, Turn.Angles(rotation).Y, 0));
        }
        else if (vehicle.GetRigidbody() is { } body)
        {
            body.Transform.SetPose(position, rotation);
            (body.Position, body.Rotation) = (position, rotation);
            if (!body.IsKinematic)
                body.Velocity = body.AngularVelocity = Vector3.Zero;
            (vehicle as VehicleInitSystem)?.referenceManager!.trailerComponetList.ForEach(static trailer => trailer.SnapToHitch());
        }

        Physics.SyncTransforms();
    }

    public void AimVehicleAt(BaseInitSystem? vehicle, Vector3 worldPoint)
    {
        if (!IsEditorActive.Get() || vehicle is not VehicleInitSystem { IsAlive: true } tank)
            return;

        foreach (TurretController turret in tank.vehicleComponents.turretControllerList)
            turret.SetTargetPosition(worldPoint);
    }

    /// <summary>Fires the main gun, or the next gun of its group.</summary>
    public void FireVehicle(BaseInitSystem? vehicle)
    {
        if (IsEditorActive.Get() && vehicle is VehicleInitSystem { IsAlive: true, vehicleComponents: { mainTankFire: { } main } parts })
            parts.tankFireFireGroupManager.GunOnTurn(main).Fire();
    }

    protected override void OnStart() => Listen(GameEventManager.OnNewVehicleSpawned, OnVehicleSpawned);

    protected override void OnStop()
    {
        if (IsEditorActive.Get() && !GameRoot.IsQuitting)
            CloseTools();
        ViewSessionService.End(this);
        _session.Drop();
        _pendingHideCamera = false;
    }

    /// <summary>Closes the editor's tools. The panel finishes a running drag and removes its gizmo.</summary>
    private void CloseTools()
    {
        ArmorInspectService.End();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.PLAYFIELD_EDITOR_PANEL);
        SetPaused(false);
    }

    private void SetPaused(bool isPaused)
    {
        if (isPaused == IsPaused.Get())
            return;

        if (isPaused)
            TimeScaleManager.Instance.AddTimeScale(this, 0, ETimeScaleType.Pause);
        else
            TimeScaleManager.Instance.RemoveTimeScale(this);
        IsPaused.Set(isPaused);
    }

    private void OnVehicleSpawned(BaseInitSystem vehicle)
    {
        if (!_pendingHideCamera || !vehicle.IsLocalPlayer())
            return;

        _pendingHideCamera = false;
        _session.HideCamera();
    }
}
