namespace Vantrel.Core;

/// <summary>The view of artillery: the player pans over the ground around the gun. The wheel tilts the view, up to straight down.</summary>
public sealed class GodViewCameraController : GroundCameraMode
{
    private const float godViewMinHeight = 20, godViewMaxHeight = 90;
    private const float godViewMinCameraAngle = 30, godViewMaxCameraAngle = 90;
    private const float minPanDistance = 15, MinPanLimit = 300;

    /// <summary>Initial distance of the view if the player looks at nothing within range.</summary>
    private const float fallbackAimDistance = 150;

    /// <summary>Panning speed in metres per degree of input, in the lowest and in the highest view.</summary>
    private const float moveSpeed = 20 / 60f, moveSpeedFromHighest = 1;

    /// <summary>Smoothing rate (1/s).</summary>
    private const float FollowSpeed = 5;

    /// <summary>Height above the gun from which the ground is searched.</summary>
    private const float ProbeHeight = 3000;

    /// <summary>Beyond the edge of the map: the height of the view, and the fraction of its pan that is left after 1/60 s.</summary>
    private const float HeightOverNothing = 30, DriftBack = 0.95f;

    private Vector3 nextPos, startPoint, moveIncreament, playerPos;
    private float _maxPanDistance;
    private Vector3 _lastViewPosition;
    private CameraInputCache _enterInput;

    /// <summary>The zoom that the player last used.</summary>
    private float? _zoomDistance;

    /// <summary>Called by the player's gun in every frame, with the position of its muzzle and the reach of this view.</summary>
    public static Action<Vector3, float>? OnUpdatePlayerPos { get; set; }

    public override EPlayerCameraMode Mode => EPlayerCameraMode.GroundGodView;
    public override bool CanUserTrigger => false;
    public override bool SupportsZoom => false;
    public override PlayerCameraTransitionParams BlendIn => PlayerCameraTransitionParams.Quick;

    private float maxPanDistance => MathF.Max(_maxPanDistance, MinPanLimit);

    private float zoomRatio => _cameraController.maxDistance - _cameraController.minDistance is > 0 and var range
        ? Math.Clamp((_cameraController.commonInput.distance - _cameraController.minDistance) / range, 0, 1)
        : 0;

    /// <summary>The point that the player has panned to, and the position of the camera.</summary>
    public (Vector3 Point, Vector3 Eye) Place
    {
        get => (startPoint + moveIncreament, _lastViewPosition);
        set
        {
            UpdatePos(value.Point);
            _lastViewPosition = value.Eye;
        }
    }

    public override void AddListeners()
    {
        base.AddListeners();
        OnUpdatePlayerPos += HandleUpdatePlayerPos;
    }

    public override void RemoveListeners()
    {
        OnUpdatePlayerPos -= HandleUpdatePlayerPos;
        base.RemoveListeners();
    }

    public override void OnEnter()
    {
        _enterInput = _cameraController.commonInput;
        _cameraController.commonInput.distance = _zoomDistance ?? _cameraController.maxDistance;
        _lastViewPosition = _cameraController.CameraTransform.Position;
        UpdatePos(ResolveAimPoint());
    }

    public override void OnExit()
    {
        _zoomDistance = _cameraController.commonInput.distance;
        _cameraController.commonInput = _enterInput;
    }

    /// <summary>Continues panning from this position.</summary>
    public void UpdatePos(Vector3 position)
    {
        nextPos = startPoint = position;
        moveIncreament = Vector3.Zero;
    }

    public override void HandleDelta(float deltaX, float deltaY)
    {
        Vector3 right = _cameraController.CameraTransform.Right;
        moveIncreament += (right * deltaX + Vector3.Cross(Vector3.UnitY, right) * deltaY) * float.Lerp(moveSpeed, moveSpeedFromHighest, zoomRatio);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        nextPos = startPoint = moveIncreament = playerPos = _lastViewPosition = Vector3.Zero;
        _maxPanDistance = 0;
        _enterInput = default;
        _zoomDistance = null;
    }

    protected override void WriteCameraView(ref PlayerCameraControlState view)
    {
        float dt = _cameraController.FrameDeltaTime;
        float yaw = MathF.Atan2(nextPos.X - playerPos.X, nextPos.Z - playerPos.Z) * Turn.ToDegrees;

        Vector3 point = KeepWithinReach();
        Vector3 above = point with { Y = playerPos.Y + ProbeHeight };
        if (Physics.Raycast(above, -Vector3.UnitY, out RayHit ground, 2 * ProbeHeight, SceneLayers.EnvironmentMasks))
        {
            nextPos = ground.Point + Vector3.UnitY * float.Lerp(godViewMinHeight, godViewMaxHeight, zoomRatio);
        }
        else
        {
            moveIncreament *= MathF.Pow(DriftBack, dt * 60);
            nextPos = point + Vector3.UnitY * HeightOverNothing;
        }

        view.Rotation = Turn.Euler(float.Lerp(godViewMinCameraAngle, godViewMaxCameraAngle, zoomRatio), yaw, 0);
        view.Position = _lastViewPosition = Vector3.Lerp(_lastViewPosition, nextPos, MathF.Min(FollowSpeed * dt, 1));
    }

    private void HandleUpdatePlayerPos(Vector3 position, float distance) => (playerPos, _maxPanDistance) = (position, distance);

    /// <summary>The initial point of the view.</summary>
    private Vector3 ResolveAimPoint()
    {
        Transform camera = _cameraController.CameraTransform;
        if (Physics.Raycast(camera.Position, camera.Forward, out RayHit hit, maxPanDistance, SceneLayers.NonWaterEnvironmentMasks))
            return hit.Point;

        Vector3 level = camera.Forward with { Y = 0 };
        if (level.LengthSquared() < 0.0001f)
            level = camera.Up with { Y = 0 };
        return camera.Position + Vector3.Normalize(level) * fallbackAimDistance;
    }

    /// <summary>Limits the distance between the gun and the point below the camera.</summary>
    private Vector3 KeepWithinReach()
    {
        Vector3 level = (startPoint + moveIncreament - playerPos) with { Y = 0 };
        if (level.Length() is > 0.00001f and var distance)
            moveIncreament += level * (Math.Clamp(distance, minPanDistance, maxPanDistance) / distance - 1);
        return startPoint + moveIncreament;
    }
}
