namespace Vantrel.Engine;

/// <summary>A binding, or a composite with its parts, with the device controls that it resolves to.</summary>
internal sealed class ResolvedBinding
{
    /// <summary>
    /// Seconds after which a held modifier keeps its own function, instead of beginning shortcuts: a pilot who lowers the
    /// throttle can still roll.
    /// </summary>
    private const double OwnUse = 1;

    private enum Role { Right, Left, Up, Down, Modifier, Whole }

    private readonly (InputControl Control, Role Role)[] _controls;

    /// <summary>For a shortcut: whether it is pressed, and whether its key was held at the last update.</summary>
    private bool _isActing, _wasKeyHeld;
    private double? _modifierSince;

    private ResolvedBinding(InputBinding binding, (InputControl, Role)[] controls)
    {
        Binding = binding;
        _controls = controls;
    }

    public InputBinding Binding { get; }
    public IEnumerable<InputControl> Controls => _controls.Select(c => c.Control);
    public IEnumerable<InputControl> Modifiers => _controls.Where(static c => c.Role == Role.Modifier).Select(static c => c.Control);
    public bool IsShortcut => Binding.Composite == CompositeKind.Modifier;

    /// <summary>Whether the player has just pressed this shortcut, as of the last <see cref="Read"/>.</summary>
    public bool HasBegun { get; private set; }

    /// <summary>Resolves the bindings of an action. A composite becomes one result.</summary>
    public static List<ResolvedBinding> FindAll(IReadOnlyList<InputBinding> bindings, BindingMask? mask, IReadOnlyList<InputDevice> devices)
    {
        var readers = new List<ResolvedBinding>();
        for (int i = 0; i < bindings.Count; i++)
        {
            InputBinding binding = bindings[i];
            var controls = new List<(InputControl, Role)>();
            if (binding.Composite == CompositeKind.None)
                Find(binding, Role.Whole);
            for (; i + 1 < bindings.Count && bindings[i + 1].IsPart; i++)
                Find(bindings[i + 1], RoleOf(bindings[i + 1].Name));

            if (controls.Count > 0)
                readers.Add(new ResolvedBinding(binding, [.. controls]));

            void Find(InputBinding source, Role role)
            {
                if (source.EffectivePath.Length == 0 || mask?.Fits(source) == false)
                    return;

                ControlPath path = ControlPath.Parse(source.EffectivePath);
                controls.AddRange(devices.SelectMany(path.FindAll).Select(control => (control, role)));
            }
        }

        return readers;
    }

    public static bool IsRole(CompositeKind composite, string name) => composite switch
    {
        CompositeKind.Axis => name is "negative" or "positive",
        CompositeKind.Vector => name is "up" or "down" or "left" or "right",
        _ => name is "modifier" or "binding"
    };

    /// <summary>
    /// The current value, and the control with the greatest influence on it. Controls in <paramref name="spent"/> count as at
    /// rest.
    /// </summary>
    public Vector2 Read(HashSet<InputControl> spent, double time, out InputControl? strongest)
    {
        strongest = null;
        float most = 0;
        Vector2 whole = Vector2.Zero;
        Span<float> directions = stackalloc float[4];
        bool hasModifier = false, isModifierInUse = false;
        directions.Clear();

        foreach ((InputControl control, Role role) in _controls)
        {
            Vector2 value = control.ReadFrom(IsShortcut ? control.Device.ActionValues : control.Device.PlainValues);
            float amount = value.Length();
            if (amount == 0 || spent.Contains(control))
                continue;

            if (role == Role.Modifier)
            {
                hasModifier |= amount >= InputBinding.DefaultPressPoint;
                isModifierInUse |= control.ReadFrom(control.Device.PlainValues) != Vector2.Zero;
                continue;
            }

            if (role != Role.Whole)
                directions[(int)role] = Math.Max(directions[(int)role], amount);
            if (amount <= most)
                continue;

            most = amount;
            strongest = control;
            if (role == Role.Whole)
                whole = value;
        }

        if (IsShortcut)
        {
            _modifierSince = hasModifier ? _modifierSince ?? time : null;
            if (!UpdateShortcut(isKeyHeld: strongest is not null, hasModifier && !(isModifierInUse && time - _modifierSince > OwnUse)))
                return Vector2.Zero;
        }

        if (Binding.Composite is CompositeKind.Axis or CompositeKind.Vector)
        {
            whole = new Vector2(directions[(int)Role.Right] - directions[(int)Role.Left], directions[(int)Role.Up] - directions[(int)Role.Down]);

            // A diagonal of two keys must not be faster than one key.
            if (whole.LengthSquared() > 1)
                whole = Vector2.Normalize(whole);
        }

        return Binding.Shape.Apply(whole);
    }

    /// <summary>
    /// The modifier must come first: a player who holds a key and then another one that happens to be a modifier means no
    /// shortcut.
    /// </summary>
    private bool UpdateShortcut(bool isKeyHeld, bool hasModifier)
    {
        bool wasActing = _isActing;
        _isActing = isKeyHeld && hasModifier && (wasActing || !_wasKeyHeld);
        _wasKeyHeld = isKeyHeld;
        HasBegun = _isActing && !wasActing;
        return _isActing;
    }

    private static Role RoleOf(string name) => name switch
    {
        "positive" or "right" => Role.Right,
        "negative" or "left" => Role.Left,
        "up" => Role.Up,
        "down" => Role.Down,
        "modifier" => Role.Modifier,
        _ => Role.Whole
    };
}
