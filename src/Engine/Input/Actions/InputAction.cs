namespace Vantrel.Engine;

public enum InputActionType
{
    /// <summary>Performed at each press, and with some bindings also at the release.</summary>
    Button,

    /// <summary>Performed at each change until the control is back at rest.</summary>
    Value,

    /// <summary>Performed at each change that the player makes, whatever the value.</summary>
    PassThrough
}

public enum InputActionPhase { Started, Performed, Canceled }

/// <summary>What has happened to an input action, for its handlers. Control is the one that contributed most.</summary>
[LuaApi]
public readonly record struct InputActionContext(InputAction Action, InputActionPhase Phase, InputControl? Control, Vector2 Vector, double Time)
{
    /// <summary>True if the action ended although the player did not let go, for example because the focus was lost.</summary>
    public bool IsCancelled { get; init; }

    /// <summary>True if the button that was pressed means something only as long as it is held: its binding acts on release, too.</summary>
    public bool IsHold { get; init; }
    public float Value => Vector.X;
}

/// <summary>Something that the player can do, independent of the device. Code subscribes to its phases, or reads its state each frame.</summary>
public sealed partial class InputAction
{
    private readonly List<InputBinding> _bindings;
    private readonly List<(InputAction Other, Func<bool> IsMeant)> _rivals = [];

    /// <summary>A button outside of any asset, on one control. The caller enables and disables it.</summary>
    public InputAction(string name, string path)
        : this(name, Guid.NewGuid(), InputActionType.Button, [new InputBinding { Action = name, Path = path }]) => ControlPath.Parse(path);

    internal InputAction(string name, Guid id, InputActionType type, List<InputBinding> bindings)
    {
        Name = name;
        Id = id;
        Type = type;
        _bindings = bindings;
    }

    public event Action<InputActionContext>? Started;
    public event Action<InputActionContext>? Performed;
    public event Action<InputActionContext>? Canceled;

    public string Name { get; }
    public Guid Id { get; }
    public InputActionType Type { get; }

    /// <summary>Kind of control that should drive the action, as in "Vector2"; empty for any.</summary>
    public string ExpectedControl { get; internal init; } = "";
    public InputActionMap? Map { get; internal init; }
    public IReadOnlyList<InputBinding> Bindings => _bindings;

    /// <summary>Whether the action has handlers. A shortcut without any must not take its keys from other actions.</summary>
    internal bool IsHeard => Started is not null || Performed is not null || Canceled is not null;
    internal bool HasShortcut => _bindings.Exists(static binding => binding.Composite == CompositeKind.Modifier);

    /// <summary>Scale and dead zone, which are applied to the value of every binding.</summary>
    public ValueShape Shape { get; internal init; } = ValueShape.None;

    /// <summary>Whether a control that is already held when the action is enabled counts at once. Otherwise it must be released first.</summary>
    public bool ChecksInitialState { get; internal init; }

    /// <summary>Assigns another control to a binding; null restores the default.</summary>
    public void OverrideBinding(int index, string? path)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(index, _bindings.Count);
        if (_bindings[index].Composite != CompositeKind.None)
            throw new ArgumentException($"Binding {index} of '{Name}' is a composite. Its parts have controls, it has none.");

        if (!string.IsNullOrEmpty(path))
            ControlPath.Parse(path);
        _bindings[index].OverridePath = path;
        Rebind();
    }

    /// <summary>
    /// Lets another action have the presses of a control that both are bound to, whenever <paramref name="isMeant"/> returns true.
    /// </summary>
    public void GiveWayTo(InputAction other, Func<bool> isMeant) => _rivals.Add((other, isMeant));

    public void StopGivingWayTo(InputAction other) => _rivals.RemoveAll(rival => rival.Other == other);

    public void RemoveOverrides()
    {
        foreach (InputBinding binding in _bindings)
            binding.OverridePath = null;
        Rebind();
    }

    /// <summary>Labels of the keys for the player, as in "W/A/S/D | LS", for one binding group or for all.</summary>
    public string DisplayText(string? group = null)
    {
        var texts = new List<string>();
        for (int i = 0; i < _bindings.Count; i++)
        {
            InputBinding binding = _bindings[i];
            var parts = new List<InputBinding>();
            for (; i + 1 < _bindings.Count && _bindings[i + 1].IsPart; i++)
                parts.Add(_bindings[i + 1]);

            string text = group is not null && !IsIn(group, parts.Count > 0 ? parts[0] : binding) ? ""
                : binding.Composite == CompositeKind.None ? LabelOf(binding.EffectivePath)
                : StickOf(parts) is { } stick ? LabelOf(stick)
                : LabelOf(binding.Composite, parts);
            if (text.Length > 0)
                texts.Add(text);
        }

        return string.Join(" | ", texts);
    }

    /// <summary>Label of the key for one part of a composite: "up", "negative".</summary>
    public string PartText(string part) => _bindings.Find(binding => binding.IsPart && binding.Name == part) is { } found ? LabelOf(found.EffectivePath) : "";

    public override string ToString() => Map is null ? Name : $"{Map.Name}/{Name}";

    /// <summary>A binding without a group belongs to the schemes with its control's device.</summary>
    private bool IsIn(string group, InputBinding binding) => binding.Groups.Count > 0
        ? binding.Groups.Contains(group, StringComparer.OrdinalIgnoreCase)
        : Map?.Asset?.ControlSchemes.Any(scheme => scheme.BindingGroup.Equals(group, StringComparison.OrdinalIgnoreCase) &&
            scheme.Devices.Any(device => binding.EffectivePath.StartsWith(device, StringComparison.OrdinalIgnoreCase))) == true;

    private static string LabelOf(string path) => path.Length == 0 ? "" : SceneHost.Current.Service<InputDevices>().LabelOf(path);

    private static string LabelOf(CompositeKind composite, List<InputBinding> parts)
    {
        string[] roles = composite switch
        {
            CompositeKind.Axis => ["negative", "positive"],
            CompositeKind.Vector => ["up", "left", "down", "right"],
            _ => ["modifier", "binding"]
        };
        IEnumerable<string> labels = roles.Select(role => parts.Find(part => part.Name == role)).OfType<InputBinding>().Select(static part => LabelOf(part.EffectivePath));
        return string.Join(composite == CompositeKind.Modifier ? "+" : "/", labels.Where(static label => label.Length > 0));
    }

    /// <summary>
    /// The control whose four directions are the given parts, as in "&lt;Gamepad&gt;/leftStick". Such parts get a single label.
    /// </summary>
    private static string? StickOf(List<InputBinding> parts)
    {
        string first = parts.Count == 4 ? parts[0].EffectivePath : "", stick = first[..Math.Max(first.LastIndexOf('/'), 0)];
        return stick.Length > 0 && parts.TrueForAll(part => part.EffectivePath == $"{stick}/{part.Name}") ? stick : null;
    }
}
