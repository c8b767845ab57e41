namespace Vantrel.Core.GameMode;

public struct RtsCameraConfig
{
    public FreeCamera Camera;
    public FreeCameraInitSystem Source;
    public ERtsCameraMode InitialMode;
}

/// <summary>
/// Strategic camera for a commander. It orbits a pivot on the ground and looks down more
/// steeply with distance. It uses real time, and is inactive in the free mode.
/// </summary>
public sealed class RtsCameraComponent : GameComponent<RtsCameraConfig>, INotPooled, IUpdatable, ILateUpdatable
{
    /// <summary>Range of the distance in metres. Pitch, field of view and pan speed are interpolated between the values for both ends.</summary>
    private const float MinimumDistance = 18, MaximumDistance = 1800;
    private const float ClosePitch = 40, FarPitch = 78, CloseFieldOfView = 52, FarFieldOfView = 60, ClosePanSpeed = 18, FarPanSpeed = 900;

    /// <summary>In degrees: the largest change of pitch by dragging, and the limits of the result.</summary>
    private const float MaximumPitchBias = 16, MinPitch = 24, MaxPitch = 86;

    /// <summary>
    /// In pixels: the screen border that pans, its outermost part, which also pans
    /// over panels, and the distance after which a press turns the view.
    /// </summary>
    private const float EdgeMargin = 72, OutermostPixels = 3, PointerRotateThreshold = 6;

    /// <summary>
    /// Rotation by a drag, in degrees for each pixel; panning by touch, as a fraction of the camera distance for each unit of the interface.
    /// </summary>
    private const float RotationScale = 0.16f, TouchPanPerPixel = 0.0016f;

    /// <summary>Exponential zoom rates: for each notch of the wheel, and for each second on the buttons.</summary>
    private const float WheelZoomRate = 0.22f, ClusterZoomRate = 1.2f;

    /// <summary>
    /// A gamepad's stick reports many notches a second. For each one: the zoom in notches of the wheel, and the rotation in degrees.
    /// </summary>
    private const float StickZoom = 0.3f, StickTurn = 4;

    private const float ClusterAccelerateScale = 2.5f, GlideRate = 10;

    /// <summary>In metres: hills can block the view only within this camera distance, and up to this height above the pivot.</summary>
    private const float CollisionCheckDistance = 300, MaximumCollisionHeight = 35;

    private const float PivotHeight = 0.75f, LookRange = 7200, HouseDistance = 3000;

    private ERtsCameraMode _mode;
    private float _yaw, _pitchBias;
    private bool _inputEnabled = true, _edgePanEnabled = true;
    private CameraGraphicComponent? _eye;
    private bool _ownsCamera, _previousMiddleMouseRotation;

    /// <summary>
    /// Position of the pointer when the view began, or when it was last over a panel at the screen's edge. The pointer does not pan the
    /// view until it has moved from there.
    /// </summary>
    private Vector2? _restingPointer;
    private Vector2? _rotatePointerStart;
    private Vector2 _rotatePointerLast;
    private bool _isRotatePointerDragging;

    public override int UpdateOrder => -300;
    public float StrategicDistance { get; private set; }

    /// <summary>The camera that shows the commander's view. Null while another system controls the view.</summary>
    public Camera? OutputCamera => Config.Source.OutputCamera;

    private static Vector2 Pointer => SceneHost.Current.Service<UiService>().Ui.Input.PointerPosition;
    private FreeCamera FreeCam => Config.Camera;
    private Transform Pivot => FreeCam.target!;
    private bool TakesInput => _inputEnabled && _mode == ERtsCameraMode.Strategic;
    private float ZoomRatio => (StrategicDistance - MinimumDistance) / (MaximumDistance - MinimumDistance);

    public override void OnActivate()
    {
        _previousMiddleMouseRotation = FreeCam.UseMiddleMouseRotation;
        FreeCam.UseMiddleMouseRotation = true;
        _ownsCamera = OutputCamera is not null;
        SetMode(Config.InitialMode);

        // Do not keep the pitch of the map's initial view, which is nearly horizontal: it would tilt all later views.
        _pitchBias = 0;
    }

    public void Update(float dt)
    {
        if (!TakesInput || OutputCamera is not { } camera || UIEventUtil.IsTextInputFocused())
            return;

        VirtualMouse? gamepad = VirtualCursorComponent.Shown;
        ZoomByWheel(camera, gamepad?.Scroll ?? Vector2.Zero);
        Vector3 fingers = FreeCam.touchInput?.move ?? Vector3.Zero;
        SetStrategicDistance(StrategicDistance * MathF.Exp(fingers.Z * ClusterZoomRate * GameTime.RealDelta));

        Vector2 push = fingers.AsVector2() + EdgePush(camera);
        if (gamepad is null || gamepad.Delta == Vector2.Zero)   // otherwise the stick is moving the pointer, not the view
            push += InputActionManager.Instance.gameControl.FreeCamera.Move.Vector;
        if (push.LengthSquared() < 0.01f)
            return;

        float speed = float.Lerp(ClosePanSpeed, FarPanSpeed, MathF.Pow(ZoomRatio, 1.15f)) * (FreeCam.touchInput is { accelerate: true } ? ClusterAccelerateScale : 1);
        Pan(push / MathF.Max(push.Length(), 1) * (speed * GameTime.RealDelta));
    }

    public void LateUpdate(float dt)
    {
        ShowLand(_mode == ERtsCameraMode.Strategic ? OutputCamera : null);
        if (_mode != ERtsCameraMode.Strategic)
            return;

        // After the player has driven a unit, the camera returns without smoothing.
        bool isBack = !_ownsCamera;
        _ownsCamera = OutputCamera is not null;
        if (OutputCamera is not { } camera)
            return;

        float ratio = ZoomRatio, share = isBack ? 1 : 1 - MathF.Exp(-GlideRate * GameTime.RealDelta);
        float pitch = float.Lerp(ClosePitch, FarPitch, Smoothing.SmoothStep(ratio)) + _pitchBias;
        Quaternion rotation = Turn.Euler(Math.Clamp(pitch, MinPitch, MaxPitch), _yaw, 0);
        Vector3 forward = Vector3.Transform(Vector3.UnitZ, rotation);
        Transform eye = FreeCam.CameraTransform;
        eye.SetPose(Vector3.Lerp(eye.Position, PlaceEye(forward), share), Quaternion.Slerp(eye.Rotation, rotation, share));
        camera.FieldOfView = float.Lerp(camera.FieldOfView, float.Lerp(CloseFieldOfView, FarFieldOfView, ratio), share);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        SetMode(ERtsCameraMode.Free);
        ShowLand(null);
        FreeCam.UseMiddleMouseRotation = _previousMiddleMouseRotation;
    }

    public void SetMode(ERtsCameraMode mode)
    {
        if (mode == _mode)
            return;

        _mode = mode;
        if (mode == ERtsCameraMode.Strategic)
            TakeCamera();
        else
            GiveCameraBack();
    }

    public void SetInputEnabled(bool enabled) => _inputEnabled = enabled;
    public void SetEdgePanEnabled(bool enabled) => _edgePanEnabled = enabled;

    public void BeginPointerRotate(Vector2 screenPosition) =>
        (_rotatePointerStart, _rotatePointerLast, _isRotatePointerDragging) = (screenPosition, screenPosition, false);

    /// <summary>Rotates the view by a drag. Returns true once the press has become a drag. The free camera handles its own rotation.</summary>
    public bool DragPointerRotate(Vector2 screenPosition)
    {
        if (_rotatePointerStart is not { } start)
            return false;

        _isRotatePointerDragging |= Vector2.Distance(screenPosition, start) >= PointerRotateThreshold;
        if (_isRotatePointerDragging && TakesInput)
        {
            Vector2 rotationDelta = (screenPosition - _rotatePointerLast) * RotationScale;
            _yaw += rotationDelta.X;
            _pitchBias = Math.Clamp(_pitchBias - rotationDelta.Y, -MaximumPitchBias, MaximumPitchBias);
        }

        _rotatePointerLast = screenPosition;
        return _isRotatePointerDragging;
    }

    public void EndPointerRotate() => (_rotatePointerStart, _isRotatePointerDragging) = (null, false);

    /// <summary>Moves the ground with the finger. The delta is positive to the right and down.</summary>
    public void PanByScreenDelta(Vector2 panelDelta)
    {
        if (TakesInput)
            Pan(new Vector2(-panelDelta.X, panelDelta.Y) * (StrategicDistance * TouchPanPerPixel));
    }

    public void SetStrategicDistance(float distance)
    {
        if (TakesInput)
            StrategicDistance = Math.Clamp(distance, MinimumDistance, MaximumDistance);
    }

    public void RotateByTwist(float degrees) => RotateByStep(-degrees);

    public void RotateByStep(float degrees) => _yaw += TakesInput ? degrees : 0;

    private static bool HitsGround(Vector3 from, Vector3 direction, float range, out RayHit hit) => Physics.Raycast(from, direction, out hit, range, SceneLayers.EnvironmentMasks);

    /// <summary>Lets this camera show buildings from any height, and hides all clouds. Null restores the defaults.</summary>
    private void ShowLand(Camera? camera)
    {
        CameraGraphicComponent? eye = camera?.Object.Get<CameraGraphicComponent>();
        if (eye == _eye)
            return;

        if (_eye.Exists())
            _eye.MinBuildingDistance = 0;
        eye?.MinBuildingDistance = HouseDistance;
        OrvelSkyRenderFeature.IsCloudless = eye is not null;
        _eye = eye;
    }

    /// <summary>Takes over the camera where it is, and puts the pivot in front of it.</summary>
    private void TakeCamera()
    {
        const float withoutGround = 120;
        Config.Source.AddLockInput(this);
        MouseLockManager.Instance.AddConfinement(this);
        _restingPointer = Pointer;
        (Vector3 eye, Vector3 forward) = (FreeCam.CameraTransform.Position, FreeCam.CameraTransform.Forward);
        PlacePivot(HitsGround(eye, forward, LookRange, out RayHit ground) ? ground.Point : eye + forward * withoutGround);

        Vector3 angles = Turn.Angles(Turn.Look(Pivot.Position - eye));
        _yaw = angles.Y;
        StrategicDistance = Math.Clamp(Vector3.Distance(eye, Pivot.Position), MinimumDistance, MaximumDistance);
        _pitchBias = Math.Clamp(Turn.Delta(0, angles.X) - float.Lerp(ClosePitch, FarPitch, ZoomRatio), -MaximumPitchBias, MaximumPitchBias);
    }

    private void GiveCameraBack()
    {
        // The free camera stays close to its pivot and would dive to the ground, so put the pivot in front of the camera.
        if (OutputCamera is { } camera && FreeCam.target is { Object.IsGone: false } pivot)
        {
            pivot.Position = camera.Transform.Position + camera.Transform.Forward * FreeCamera.MaxDistance;
            FreeCam.SyncFromCurrentTransform();
            camera.FieldOfView = GameCameraFactory.ObserveLens.fieldOfView;
        }

        Config.Source.RemoveLockInput(this);
        MouseLockManager.Instance.RemoveConfinement(this);
    }

    /// <summary>
    /// Zooms, and when zooming in moves towards the ground under the pointer. On a gamepad, the scroll stick also turns the view.
    /// </summary>
    private void ZoomByWheel(Camera camera, Vector2 stick)
    {
        const float returnRate = 0.8f;
        float scroll = CompatibleInputManager.Instance.groundScroll + stick.Y * StickZoom, before = StrategicDistance;
        if (scroll == 0 && stick.X == 0 || UIEventUtil.IsScrollInputUsedByUI())
            return;

        RotateByStep(stick.X * StickTurn);
        SetStrategicDistance(before * MathF.Exp(-WheelZoomRate * scroll));
        if (scroll > 0 && camera.ScreenRay(Pointer) is var ray && HitsGround(ray.Origin, ray.Direction, LookRange, out RayHit ground))
            PlacePivot(Vector3.Lerp(Pivot.Position, ground.Point, returnRate * (1 - StrategicDistance / before)));
    }

    private Vector2 EdgePush(Camera camera)
    {
        // While another window has the focus, the pointer's position is unknown.
        Vector2 pointer = Pointer;
        IDisplay display = SceneHost.Current.Service<DisplayService>().Display;
        if (pointer == _restingPointer || !_edgePanEnabled || !display.Focused)
            return Vector2.Zero;

        _restingPointer = null;
        var push = new Vector2(Along(pointer.X, camera.PixelSize.X), Along(pointer.Y, camera.PixelSize.Y));
        if (push == Vector2.Zero || IsOutermost(pointer) || !UDocUIManager.Instance.IsPointerOverInputUI(pointer))
            return push;

        // A click may close the panel under the pointer. The view must not start to pan then.
        _restingPointer = pointer;
        return Vector2.Zero;

        // At the outermost pixels the player wants to pan, also over panels. In menus the pointer is not confined and may leave the window.
        bool IsOutermost(Vector2 at) => display.Cursor == CursorMode.Confined &&
            MathF.Min(MathF.Min(at.X, at.Y), MathF.Min(camera.PixelSize.X - at.X, camera.PixelSize.Y - at.Y)) < OutermostPixels;

        static float Along(float at, float size) => Into(at - size + EdgeMargin) - Into(EdgeMargin - at);
        static float Into(float depth) => depth <= 0 ? 0 : float.Lerp(0.3f, 1, MathF.Min(depth / EdgeMargin, 1));
    }

    /// <summary>Moves the pivot, in metres to the right and forwards.</summary>
    private void Pan(Vector2 offset) => PlacePivot(Pivot.Position + Vector3.Transform(new Vector3(offset.X, 0, offset.Y), Turn.Euler(0, _yaw, 0)));

    /// <summary>Puts the pivot on the ground, and within the map's bounds if it has any.</summary>
    private void PlacePivot(Vector3 position)
    {
        const float probeHeight = 2048;
        const int openGround = 1 << SceneLayers.TerrainLayer | 1 << SceneLayers.WaterLayer;
        if (MinimapUtil.ComputeWorldBounds(-1) is { Width: > 0, Height: > 0 } map)
            (position.X, position.Z) = (Math.Clamp(position.X, map.X, map.X + map.Width), Math.Clamp(position.Z, map.Y, map.Y + map.Height));

        // Prefer open ground, since the view would jump on roofs. A map built of blocks may have nothing else to stand on.
        Vector3 above = position + Vector3.UnitY * probeHeight;
        Pivot.Position = Physics.Raycast(above, -Vector3.UnitY, out RayHit ground, 2 * probeHeight, openGround) || HitsGround(above, -Vector3.UnitY, 2 * probeHeight, out ground)
            ? position with { Y = ground.Point.Y + PivotHeight }
            : position;
    }

    /// <summary>The camera's position: in front of a hill that blocks the view, and above the roof of a building that it would be in.</summary>
    private Vector3 PlaceEye(Vector3 forward)
    {
        const float margin = 0.6f;
        if (StrategicDistance > CollisionCheckDistance || MathF.Abs(forward.Y) * StrategicDistance > MaximumCollisionHeight)
            return Pivot.Position - forward * StrategicDistance;

        // Start the ray well above the ground. The pivot itself lies between the tracks of a focused unit.
        bool isBlocked = Physics.Raycast(Pivot.Position + Vector3.UnitY * PivotHeight, -forward, out RayHit hill, StrategicDistance, 1 << SceneLayers.TerrainLayer);
        Vector3 eye = Pivot.Position - forward * (isBlocked ? MathF.Max(hill.Distance - margin, 1) : StrategicDistance);
        bool isCovered = Physics.Raycast(eye + Vector3.UnitY * MaximumCollisionHeight, -Vector3.UnitY, out RayHit roof, MaximumCollisionHeight + margin, 1 << SceneLayers.BuildingLayer);
        return isCovered ? eye with { Y = roof.Point.Y + margin } : eye;
    }
}
