namespace Vantrel.Core;

/// <summary>Remembers all that somebody listens to while they control a unit, and ends it in one call.</summary>
public sealed class PlayerInputBinder
{
    private readonly List<Action> _unbinders = [];

    public void BindStarted(InputAction action, Action<InputActionContext> handler) =>
        Bind(() => action.Started += handler, () => action.Started -= handler);

    public void BindPerformed(InputAction action, Action<InputActionContext> handler) =>
        Bind(() => action.Performed += handler, () => action.Performed -= handler);

    public void BindCanceled(InputAction action, Action<InputActionContext> handler) =>
        Bind(() => action.Canceled += handler, () => action.Canceled -= handler);

    public void BindVtrEvent<T>(EventDispatcherDelegate<T> handler) where T : IVtrEvent =>
        Bind(() => VtrEventManager.AddListener(handler), () => VtrEventManager.RemoveListener(handler));

    public void BindValueChanged<T>(PropValue<T> prop, Action<T, T> handler) =>
        Bind(() => prop.OnValueChanged += handler, () => prop.OnValueChanged -= handler);

    public void Bind(Action subscribe, Action unsubscribe)
    {
        subscribe();
        _unbinders.Add(unsubscribe);
    }

    public void UnbindAll()
    {
        foreach (Action unbind in _unbinders)
            unbind();
        _unbinders.Clear();
    }
}
