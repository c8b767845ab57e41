using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Touch controls of a free camera: joystick, buttons for up and down, speed toggle, and distance slider.</summary>
public sealed class MobileCameraControls : IDisposable
{
    private const string PressedClass = "g-mob-elev-btn--pressed";

    private readonly Control _cluster;
    private readonly TouchCameraInput _input;
    private readonly UIJoystickElement _joystick;
    private readonly PointerTracker _elevate, _depress;
    private readonly Toggle _accelerate;
    private readonly SliderField _distance;
    private FreeCamera? _camera;
    private float _climb;
    private bool _active;

    public MobileCameraControls(Control cluster, TouchCameraInput input)
    {
        (_cluster, _input) = (cluster, input);
        _joystick = new UIJoystickElement(_cluster.Part<Control>("mobile-joystick-bg"), _cluster.Part<Control>("mobile-joystick-handle"));
        _accelerate = _cluster.Part<Toggle>("mobile-accelerate-toggle");
        _distance = _cluster.Part<SliderField>("mobile-camera-distance-slider");
        _elevate = new PointerTracker(_cluster.Part<Control>("mobile-elevate-button")) { PressedClass = PressedClass };
        _depress = new PointerTracker(_cluster.Part<Control>("mobile-depress-button")) { PressedClass = PressedClass };

        // If both buttons are held, only the one pressed last counts, until it is released.
        _elevate.Pressed += () => _climb = 1;
        _depress.Pressed += () => _climb = -1;
        _elevate.Released += _ => _climb = _depress.IsDown ? -1 : 0;
        _depress.Released += _ => _climb = _elevate.IsDown ? 1 : 0;
    }

    public void BindL10n() => _accelerate.Content = LocalizationManager.Get("MW_Fast");

    public void SetCamera(FreeCamera? camera)
    {
        _camera = camera;
        ShowReach();
    }

    public void SetActive(bool active)
    {
        _active = _cluster.Part<Control>("mobile-joystick").IsVisible = _cluster.Part<Control>("mobile-elevation").IsVisible = active;
        if (!active)
            ResetInput();
    }

    public void Attach() => _distance.Changed += OnDistanceChanged;

    public void Detach() => _distance.Changed -= OnDistanceChanged;

    /// <summary>Call this once a frame.</summary>
    public void Tick()
    {
        if (!_active || _camera is null)
            return;

        _input.move = new Vector3(_joystick.Direction, _climb);
        _input.accelerate = _accelerate.Value;
        ShowReach();
    }

    public void ResetInput()
    {
        _elevate.Cancel();
        _depress.Cancel();
        _input.Reset();
    }

    public void Dispose()
    {
        _joystick.Dispose();
        _camera = null;
    }

    private void ShowReach()
    {
        if (_camera is null)
            return;

        _distance.SetRangeQuietly(_camera.ReachRange.Least, _camera.ReachRange.Most);
        _distance.SetQuietly(_camera.Reach);
    }

    private void OnDistanceChanged(float distance) => _camera?.Reach = distance;
}
