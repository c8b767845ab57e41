using System.Reflection;

namespace Vantrel.Core;

/// <summary>A set of action maps, created from a description text and enabled as a whole.</summary>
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

/// <summary>The actions of one map by name. A missing action throws when the set is created.</summary>
/// <typeparam name="TReceiver">Receiver of the whole map, with a method "On…" for each action.</typeparam>
public abstract class InputActionGroup<TReceiver>(InputActionMap map) where TReceiver : class
{
    private readonly Dictionary<TReceiver, PlayerInputBinder> _receivers = [];

    public bool enabled => map.IsEnabled;

    public InputActionMap Get() => map;

    public void Enable() => map.Enable();

    public void Disable() => map.Disable();

    /// <summary>Calls the receiver when any action starts, is performed or is cancelled. Adding a receiver again has no effect.</summary>
    public void AddCallbacks(TReceiver? receiver)
    {
        var binder = new PlayerInputBinder();
        if (receiver is null || !_receivers.TryAdd(receiver, binder))
            return;

        foreach (MethodInfo method in typeof(TReceiver).GetMethods())
        {
            InputAction action = map[method.Name["On".Length..]];
            Action<InputActionContext> handler = method.CreateDelegate<Action<InputActionContext>>(receiver);
            binder.BindStarted(action, handler);
            binder.BindPerformed(action, handler);
            binder.BindCanceled(action, handler);
        }
    }

    public void RemoveCallbacks(TReceiver receiver)
    {
        if (_receivers.Remove(receiver, out PlayerInputBinder? binder))
            binder.UnbindAll();
    }

    /// <summary>Replaces all receivers by this one; null only removes them.</summary>
    public void SetCallbacks(TReceiver? receiver)
    {
        foreach (TReceiver other in _receivers.Keys.ToArray())
            RemoveCallbacks(other);
        AddCallbacks(receiver);
    }
}
