using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>A key binding of a script. It also has a button on the key bar.</summary>
/// <param name="action">The key's binding.</param>
/// <param name="performed">The key went down.</param>
/// <param name="canceled">The key came up.</param>
/// <param name="owner">The script that owns the key; null for one of the game's own.</param>
public sealed class InputAPICache(InputAction action, Action<InputActionContext>? performed, Action<InputActionContext>? canceled, LuaOwner? owner = null)
{
    internal string? Mod => owner?.Mod;

    /// <summary>Whether the script is suspended, so that it would not receive the key now.</summary>
    internal bool IsSuspended => owner is { IsSuspended: true };
    public InputAction InputAction { get; } = action;
    public Action<InputActionContext>? KeyPerformed { get; } = performed;
    public Action<InputActionContext>? KeyCanceled { get; } = canceled;
}

/// <summary>Keys that scripts listen to, and the player's input for flying.</summary>
[LuaApi]
public static class InputAPI
{
    private static readonly OrderedDictionary<string, InputAPICache> Bindings = [];
    private static readonly KeyRegisteredEvent KeyAdded = new();
    private static readonly KeyUnregisteredEvent KeyRemoved = new();

    private static MenuControl Menu => InputActionManager.Instance.menuControl;

    /// <summary>
    /// Listens to a key, and gives it a button on the key bar. Each action can have one key. Keys are ignored while the player types a
    /// text.
    /// </summary>
    /// <param name="actionName">What the button says. No other script may use the same name.</param>
    /// <param name="keyCode">The key's place on an American keyboard, as in "k", "f6" or "leftCtrl".</param>
    /// <param name="performed">Called when the key is pressed.</param>
    /// <param name="canceled">Called when the key is released.</param>
    /// <returns>False if the name is taken.</returns>
    public static bool RegisterKeyInput(string actionName, string keyCode, Action<InputActionContext>? performed, Action<InputActionContext>? canceled = null)
    {
        if (Bindings.TryGetValue(actionName, out InputAPICache? taken))
        {
            string problem = $"The key '{actionName}' is missing: {taken.Mod ?? "the game"} has one of that name";
            if (LuaOwner.Current is { } asking)
                LuaBridgeManager.Report(asking, problem);
            else
                GameLog.Error(LogModule.Input, problem);
            return false;
        }

        var action = new InputAction(actionName, $"<Keyboard>/{keyCode}");
        if (LuaOwner.Current is { } script && SceneHost.Current.Service<InputDevices>().LabelOf(action.Bindings[0].Path).Length == 0)
            LuaBridgeManager.Report(script, $"No keyboard has a key '{keyCode}', so only the button '{actionName}' works");
        bool isDown = false;
        action.Performed += press =>
        {
            if (!(isDown = !UIEventUtil.IsTextInputFocused()))
                return;
            performed?.Invoke(press);
        };

        // The release goes to the script that received the press, wherever the focus is by then.
        action.Canceled += release =>
        {
            if (isDown)
                canceled?.Invoke(release);
            isDown = false;
        };
        action.Enable();
        Bindings.Add(actionName, new InputAPICache(action, performed, canceled, LuaOwner.Current));
        LuaOwner.RegisterCleanup((nameof(InputAPI), actionName), () => Remove(actionName));
        KeyAdded.Invoke(actionName, keyCode);
        return true;
    }

    /// <summary>Stops listening to the key of an action, and removes its button. Keys of other mods cannot be removed.</summary>
    public static void UnregisterKeyInput(string actionName)
    {
        if (LuaOwner.Current is { } script && Bindings.TryGetValue(actionName, out InputAPICache? key) && key.Mod != script.Mod)
            throw new LuaException($"the key of '{actionName}' belongs to {key.Mod ?? "the game"}");

        LuaOwner.RemoveCleanup((nameof(InputAPI), actionName));
        Remove(actionName);
    }

    /// <summary>All keys of scripts by the names of their actions.</summary>
    public static IReadOnlyDictionary<string, InputAPICache> GetBindings() => Bindings;

    /// <summary>Calls back with the action and the key whenever a script registers a key.</summary>
    public static void RegisterAddKeyInput(OnKeyRegistered callback) => KeyAdded.AddListener(callback);

    /// <summary>Stops calling back.</summary>
    public static void UnregisterAddKeyInput(OnKeyRegistered callback) => KeyAdded.RemoveListener(callback);

    /// <summary>Calls back with the action whenever a script's key is removed.</summary>
    public static void RegisterRemoveKeyInput(OnKeyUnregistered callback) => KeyRemoved.AddListener(callback);

    /// <summary>Stops calling back.</summary>
    public static void UnregisterRemoveKeyInput(OnKeyUnregistered callback) => KeyRemoved.RemoveListener(callback);

    /// <summary>Whether the player holds the left Shift key.</summary>
    public static bool IsShiftPressed() => Menu.Menu.LeftShift.IsPressed;

    /// <summary>1 while the player holds W, -1 for S, otherwise 0.</summary>
    public static float GetForwardBackward() => Menu.FreeCamera.ForwardBackward.Value;

    /// <summary>1 while the player holds D, -1 for A, otherwise 0.</summary>
    public static float GetRightLeft() => Menu.FreeCamera.RightLeft.Value;

    /// <summary>1 while the player holds E, -1 for Q, otherwise 0.</summary>
    public static float GetUpDown() => Menu.FreeCamera.UpDown.Value;

    private static void Remove(string actionName)
    {
        if (!Bindings.Remove(actionName, out InputAPICache? key))
            return;
        key.InputAction.Disable();
        KeyRemoved.Invoke(actionName);
    }

    private sealed class KeyRegisteredEvent : StableEventBase<OnKeyRegistered>
    {
        public void Invoke(string actionName, string keyCode) => Call((actionName, keyCode), static (listener, key) => listener(key.actionName, key.keyCode));
    }

    private sealed class KeyUnregisteredEvent : StableEventBase<OnKeyUnregistered>
    {
        public void Invoke(string actionName) => Call(actionName, static (listener, name) => listener(name));
    }
}
