using System.Collections;

namespace Vantrel.Engine;

/// <summary>A way to play: which bindings go with it, and which devices it needs.</summary>
public sealed record InputControlScheme(string Name, string BindingGroup, IReadOnlyList<string> Devices);

/// <summary>
/// A set of action maps with their default bindings and control schemes, made from a description text.
/// <see cref="ActionAssetParser"/> tells how that is written.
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

    /// <summary>If set, only the bindings that it fits act.</summary>
    public BindingMask? BindingMask
    {
        get;
        set
        {
            field = value;
            FindControlsAgain();
        }
    }

    /// <summary>If set, only these devices act.</summary>
    public IReadOnlyList<InputDevice>? Devices
    {
        get;
        set
        {
            field = value;
            FindControlsAgain();
        }
    }

    /// <summary>Reads a description. Whatever is wrong with it is told with its line.</summary>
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
