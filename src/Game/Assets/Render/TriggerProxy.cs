namespace Vantrel.Core;

/// <summary>Forwards the trigger events of its object.</summary>
public sealed class TriggerProxy : SceneComponent, ITriggerHooks
{
    public event Action<Collider>? triggerEnterAction;
    public event Action<Collider>? triggerExitAction;

    public void OnTriggerEnter(Collider other) => triggerEnterAction?.Invoke(other);
    public void OnTriggerExit(Collider other) => triggerExitAction?.Invoke(other);
}
