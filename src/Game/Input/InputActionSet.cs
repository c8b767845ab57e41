namespace Vantrel.Core;

/// <summary>All that the player can do in one part of the game, made from a description text and switched on and off as a whole.</summary>
public abstract class InputActionSet(string description)
{
    public InputActionAsset asset { get; } = InputActionAsset.Parse(description);
    public InputControlScheme KeyboardScheme => Scheme("Keyboard");
    public InputControlScheme GamePadScheme => Scheme("GamePad");

    public void Enable() => asset.Enable();
    public void Disable() => asset.Disable();

    protected InputActionMap Map(string name) => asset.FindMap(name, throwIfNotFound: true)!;
    protected InputControlScheme Scheme(string name) => asset.ControlSchemes.First(scheme => scheme.Name == name);
}

/// <summary>The actions of one map, by name. One that the description lacks shows when the set is made.</summary>
public abstract class InputActionGroup(InputActionMap map)
{
    public bool enabled => map.IsEnabled;

    public InputActionMap Get() => map;
}
