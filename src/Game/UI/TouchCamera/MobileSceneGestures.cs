using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>Effect of a one-finger drag on the camera. With <c>None</c>, two fingers do not move it either.</summary>
public enum EMobileDragMode { Orbit = 0, Pan = 1, None = 2 }

/// <param name="SpreadRatio">Distance between the fingers at the start of the pinch, divided by the current one.</param>
/// <param name="MidpointDelta">Movement since the last event.</param>
/// <param name="TwistDegrees">Clockwise rotation since the last event.</param>
public readonly record struct MobilePinch(float SpreadRatio, Vector2 MidpointDelta, float TwistDegrees);

/// <summary>
/// Recognizes taps, drags and pinches on a scene view. They can also control a free camera. Positions are in units of the interface,
/// from the upper left.
/// </summary>
public sealed class MobileSceneGestures(Control view, TouchCameraInput input)
{
    private const float TapDistanceThreshold = 10;

    /// <summary>In milliseconds between the timestamps of the events, so that a slow frame does not turn a tap into a drag.</summary>
    private const ulong TapTimeThreshold = 250;

    /// <summary>In metres, for each unit of a drag and each metre of the camera's distance.</summary>
    private const float PanPerPixelPerUnit = 0.0016f;

    /// <summary>Below this distance between the fingers, zoom and rotation are ignored.</summary>
    private const float MinPinchSpread = 20;

    private FreeCamera? _camera;
    private bool _active;
    private IPointer? _primary, _secondary;
    private Vector2 _primaryPos, _secondaryPos, _pressPos;
    private ulong _pressTime;
    private bool _tapCandidate, _dragging;
    private float _pinchSpread, _pinchStartReach, _pinchAngle;
    private Vector2 _pinchMidpoint;

    public Action<Vector2>? onTap { get; set; }
    public Action<Vector2>? onDragBegin { get; set; }

    /// <summary>Called with the position, and the movement since the last event.</summary>
    public Action<Vector2, Vector2>? onDrag { get; set; }

    public Action<Vector2>? onDragEnd { get; set; }
    public Action? onPinchBegin { get; set; }
    public Action<MobilePinch>? onPinch { get; set; }

    public EMobileDragMode DragMode { get; set; }
    public bool Pinching => _secondary is not null;

    private FreeCamera? DrivenCamera => _active && DragMode != EMobileDragMode.None && _camera is { IsInputLocked: false } ? _camera : null;
    private float Spread => Vector2.Distance(_primaryPos, _secondaryPos);
    private Vector2 Midpoint => (_primaryPos + _secondaryPos) / 2;
    private float Angle => MathF.Atan2(_secondaryPos.Y - _primaryPos.Y, _secondaryPos.X - _primaryPos.X) * Turn.ToDegrees;

    public void SetCamera(FreeCamera? camera) => _camera = camera;

    public void SetActive(bool active)
    {
        _active = active;
        if (!active)
            Reset();
    }

    public void Attach()
    {
        view.PointerPressed += HandlePressed;
        view.PointerMoved += HandleMoved;
        view.PointerReleased += HandleReleased;
        view.PointerCaptureLost += HandleCancelled;
    }

    public void Detach()
    {
        Reset();
        view.PointerPressed -= HandlePressed;
        view.PointerMoved -= HandleMoved;
        view.PointerReleased -= HandleReleased;
        view.PointerCaptureLost -= HandleCancelled;
    }

    /// <summary>Cancels all gestures.</summary>
    public void Reset()
    {
        _primary = _secondary = null;
        _tapCandidate = false;
        EndDrag();
    }

    private static Vector2 GetPosition(PointerEventArgs e) => e.GetPosition(null) is var (x, y) ? new Vector2((float)x, (float)y) : default;

    private void HandlePressed(object? sender, PointerPressedEventArgs e)
    {
        if (_primary is null || !_active)
        {
            BeginPress(e, e.Pointer, GetPosition(e), e.GetCurrentPoint(view).Properties.IsLeftButtonPressed);
            view.Focus();
        }
        else if (_secondary is null && e.Pointer != _primary)
        {
            (_secondary, _secondaryPos, _tapCandidate) = (e.Pointer, GetPosition(e), false);
            EndDrag();
            (_pinchSpread, _pinchMidpoint, _pinchAngle, _pinchStartReach) = (Spread, Midpoint, Angle, _camera?.Reach ?? 0);
            onPinchBegin?.Invoke();
        }
    }

    private void HandleMoved(object? sender, PointerEventArgs e)
    {
        Vector2 delta = GetPosition(e) - _primaryPos;
        if (e.Pointer == _primary)
            _primaryPos = GetPosition(e);
        else if (e.Pointer == _secondary)
            _secondaryPos = GetPosition(e);
        else
            return;

        _tapCandidate &= IsPress(e);
        if (Pinching)
            UpdatePinch();
        else if (!_tapCandidate)
            Drag(delta);
    }

    private void HandleReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (Pinching && (e.Pointer == _primary || e.Pointer == _secondary))
        {
            // The remaining finger continues as a drag, but can no longer tap.
            (IPointer finger, Vector2 position) = e.Pointer == _primary ? (_secondary!, _secondaryPos) : (_primary!, _primaryPos);
            _secondary = null;
            BeginPress(e, finger, position, mayTap: false);
        }
        else if (e.Pointer == _primary)
        {
            _primaryPos = GetPosition(e);
            bool isTap = _tapCandidate && IsPress(e) && !TransformGizmoManager.IsHeld;
            Reset();
            if (isTap)
                onTap?.Invoke(_primaryPos);
        }
    }

    private void HandleCancelled(object? sender, PointerCaptureLostEventArgs e)
    {
        if (e.Pointer == _primary || e.Pointer == _secondary)
            Reset();
    }

    private void BeginPress(PointerEventArgs e, IPointer finger, Vector2 position, bool mayTap) =>
        (_primary, _primaryPos, _pressPos, _pressTime, _tapCandidate) = (finger, position, position, e.Timestamp, mayTap);

    private bool IsPress(PointerEventArgs e) => e.Timestamp - _pressTime < TapTimeThreshold && Vector2.Distance(_primaryPos, _pressPos) < TapDistanceThreshold;

    private void Drag(Vector2 delta)
    {
        if (!_dragging)
        {
            _dragging = true;
            onDragBegin?.Invoke(_pressPos);
        }

        onDrag?.Invoke(_primaryPos, delta);
        if (DragMode == EMobileDragMode.Pan)
            Pan(delta);
        else if (DrivenCamera is not null)
            input.look += delta with { Y = -delta.Y };
    }

    private void EndDrag()
    {
        if (!_dragging)
            return;

        _dragging = false;
        onDragEnd?.Invoke(_primaryPos);
    }

    private void UpdatePinch()
    {
        bool isMeasurable = Spread > MinPinchSpread && _pinchSpread > MinPinchSpread;
        var pinch = new MobilePinch(isMeasurable ? _pinchSpread / Spread : 1, Midpoint - _pinchMidpoint, isMeasurable ? Turn.Delta(_pinchAngle, Angle) : 0);
        (_pinchMidpoint, _pinchAngle) = (Midpoint, Angle);
        onPinch?.Invoke(pinch);
        if (isMeasurable)
            DrivenCamera?.Reach = pinch.SpreadRatio * _pinchStartReach;
        Pan(pinch.MidpointDelta);
    }

    /// <summary>Pans the camera, so that the scene follows the finger.</summary>
    private void Pan(Vector2 delta)
    {
        if (DrivenCamera is not { target: { } pivot } camera)
            return;

        // An orthographic camera has no distance: use the distance at which the default field of view would show the same height.
        float distance = camera.IsOrthographic ? camera.OrthographicSize / MathF.Tan(FreeCameraTuneControls.DefaultFov / 2 * Turn.ToRadians) : camera.GetDistance();
        pivot.Position += (delta.Y * camera.CameraTransform.Up - delta.X * camera.CameraTransform.Right) * (distance * PanPerPixelPerUnit);
    }
}
