namespace Vantrel.Core;

/// <summary>Input listeners that are removed in one call, such as those of a unit when the player no longer controls it.</summary>
public sealed class PlayerInputBinder : Listener
{
    public void BindStarted(InputAction action, Action<InputActionContext> handler) =>
        Listen(() => action.Started += handler, () => action.Started -= handler);

    public void BindPerformed(InputAction action, Action<InputActionContext> handler) => ListenToKey(action, handler);

    public void BindCanceled(InputAction action, Action<InputActionContext> handler) =>
        Listen(() => action.Canceled += handler, () => action.Canceled -= handler);

    /// <summary>
    /// Binds a function that is on or off. Each press of a key switches it. With a button that is set to "hold", the
    /// function is on only while the button is held, even if the player releases it in a menu or loses the gamepad.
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

    /// <summary>Binds two actions that may share a button, so that each press triggers only one of them.</summary>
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
