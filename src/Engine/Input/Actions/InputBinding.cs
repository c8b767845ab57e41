namespace Vantrel.Engine;

/// <summary>How the parts of a composite binding are combined.</summary>
public enum CompositeKind
{
    None,

    /// <summary>The value of the part "positive" minus that of "negative".</summary>
    Axis,

    /// <summary>A vector from the parts "up", "down", "left" and "right".</summary>
    Vector,

    /// <summary>The value of the part "binding", but only while "modifier" is held.</summary>
    Modifier
}

/// <summary>
/// Binds an action to a control. A composite has no control of its own. Its parts follow it directly in the action's list, and
/// each counts as a binding: players' settings store bindings by their index in that list.
/// </summary>
public sealed class InputBinding
{
    public Guid Id { get; internal init; }

    /// <summary>Name of the action that the binding drives.</summary>
    public required string Action { get; init; }

    /// <summary>Name of a composite, or role of a part: "up", "negative", "modifier".</summary>
    public string Name { get; init; } = "";

    /// <summary>Path of the default control; empty for none.</summary>
    public string Path { get; init; } = "";

    /// <summary>The control that the player chose instead; null for the default one.</summary>
    public string? OverridePath { get; internal set; }
    public string EffectivePath => OverridePath ?? Path;

    /// <summary>Groups decide which bindings a key hint shows, and which ones a <see cref="BindingMask"/> with a group leaves active.</summary>
    public IReadOnlyList<string> Groups { get; init; } = [];
    public CompositeKind Composite { get; init; }
    public bool IsPart { get; init; }
    public ValueShape Shape { get; init; } = ValueShape.None;

    /// <summary>Whether the action is performed both when the control is pressed and when it is released.</summary>
    public bool PerformsOnRelease { get; init; }

    /// <summary>Value from which the control counts as pressed.</summary>
    public float PressPoint { get; init; } = DefaultPressPoint;

    public const float DefaultPressPoint = 0.5f;
}

/// <summary>Selects bindings by group, path and action; null matches all.</summary>
public sealed record BindingMask(string? Group = null, string? Path = null, string? Action = null)
{
    public bool Fits(InputBinding binding) =>
        (Group is null || binding.Groups.Contains(Group, StringComparer.OrdinalIgnoreCase))
        && (Path is null || Path.Equals(binding.EffectivePath, StringComparison.OrdinalIgnoreCase))
        && (Action is null || Action.Equals(binding.Action, StringComparison.OrdinalIgnoreCase));
}
