namespace Vantrel.RPNCore;

/// <summary>The garage's camera. In showcase mode it flies around the vehicle shot by shot.</summary>
public sealed class RPNGarageCamera : OrbitCamera
{
    /// <summary>The point that the showcase looks at, in the coordinates of its shots.</summary>
    private static readonly Vector3 LookAtOffset = new(0, 0.5f, 0);

    private const float FadeDuration = 0.5f;

    /// <summary>Orbit distance for which the showcase's shots are defined. For vehicles with a greater distance, their paths are enlarged.</summary>
    private const float ReferenceOrbitDistance = 14;

    /// <summary>The showcase ignores input for this time, since the click that begins it must not end it.</summary>
    private const float MinShowcaseSeconds = 1;

    /// <summary>Initial field of view for each new vehicle, unless a large one needs more.</summary>
    public float usualFov = 60;

    private Vector2 _recoveryInput;
    private Vector2 _defaultView;
    private (Vector3 Target, int MinY)? _default;
    private float _minFov;
    private (float X, float Y, float Distance, float Fov) _saved;
    private int _segmentIndex = -1;
    private float _segmentTime;
    private bool _isFading;

    /// <summary>Until this time, input does not end the showcase.</summary>
    private float _ignoreInputUntil;
    private Quaternion _startRotation, _endRotation;

    private static bool IsAnythingPressed
    {
        get
        {
            foreach (ref readonly InputEvent input in SceneHost.Current.Service<InputDevices>().Events)
            {
                bool isPress = input.Kind switch
                {
                    // The keys for screenshots do not end the showcase.
                    InputEventKind.KeyDown => (Key)input.Code is not (Key.F11 or Key.F12),
                    InputEventKind.MouseDown => input.Code == (int)MouseButton.Left,
                    _ => input.Kind is InputEventKind.TouchDown or InputEventKind.GamepadDown
                };
                if (isPress)
                    return true;
            }

            return false;
        }
    }

    /// <summary>Adapts the camera's target, pitch limit and field of view to the size of the vehicle.</summary>
    /// <param name="size">Size of the vehicle, in metres.</param>
    public void Frame(Vector3 size)
    {
        const float aspect = 1.5f, middle = 0.45f, tallestTank = 5.75f, lowestEye = 0.3f;   // the tallest tank is measured with its aerials
        (Vector3 usualTarget, int usualMinY) = _default ??= (target!.LocalPosition, minY);
        target!.LocalPosition = size.Y > tallestTank || size.Y > size.Z ? Vector3.UnitY * MathF.Min(size.Y * middle, orbitDistance / 4) : usualTarget;

        // Raise the lower limit of the pitch: from a greater distance, the usual one would put the camera below the ground.
        minY = Math.Max(usualMinY, (int)MathF.Ceiling(MathF.Asin(Math.Clamp((lowestEye - target.LocalPosition.Y) / orbitDistance, -1, 1)) / Turn.ToRadians));
        float halfWidth = MathF.Asin(MathF.Min(size.Z / 2 / orbitDistance, 0.9f));
        _minFov = 2 * MathF.Atan(MathF.Tan(halfWidth) / aspect) / Turn.ToRadians;
    }

    public bool IsHeroMode { get; private set; }

    public void EnterHeroMode()
    {
        _saved = (x, y, orbitDistance, targetFov);
        IsHeroMode = true;
        _ignoreInputUntil = GameTime.Now + MinShowcaseSeconds;
        NextSegment();
    }

    public void ExitHeroMode()
    {
        if (!IsHeroMode)
            return;

        IsHeroMode = false;
        (x, y, orbitDistance, targetFov) = _saved;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        _defaultView = new Vector2(x, y);
        targetFov = usualFov;
        GameEventManager.OnNewVehicleSpawned.AddListener(HandleNewVehicle);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (_recoveryInput != Vector2.Zero)
            (x, y) = (_recoveryInput.X, _recoveryInput.Y);
    }

    protected override void OnDisabled()
    {
        _recoveryInput = new Vector2(x, y);
        base.OnDisabled();
    }

    protected override void OnRemoved() => GameEventManager.OnNewVehicleSpawned.RemoveListener(HandleNewVehicle);

    protected override void OnFrame(float dt)
    {
        if (IsHeroMode)
            AdvanceShowcase(dt);
        else
            base.OnFrame(dt);
    }

    private void AdvanceShowcase(float dt)
    {
        float duration = HeroSegment.All[_segmentIndex].Duration;
        _segmentTime += dt;
        if (!_isFading && _segmentTime >= duration - FadeDuration)
        {
            _isFading = true;
            Fade(isDark: true);
        }

        if (_segmentTime >= duration)
        {
            NextSegment();
            _ignoreInputUntil = Math.Max(_ignoreInputUntil, GameTime.Now + FadeDuration);
            Fade(isDark: false);
        }
        else
        {
            ApplyPoseAt(Smoothing.SmoothStep(_segmentTime / duration));
        }

        if (GameTime.Now >= _ignoreInputUntil && IsAnythingPressed)
            LeaveHeroMode();
    }

    private void NextSegment()
    {
        int[] others = [.. Enumerable.Range(0, HeroSegment.All.Length).Where(next => next != _segmentIndex)], free = Array.FindAll(others, IsFree);
        _segmentIndex = Rand.Game.Pick(free.Length > 0 ? free : others);
        _segmentTime = 0;
        _isFading = false;
        HeroSegment segment = HeroSegment.All[_segmentIndex];
        _startRotation = GetLookRotation(segment.StartPos);
        _endRotation = GetLookRotation(segment.EndPos);
        ApplyPoseAt(0);
    }

    /// <summary>
    /// Whether the camera's path in a shot is free. A path that passes beside a tank may
    /// hit the nose of a long aircraft, or a building if the garage is a battlefield.
    /// </summary>
    private bool IsFree(int segment)
    {
        const int obstacles = RayUtil.ArmourMask | SceneLayers.NonWaterEnvironmentMasks;
        (Vector3 start, Vector3 end) = (GetPositionAt(segment, 0), GetPositionAt(segment, 1));
        Vector3 toEnd = end - start;

        // Cast in both directions, in case one end lies inside a collider.
        return !Physics.Raycast(start, Vector3.Normalize(toEnd), out _, toEnd.Length(), obstacles) && !Physics.Raycast(end, Vector3.Normalize(-toEnd), out _, toEnd.Length(), obstacles);
    }

    private Vector3 GetPositionAt(int segment, float t)
    {
        Vector3 position = Vector3.Lerp(HeroSegment.All[segment].StartPos, HeroSegment.All[segment].EndPos, t) * MathF.Max(1, orbitDistance / ReferenceOrbitDistance);
        return target!.Position + Vector3.Transform(position, target.Rotation);
    }

    private Quaternion GetLookRotation(Vector3 position) => Turn.Look(Vector3.Transform(LookAtOffset - position, target!.Rotation));

    private void ApplyPoseAt(float t)
    {
        HeroSegment segment = HeroSegment.All[_segmentIndex];
        orbitCamera!.Transform.SetPose(GetPositionAt(_segmentIndex, t), Quaternion.Slerp(_startRotation, _endRotation, t));
        orbitCamera.FieldOfView = segment.StartFov + (segment.EndFov - segment.StartFov) * t;
    }

    /// <summary>Ends the showcase and notifies the garage's screen, which shows its panels again.</summary>
    private void LeaveHeroMode()
    {
        ExitHeroMode();
        VtrEventManager.DispatchEvent(new GarageHeroCameraToggledEvent { IsActive = false });
    }

    private void HandleNewVehicle(BaseInitSystem vehicle)
    {
        if (IsHeroMode)
            LeaveHeroMode();
        targetFov = MathF.Max(usualFov, _minFov);
        (x, y) = (_defaultView.X, _defaultView.Y);
    }

    private static void Fade(bool isDark) => VtrEventManager.DispatchEvent(new GarageHeroFadeEvent { FadeIn = isDark });
}
