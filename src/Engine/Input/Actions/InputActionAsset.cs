using System.Collections;

namespace Vantrel.Engine;

/// <summary>A control scheme: a group of bindings, and the devices that they need.</summary>
public sealed record InputControlScheme(string Name, string BindingGroup, IReadOnlyList<string> Devices);

/// <summary>
/// A set of action maps with their default bindings and control schemes, parsed from a text. <see cref="ActionAssetParser"/>
/// describes its format.
/// </summary>
public sealed class InputActionAsset : IEnumerable<InputAction>, IDisposable
{
    internal InputActionAsset(string name, List<InputActionMap> maps, List<InputControlScheme> schemes)
    {
        Name = name;
        Maps = maps;
        ControlSchemes = schemes;
        foreach (InputActionMap map in maps)
            map.Asset = this;
    }

    public string Name { get; }
    public IReadOnlyList<InputActionMap> Maps { get; }
    public IReadOnlyList<InputControlScheme> ControlSchemes { get; }
    public IEnumerable<InputBinding> Bindings => this.SelectMany(action => action.Bindings);

    /// <summary>If set, only matching bindings are active.</summary>
    public BindingMask? BindingMask
    {
        get;
        set
        {
            field = value;
            FindControlsAgain();
        }
    }

    /// <summary>If set, only these devices are used.</summary>
    public IReadOnlyList<InputDevice>? Devices
    {
        get;
        set
        {
            field = value;
            FindControlsAgain();
        }
    }

    /// <summary>Parses a description. Errors name the line.</summary>
    public static InputActionAsset Parse(string text) => ActionAssetParser.Read(text);

    public void Enable()
    {
        foreach (InputActionMap map in Maps)
            map.Enable();
    }

    public void Disable()
    {
        foreach (InputActionMap map in Maps)
            map.Disable();
    }

    public void Dispose() => Disable();

    public InputActionMap? FindMap(string nameOrId, bool throwIfNotFound = false) =>
        Maps.FirstOrDefault(map => map.Name == nameOrId || Guid.TryParse(nameOrId, out Guid id) && map.Id == id)
        ?? (throwIfNotFound ? throw new KeyNotFoundException($"The action set '{Name}' has no map '{nameOrId}'.") : null);

    /// <summary>Finds an action by its GUID, its name, or map and name as in "Ground/Move".</summary>
    public InputAction? FindAction(string nameOrId, bool throwIfNotFound = false)
    {
        bool isId = Guid.TryParse(nameOrId, out Guid id);
        return this.FirstOrDefault(action => isId ? action.Id == id : action.Name == nameOrId || action.ToString() == nameOrId)
            ?? (throwIfNotFound ? throw new KeyNotFoundException($"The action set '{Name}' has no action '{nameOrId}'.") : null);
    }

    public IEnumerator<InputAction> GetEnumerator() => Maps.SelectMany(map => map.Actions).GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private void FindControlsAgain()
    {
        foreach (InputAction action in this)
            action.Rebind();
    }
}
