namespace Vantrel.Core;

public struct IntroCameraHostConfig
{
    public IIntroCameraHost? host;
}

/// <param name="duration">In seconds.</param>
public readonly record struct IntroCameraConfig(float duration);

/// <summary>Flies the camera to a newly spawned unit, from one of several positions around it to the usual view. The player can skip it.</summary>
public sealed class IntroCameraController : GameComponent<IntroCameraHostConfig>, IPlayerCameraMode
{
    /// <summary>In pixels: a shorter movement of a finger is a tap, which does not end the intro.</summary>
    private const float SwipeThreshold = 80;
    private const float DefaultDistance = 5;

    /// <summary>The point that the camera looks at before it starts, relative to the unit.</summary>
    private static readonly Vector3 LookAtOffset = new(0, 0.5f, 0);
    private static readonly Vector3[] StartPositions =
    [
        new(0, 2, -15), new(-5, 0.8f, -3), new(5, 1, 0), new(-5, 0.5f, -2),
        new(3, 1, -4), new(0, 4, -8), new(-3, 0.4f, -8), new(4, 2, -2)
    ];

    private IntroCameraConfig _introConfig;
    private float _elapsed;
    private bool _isCompleted;
    private Vector3 _startWorldPos;
    private Vector3 _bodyStartPos;
    private Quaternion _startRot = Quaternion.Identity;
    private Vector2? _pointerDownPos;

    public EPlayerCameraMode Mode => EPlayerCameraMode.Intro;
    public bool CanUserTrigger => false;
    private IIntroCameraHost Host => Config.host!;

    public void Setup(IntroCameraConfig config) => _introConfig = config;

    public void OnEnter()
    {
        _elapsed = 0;
        _isCompleted = false;
        Host.OnIntroEnter();

        Transform body = Host.IntroBodyTransform!;
        _bodyStartPos = body.Position;
        float scale = MathF.Max(Host.GetIntroStartDistance() / DefaultDistance, 1);
        _startWorldPos = body.Position + body.DirectionToWorld(Rand.Game.Pick(StartPositions) * scale);
        _startRot = Turn.Look(body.Position + body.DirectionToWorld(LookAtOffset) - _startWorldPos);
        Host.DetachCameraForCinematic();
        Host.CameraTransform?.SetPose(_startWorldPos, _startRot);
        InputActionManager.Instance.menuControl.DeathCamera.Skip.Performed += OnSkip;
    }

    public void OnExit()
    {
        InputActionManager.Instance.menuControl.DeathCamera.Skip.Performed -= OnSkip;
        Host.OnIntroExit();
    }

    public void Update()
    {
        if (_isCompleted)
            return;

        InputDevices devices = SceneHost.Current.Service<InputDevices>();
        if (devices.Touch.IsConnected ? HasSwiped(devices.Touch) : HasClicked(devices.Mouse))
            Skip();
    }

    public void FixedUpdate() { }

    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view)
    {
        view.Mode = EPlayerCameraMode.Intro;
        if (_isCompleted)
            return;

        _elapsed += Host.FrameDeltaTime;
        float time = _introConfig.duration > 0 ? Math.Clamp(_elapsed / _introConfig.duration, 0, 1) : 1;
        float t = Smoothing.SmoothStep(time);
        Host.GetIntroEndPose(out Vector3 position, out Quaternion rotation);

        // The start of the camera's flight moves with the unit: otherwise an aircraft would fly out of the picture.
        view.Position = Vector3.Lerp(_startWorldPos + Host.IntroBodyTransform!.Position - _bodyStartPos, position, t);
        view.Rotation = Quaternion.Slerp(_startRot, rotation, t);
        if (time >= 1)
            Skip();
    }

    /// <summary>Ends the intro at the pose where the usual view begins.</summary>
    public void Skip()
    {
        if (_isCompleted)
            return;

        Host.GetIntroEndPose(out Vector3 position, out Quaternion rotation);
        Host.CameraTransform?.SetPose(position, rotation);
        _isCompleted = true;
        Host.OnIntroCompleted();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _introConfig = default;
        _elapsed = 0;
        _isCompleted = false;
        _startWorldPos = _bodyStartPos = Vector3.Zero;
        _startRot = Quaternion.Identity;
        _pointerDownPos = null;
    }

    private bool HasSwiped(Touchscreen touch)
    {
        Finger? finger = touch.Fingers.Cast<Finger?>().FirstOrDefault();
        _pointerDownPos = finger is null ? null : _pointerDownPos ?? finger.Value.Position;
        if (_pointerDownPos is not { } start || Vector2.Distance(start, finger!.Value.Position) < SwipeThreshold)
            return false;

        _pointerDownPos = null;
        return true;
    }

    private static bool HasClicked(Mouse mouse) =>
        mouse.WasPressed(MouseButton.Left) || mouse.WasPressed(MouseButton.Right) || mouse.WasPressed(MouseButton.Middle);

    private void OnSkip(InputActionContext context) => Skip();
}
