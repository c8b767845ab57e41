namespace Vantrel.Core;

/// <summary>Limits how often a camera renders into its texture: at a frame rate, every frame, or on request.</summary>
public sealed class CertainFrameCameraRTComponent : SceneComponent
{
    public Camera? targetCam;

    /// <summary>Frames a second. 0: every frame. Negative: only on request.</summary>
    [Stored] private int _limitFrame = 15;

    private State _state;
    private int _armedFrame = -1;
    private float _t;

    /// <summary>Raised after each rendered frame, but not if the camera renders every frame.</summary>
    public event Action? OnTick;

    private enum State { Idle = 0, ArmNextFrame = 1, Rendering = 2 }

    private bool IsStop => _limitFrame < 0;
    private bool IsContinuous => _limitFrame == 0;

    public void SetLimitFrame(int limitFrame)
    {
        _limitFrame = limitFrame;
        _t = 0;
        ApplyModeImmediate();
    }

    /// <summary>Requests one rendered frame, in the next frame of the game.</summary>
    public void ArmOneFrame()
    {
        _state = State.ArmNextFrame;
        _armedFrame = GameTime.Frame + 1;
    }

    protected override void OnEnabled()
    {
        Camera.Drawn += OnCameraDrawn;
        ApplyModeImmediate();
    }

    protected override void OnFrame(float dt)
    {
        if (IsStop || targetCam is null)
            return;

        if (IsContinuous)
        {
            targetCam.Enabled = true;
            return;
        }

        _t += GameTime.RealDelta;
        if (_state == State.Idle && _t >= 1f / _limitFrame)
        {
            ArmOneFrame();
            _t = 0;
        }
    }

    protected override void OnLateFrame(float dt)
    {
        if (targetCam is null || _state != State.ArmNextFrame || GameTime.Frame < _armedFrame)
            return;

        targetCam.Enabled = true;
        _state = State.Rendering;
    }

    protected override void OnDisabled()
    {
        Camera.Drawn -= OnCameraDrawn;
        Stop();
    }

    private void ApplyModeImmediate()
    {
        if (targetCam is null)
            return;

        Stop();
        if (IsContinuous)
            targetCam.Enabled = true;
        else if (!IsStop)
            ArmOneFrame();
    }

    private void OnCameraDrawn(Camera camera)
    {
        if (_state != State.Rendering || camera != targetCam)
            return;

        OnTick?.Invoke();
        Stop();
    }

    private void Stop()
    {
        if (targetCam is not null)
            targetCam.Enabled = false;
        _state = State.Idle;
    }
}
