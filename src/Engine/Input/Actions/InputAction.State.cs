namespace Vantrel.Engine;

public sealed partial class InputAction
{
    /// <summary>Hysteresis: a control counts as released well below its press point, so that a trembling finger fires once.</summary>
    private const float ReleaseShare = 0.75f;

    /// <summary>Held controls that count only after they have been released, such as those that were held when the action was enabled.</summary>
    private readonly HashSet<InputControl> _ignoredControls = [];
    private List<ResolvedBinding> _readers = [];

    /// <summary>Bit mask of the device kinds that can drive this action.</summary>
    private int _deviceKinds;
    private InputActions? _service;
    private InputBinding? _pressedBy, _lastPressedBy;
    private InputControl? _control;
    private int _pressedAt, _releasedAt, _performedAt;

    /// <summary>Number of phases raised so far.</summary>
    private int _turn;

    public bool IsEnabled => _service is not null;

    /// <summary>The current value; of a vector the horizontal component.</summary>
    public float Value => Vector.X;
    public Vector2 Vector { get; private set; }

    /// <summary>The value at the last press. At a low frame rate, the control may be released before the value is read.</summary>
    public float PressValue { get; private set; }

    /// <summary>True while held, and for at least one frame: at a low frame rate, a whole click can happen between two frames.</summary>
    public bool IsPressed => _pressedBy is not null || WasPressedThisFrame;
    public bool WasPressedThisFrame => IsNow(_pressedAt);

    /// <summary>False if the action ended although the player did not let go, for example because the focus was lost.</summary>
    public bool WasReleasedThisFrame => IsNow(_releasedAt);
    public bool WasPerformedThisFrame => IsNow(_performedAt);

    public void Enable()
    {
        if (IsEnabled)
            return;

        _service = SceneHost.Current.Service<InputActions>();
        _service.Add(this);
        FindControls();
        if (ChecksInitialState)
            Update(_service.Host.RealNow, isCancelled: false);
        else
            SpendWhatIsHeld();
    }

    /// <summary>Disables the action. If it is held, it ends as cancelled.</summary>
    public void Disable()
    {
        if (_service is not { } service)
            return;

        service.Remove(this);
        _readers = [];
        Update(service.Host.RealNow, isCancelled: true);
        _service = null;
        _ignoredControls.Clear();
        _pressedAt = _releasedAt = _performedAt = 0;
    }

    /// <summary>Finds the action's controls again, as after a change of devices or bindings.</summary>
    internal void Rebind()
    {
        if (_service is null)
            return;

        var before = _readers.SelectMany(reader => reader.Controls).ToHashSet();
        FindControls();
        SpendWhatIsHeld(before);
        Update(_service.Host.RealNow, isCancelled: true);
    }

    internal bool DependsOn(DeviceKind kind) => (_deviceKinds & 1 << (int)kind) != 0;

    /// <summary>Whether this press may begin one of the action's shortcuts.</summary>
    internal bool IsModifier(in InputEvent e)
    {
        foreach (ResolvedBinding reader in _readers)
        {
            if (!reader.IsShortcut)
                continue;
            foreach (InputControl modifier in reader.Modifiers)
            {
                if (modifier.IsMovedBy(e))
                    return true;
            }
        }

        return false;
    }

    /// <summary>Reads the controls and raises the resulting phases.</summary>
    internal void Update(double time, bool isCancelled)
    {
        if (_ignoredControls.Count > 0)
            _ignoredControls.RemoveWhere(static control => control.VectorForActions == Vector2.Zero);

        // The binding with the greatest value drives the action.
        ResolvedBinding? driver = null;
        Vector2 value = Vector2.Zero;
        InputControl? control = null;
        foreach (ResolvedBinding reader in _readers)
        {
            Vector2 candidate = Shape.Apply(reader.Read(_ignoredControls, time, out InputControl? strongest));
            if (reader.HasBegun && IsHeard)
                _service!.TakeForShortcut(reader);
            if (candidate.LengthSquared() > value.LengthSquared())
                (driver, value, control) = (reader, candidate, strongest);
        }

        bool wasAtRest = Vector == Vector2.Zero;
        if (wasAtRest && control is not null && !IsMeantBy(control))
        {
            _ignoredControls.Add(control);
            (driver, value, control) = (null, Vector2.Zero, null);
        }

        bool hasChanged = value != Vector;
        Vector = value;
        _control = control ?? _control;
        bool isPress = UpdatePress(driver?.Binding, value.Length(), isCancelled, out InputBinding? released);

        switch (Type)
        {
            case InputActionType.Button when isPress:
                if (Raise(InputActionPhase.Started, time))
                    Raise(InputActionPhase.Performed, time);
                break;
            case InputActionType.Button when released is not null:
                if (released.PerformsOnRelease && !isCancelled)
                    Raise(InputActionPhase.Performed, time);
                Raise(InputActionPhase.Canceled, time, isCancelled);
                break;
            case InputActionType.Value when hasChanged && value == Vector2.Zero:
                Raise(InputActionPhase.Canceled, time, isCancelled);
                break;
            case InputActionType.Value when hasChanged:
                if (!wasAtRest || Raise(InputActionPhase.Started, time))
                    Raise(InputActionPhase.Performed, time);
                break;
            case InputActionType.PassThrough when hasChanged && !isCancelled:
                Raise(InputActionPhase.Performed, time);
                break;
        }
    }

    /// <summary>Returns true if the action has just been pressed. <paramref name="released"/> is the binding that was released.</summary>
    private bool UpdatePress(InputBinding? driver, float amount, bool isCancelled, out InputBinding? released)
    {
        released = null;
        if (_pressedBy is null)
        {
            if (driver is null || amount < driver.PressPoint)
                return false;

            _pressedBy = _lastPressedBy = driver;
            _pressedAt = _service!.Frame;
            PressValue = Value;
            return true;
        }

        if (amount > 0 && amount >= _pressedBy.PressPoint * ReleaseShare)
            return false;

        released = _pressedBy;
        _pressedBy = null;
        if (!isCancelled)
            _releasedAt = _service!.Frame;
        return false;
    }

    /// <summary>
    /// Calls the handlers of a phase. Returns false if one of them has raised a later phase, as by disabling the action: the
    /// remaining handlers have then seen the later phase, and must not get this one after it.
    /// </summary>
    private bool Raise(InputActionPhase phase, double time, bool isCancelled = false)
    {
        int turn = ++_turn;
        if (phase == InputActionPhase.Performed)
            _performedAt = _service?.Frame ?? 0;

        Action<InputActionContext>? handlers = phase switch
        {
            InputActionPhase.Started => Started,
            InputActionPhase.Performed => Performed,
            _ => Canceled
        };
        if (handlers is null)
            return true;

        var context = new InputActionContext(this, phase, _control, Vector, time) { IsCancelled = isCancelled, IsHold = _lastPressedBy is { PerformsOnRelease: true } };
        foreach (Action<InputActionContext> handler in Delegate.EnumerateInvocationList(handlers))
        {
            try
            {
                handler(context);
            }
            catch (Exception e)
            {
                EngineLog.Error($"A handler of the input action '{this}' failed: {e.Message}", e);
            }

            if (turn != _turn)
                return false;
        }

        return true;
    }

    private void FindControls()
    {
        _readers = ResolvedBinding.FindAll(_bindings, Map?.Asset?.BindingMask, Map?.Asset?.Devices ?? _service!.Devices.All);
        _deviceKinds = 0;
        foreach (InputControl control in _readers.SelectMany(reader => reader.Controls))
            _deviceKinds |= 1 << (int)control.Device.Kind;
    }

    /// <summary>
    /// Ignores controls that are held now, because they were pressed for something else, unless they belonged to this
    /// action <paramref name="before"/>.
    /// </summary>
    private void SpendWhatIsHeld(HashSet<InputControl>? before = null)
    {
        foreach (InputControl control in _readers.SelectMany(reader => reader.Controls))
        {
            if (control.ReturnsToRest && control.VectorForActions != Vector2.Zero && before?.Contains(control) != true)
                _ignoredControls.Add(control);
        }
    }

    /// <summary>False if this press belongs to another action on the same control, or to a layer above.</summary>
    private bool IsMeantBy(InputControl pressed) =>
        Map?.TakesPress?.Invoke(pressed) != false
        && !_rivals.Exists(rival => rival.Other._readers.Exists(reader => reader.Controls.Contains(pressed)) && rival.IsMeant());

    private bool IsNow(int frame) => frame != 0 && frame == _service?.Frame;
}
