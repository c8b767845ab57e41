namespace Vantrel.Core;

/// <summary>Listens for the parts of a unit while the player controls it, and ends all of it in one call.</summary>
public sealed class PlayerInputBinder : Listener
{
    public void BindStarted(InputAction action, Action<InputActionContext> handler) =>
        Listen(() => action.Started += handler, () => action.Started -= handler);

    public void BindPerformed(InputAction action, Action<InputActionContext> handler) => ListenToKey(action, handler);

    public void BindCanceled(InputAction action, Action<InputActionContext> handler) =>
        Listen(() => action.Canceled += handler, () => action.Canceled -= handler);

    /// <summary>
    /// For what stays on: each press of a key turns it over. A button that is to be held keeps it on for just so long, also if the
    /// player lets go in a menu or loses the gamepad.
    /// </summary>
    public void BindSwitch(InputAction action, Func<bool> isOn, Action toggle)
    {
        BindStarted(action, press =>
        {
            if (!press.IsHold || !isOn())
                toggle();
        });
        BindCanceled(action, release =>
        {
            if (release.IsHold && isOn())
                toggle();
        });
    }

    /// <summary>For two actions that the player may have on one button: each press does only one of them.</summary>
    public void BindChoice(InputAction first, InputAction second, Func<bool> isFirst)
    {
        Listen(() => first.GiveWayTo(second, () => !isFirst()), () => first.StopGivingWayTo(second));
        Listen(() => second.GiveWayTo(first, isFirst), () => second.StopGivingWayTo(first));
    }

    public void BindVtrEvent<T>(EventDispatcherDelegate<T> handler) where T : IVtrEvent => Listen(handler);

    public void BindValueChanged<T>(PropValue<T> prop, Action<T, T> handler) => Listen(prop, handler);

    public void Bind(Action subscribe, Action unsubscribe) => Listen(subscribe, unsubscribe);

    public void UnbindAll() => StopAllListening();
}
