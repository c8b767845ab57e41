namespace Vantrel.Engine;

/// <summary>How the parts of a composite binding make one value.</summary>
public enum CompositeKind
{
    None,

    /// <summary>"positive" against "negative".</summary>
    Axis,

    /// <summary>"up", "down", "left" and "right".</summary>
    Vector,

    /// <summary>"binding", but only while "modifier" is held.</summary>
    Modifier
}

/// <summary>
/// Ties an action to a control. A composite has no control of its own; its parts follow it directly in the action's list,
/// and each counts as a binding: players' settings remember bindings by their place in that list.
/// </summary>
public sealed class InputBinding
{
    public Guid Id { get; internal init; }

    /// <summary>The name of the action it drives.</summary>
    public required string Action { get; init; }

    /// <summary>What a composite is called, or the role of a part: "up", "negative", "modifier".</summary>
    public string Name { get; init; } = "";

    /// <summary>The control as it came with the game; empty for a place that the player may fill.</summary>
    public string Path { get; init; } = "";

    /// <summary>The control that the player chose instead.</summary>
    public string? OverridePath { get; internal set; }
    public string EffectivePath => OverridePath ?? Path;

    /// <summary>Groups tell which bindings a key hint shows. They do not switch anything.</summary>
    public IReadOnlyList<string> Groups { get; init; } = [];
    public CompositeKind Composite { get; init; }
    public bool IsPart { get; init; }
    public ValueShape Shape { get; init; } = ValueShape.None;

    /// <summary>Performs the action when the control is pressed, and again when it is let go.</summary>
    public bool PerformsOnRelease { get; init; }

    /// <summary>How far a control must be pushed to count as pressed.</summary>
    public float PressPoint { get; init; } = DefaultPressPoint;

    public const float DefaultPressPoint = 0.5f;
}

/// <summary>Picks bindings by group, path and action; what is null fits all.</summary>
public sealed record BindingMask(string? Group = null, string? Path = null, string? Action = null)
{
    public bool Fits(InputBinding binding) =>
        (Group is null || binding.Groups.Contains(Group, StringComparer.OrdinalIgnoreCase))
        && (Path is null || Path.Equals(binding.EffectivePath, StringComparison.OrdinalIgnoreCase))
        && (Action is null || Action.Equals(binding.Action, StringComparison.OrdinalIgnoreCase));
}
