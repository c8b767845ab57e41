namespace Vantrel.Engine;

public sealed partial class InputAction
{
    /// <summary>A control is let go well below the point at which it was pressed, so that a trembling finger fires once.</summary>
    private const float ReleaseShare = 0.75f;

    /// <summary>Controls that were already down when the action was switched on, and have not been let go since.</summary>
    private readonly HashSet<InputControl> _ignoredControls = [];
    private List<ResolvedBinding> _readers = [];

    /// <summary>A bit for each kind of device that can move this action.</summary>
    private int _deviceKinds;
    private InputActions? _service;
    private InputBinding? _pressedBy, _lastPressedBy;
    private InputControl? _control;
    private int _pressedAt, _releasedAt, _performedAt;

    /// <summary>Counts the phases that were told.</summary>
    private int _turn;

    public bool IsEnabled => _service is not null;

    /// <summary>The value now; of a pair of axes the horizontal one.</summary>
    public float Value => Vector.X;
    public Vector2 Vector { get; private set; }

    /// <summary>The value at the last press. With few pictures a second, it is let go again before anybody asks which way it went.</summary>
    public float PressValue { get; private set; }

    /// <summary>Held now, or at least for a moment of this frame: with few pictures a second, a whole click lies between two of them.</summary>
    public bool IsPressed => _pressedBy is not null || WasPressedThisFrame;
    public bool WasPressedThisFrame => IsNow(_pressedAt);

    /// <summary>False if the player did not let go but lost the focus or the device.</summary>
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

    /// <summary>Switches the action off. If it is held, it ends as cancelled.</summary>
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

    /// <summary>Looks for the controls anew, after devices or bindings have changed.</summary>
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

    /// <summary>True if this press may be the beginning of one of its short cuts.</summary>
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

    /// <summary>Reads the controls and goes through the phases that follow from them.</summary>
    internal void Update(double time, bool isCancelled)
    {
        if (_ignoredControls.Count > 0)
            _ignoredControls.RemoveWhere(static control => control.VectorForActions == Vector2.Zero);

        // The binding that is pushed furthest drives the action.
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

    /// <summary>True if the action is pressed from now on. <paramref name="released"/> is the binding that let go.</summary>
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
    /// Tells the handlers, unless one of them moves the action on, as by switching it off: the others have then heard what
    /// came later, and must not hear this after it. False in that case.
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

    /// <summary>What is down now was pressed for something else, unless it drove this action <paramref name="before"/>.</summary>
    private void SpendWhatIsHeld(HashSet<InputControl>? before = null)
    {
        foreach (InputControl control in _readers.SelectMany(reader => reader.Controls))
        {
            if (control.ReturnsToRest && control.VectorForActions != Vector2.Zero && before?.Contains(control) != true)
                _ignoredControls.Add(control);
        }
    }

    /// <summary>False if this press belongs to another action on the same control, or to what lies above.</summary>
    private bool IsMeantBy(InputControl pressed) =>
        Map?.TakesPress?.Invoke(pressed) != false
        && !_rivals.Exists(rival => rival.Other._readers.Exists(reader => reader.Controls.Contains(pressed)) && rival.IsMeant());

    private bool IsNow(int frame) => frame != 0 && frame == _service?.Frame;
}
