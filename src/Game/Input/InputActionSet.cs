using System.Reflection;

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
/// <typeparam name="TReceiver">Listens to the whole map: it has a method "On…" for each action.</typeparam>
public abstract class InputActionGroup<TReceiver>(InputActionMap map) where TReceiver : class
{
    private readonly Dictionary<TReceiver, PlayerInputBinder> _receivers = [];

    public bool enabled => map.IsEnabled;

    public InputActionMap Get() => map;

    public void Enable() => map.Enable();

    public void Disable() => map.Disable();

    /// <summary>The receiver hears of every action when it starts, is performed and is cancelled. Once, however often it is added.</summary>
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

    /// <summary>Makes it the only receiver; null leaves none.</summary>
    public void SetCallbacks(TReceiver? receiver)
    {
        foreach (TReceiver other in _receivers.Keys.ToArray())
            RemoveCallbacks(other);
        AddCallbacks(receiver);
    }
}
