using System.Globalization;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>
/// Number field that is also changed by dragging sideways on a surface beside it. A drag over the window's whole width changes the value by
/// <see cref="dragScale"/>, times the player's sensitivity. See also <see cref="isRelative"/>.
/// </summary>
public sealed class NumberScrubControl
{
    /// <summary>Touch slop: the movement after which a press counts as a drag or a scroll.</summary>
    private const double GestureSlopPx = 4;

    /// <summary>Smaller values are shown with up to six decimals, others with three.</summary>
    private const float ExtraDecimalsBelow = 0.1f;

    private readonly Control _scrub;
    private readonly TextField _field;
    private readonly TextFieldCommitRelay _commitRelay;

    private GesturePhase _phase;
    private Point _last;
    private double _movedX, _movedY;
    private float _dragValue, _scrubScale = 1;
    private bool _interactable = true;
    private float? _displayedFloat;

    /// <summary>The last valid text of the field, restored when the player types something that is no number.</summary>
    private string _numberText = "";

    public NumberScrubControl(Control scrubSurface, TextField field)
    {
        (_scrub, _field) = (scrubSurface, field);
        _commitRelay = new TextFieldCommitRelay(field);
    }

    private enum GesturePhase { None = 0, Undecided = 1, Scrubbing = 2, Abandoned = 3 }

    /// <summary>Whether to show the number without its fraction while dragging.</summary>
    public bool isWholeNumber { get; set; }

    public float dragScale { get; set; } = 2;

    /// <summary>
    /// Whether a drag changes large values faster than small ones. Suits values of any magnitude: fog density is a thousandth, engine power
    /// thousands. Not for positions, which would move too slowly near zero.
    /// </summary>
    public bool isRelative { get; set; }

    /// <summary>Returns the sensitivity of dragging. Called at each press, as the player can change this setting.</summary>
    public Func<float>? sensitivityProvider { get; set; }

    /// <summary>Called with the text of each new value, and whether the drag still continues.</summary>
    public Action<string, bool>? onValueChanged { get; set; }

    public Action? onBeginDrag { get; set; }
    public Action? onEndDrag { get; set; }

    /// <summary>Parses the text of a field, with a decimal point or comma. False if it is no finite number.</summary>
    public static bool TryRead(string text, out float value) =>
        float.TryParse(Diacritics.ToHalfWidth(text).Replace(',', '.'), NumberStyles.Float, CultureInfo.InvariantCulture, out value) && float.IsFinite(value);

    public void Attach()
    {
        _scrub.PointerPressed += OnPressed;
        _scrub.PointerMoved += OnMoved;
        _scrub.PointerReleased += OnReleased;
        _scrub.PointerCaptureLost += OnCaptureLost;
        _commitRelay.onCommit = OnTyped;
        _commitRelay.Attach();
    }

    public void Detach()
    {
        _scrub.PointerPressed -= OnPressed;
        _scrub.PointerMoved -= OnMoved;
        _scrub.PointerReleased -= OnReleased;
        _scrub.PointerCaptureLost -= OnCaptureLost;
        _commitRelay.Detach();
        _phase = GesturePhase.None;
        ResetCallbacks();
    }

    public void ResetCallbacks()
    {
        (onValueChanged, onBeginDrag, onEndDrag) = (null, null, null);
        _displayedFloat = null;
    }

    public void SetInteract(bool interact)
    {
        _interactable = interact;
        _field.IsEnabled = interact;
    }

    /// <summary>Shows a value without raising a change.</summary>
    public void SetDisplayValue(float value)
    {
        if (value == _displayedFloat)
            return;

        ShowText(value.ToString(MathF.Abs(value) < ExtraDecimalsBelow ? "0.000###" : "0.000", CultureInfo.InvariantCulture));
        _displayedFloat = value;
    }

    /// <inheritdoc cref="SetDisplayValue(float)"/>
    public void SetDisplayValue(int value) => ShowText(value.ToString(CultureInfo.InvariantCulture));

    /// <inheritdoc cref="SetDisplayValue(float)"/>
    public void SetDisplayValue(object? value)
    {
        if (value is float number)
            SetDisplayValue(number);
        else
            ShowText(Convert.ToString(value, CultureInfo.InvariantCulture) ?? "");
    }

    private void ShowText(string text)
    {
        _displayedFloat = null;
        _numberText = text;
        _field.SetQuietly(text);
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        if (!_interactable || !e.Properties.IsLeftButtonPressed)
            return;

        // Continue from the exact value, of which the field may show fewer digits.
        if (_displayedFloat is { } shown)
            _dragValue = shown;
        else
            _ = TryRead(_field.Value, out _dragValue);
        _scrubScale = (sensitivityProvider?.Invoke() ?? 1) * GetScrubScale(MathF.Abs(_dragValue));
        (_phase, _last, _movedX, _movedY) = (GesturePhase.Undecided, e.GetPosition(null), 0, 0);
        e.Pointer.Capture(_scrub);
        e.Handled = true;
    }

    private float GetScrubScale(float size) => isRelative && size > 0 ? MathF.Max(dragScale * MathF.Min(size, 1), size) : dragScale;

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        if (_phase is GesturePhase.None or GesturePhase.Abandoned)
            return;

        Point at = e.GetPosition(null);
        Avalonia.Vector delta = at - _last;
        _last = at;
        if (_phase == GesturePhase.Undecided && !TryBeginScrub(delta, e))
            return;

        // Keep the list that contains the field from scrolling.
        e.PreventGestureRecognition();
        e.Handled = true;
        Scrub(delta.X);
    }

    /// <summary>Starts a drag once the pointer has moved far enough sideways. A vertical movement by touch scrolls the list instead.</summary>
    private bool TryBeginScrub(Avalonia.Vector delta, PointerEventArgs e)
    {
        _movedX += Math.Abs(delta.X);
        _movedY += Math.Abs(delta.Y);
        if (_movedY >= GestureSlopPx && _movedY >= _movedX && e.Pointer.Type != PointerType.Mouse)
        {
            _phase = GesturePhase.Abandoned;
            e.Pointer.Capture(null);
            return false;
        }

        if (_movedX < GestureSlopPx)
            return false;

        _phase = GesturePhase.Scrubbing;
        onBeginDrag?.Invoke();
        return true;
    }

    private void Scrub(double deltaX)
    {
        double width = Math.Max(1, TopLevel.GetTopLevel(_scrub)?.ClientSize.Width ?? 1);
        _dragValue += (float)(deltaX / width) * _scrubScale;
        if (isWholeNumber)
            SetDisplayValue((int)_dragValue);
        else
            SetDisplayValue(_dragValue);
        onValueChanged?.Invoke(_dragValue.ToString("R", CultureInfo.InvariantCulture), true);
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (_phase != GesturePhase.None)
            e.Pointer.Capture(null);

        // Losing the capture has already ended a drag, but not an abandoned gesture.
        End();
    }

    private void OnCaptureLost(object? sender, PointerCaptureLostEventArgs e)
    {
        if (_phase != GesturePhase.Abandoned)
            End();
    }

    private void End()
    {
        GesturePhase ended = _phase;
        _phase = GesturePhase.None;
        if (ended == GesturePhase.Scrubbing)
            onEndDrag?.Invoke();
    }

    private void OnTyped(string text)
    {
        if (_phase == GesturePhase.Scrubbing)
            return;

        if (!TryRead(text, out _))
        {
            _field.SetQuietly(_numberText);
            return;
        }

        // The field now shows the player's text, not the last value that was set.
        (_displayedFloat, _numberText) = (null, text);
        onValueChanged?.Invoke(text, false);
    }
}
