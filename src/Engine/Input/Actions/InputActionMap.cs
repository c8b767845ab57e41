namespace Vantrel.Engine;

/// <summary>A group of actions, such as those for ground vehicles.</summary>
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
    /// Called when a control begins an action: returns false while it belongs to a layer above. Controls that are already
    /// held are not affected.
    /// </summary>
    public Func<InputControl, bool>? TakesPress { get; set; }

    /// <summary>True while any action of the map is enabled.</summary>
    public bool IsEnabled => Actions.Any(action => action.IsEnabled);

    /// <summary>The action of this name. Throws if there is none.</summary>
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
