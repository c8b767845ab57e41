namespace Vantrel.Engine;

/// <summary>Actions that belong together, as all those of a tank.</summary>
public sealed class InputActionMap
{
    internal InputActionMap(string name, Guid id, List<InputAction> actions)
    {
        Name = name;
        Id = id;
        Actions = actions;
    }

    public string Name { get; }
    public Guid Id { get; }
    public InputActionAsset? Asset { get; internal set; }
    public IReadOnlyList<InputAction> Actions { get; }

    /// <summary>
    /// Asked at each press: false while the control means something that lies above what these actions work on. What is held already
    /// goes on.
    /// </summary>
    public Func<InputControl, bool>? TakesPress { get; set; }

    /// <summary>True while any of its actions is switched on.</summary>
    public bool IsEnabled => Actions.Any(action => action.IsEnabled);

    /// <summary>The action of this name. A missing one is a mistake in the description.</summary>
    public InputAction this[string name] =>
        Actions.FirstOrDefault(action => action.Name == name) ?? throw new KeyNotFoundException($"The action map '{Name}' has no action '{name}'.");

    public void Enable()
    {
        foreach (InputAction action in Actions)
            action.Enable();
    }

    public void Disable()
    {
        foreach (InputAction action in Actions)
            action.Disable();
    }
}
