/*
 * Turns physics callbacks into StableEvents to which other components can subscribe. The hooks are
 * explicit interface implementations that hand their argument straight to the matching event,
 * which calls its listeners in the order they were added.
 */
namespace Vantrel.Core;

/// <summary>Forwards the physics events of a unit's model to components of its entity, which do not receive them themselves.</summary>
public sealed class CollisionProxy : SceneComponent, ICollisionHooks, ITriggerHooks, IControllerHooks
{
    public StableEvent<Collision> onCollisionEnter { get; } = new();
    public StableEvent<Collision> onCollisionStay { get; } = new();
    public StableEvent<Collision> onCollisionExit { get; } = new();
    public StableEvent<Collider> onTriggerEnter { get; } = new();
    public StableEvent<Collider> onTriggerExit { get; } = new();
    public StableEvent<ControllerHit> onControllerColliderHit { get; } = new();

    /// <summary>
    /// Empties the listener lists only; the event objects stay and accept new listeners. An event
    /// that is being raised still calls the rest of its listeners, because it runs from a copy.
    /// </summary>
    public void ClearAll()
    {
        onCollisionEnter.RemoveAllListeners();
        onCollisionStay.RemoveAllListeners();
        onCollisionExit.RemoveAllListeners();
        onTriggerEnter.RemoveAllListeners();
        onTriggerExit.RemoveAllListeners();
        onControllerColliderHit.RemoveAllListeners();
    }

    void ICollisionHooks.OnCollisionEnter(Collision collision) => onCollisionEnter.Invoke(collision);
    void ICollisionHooks.OnCollisionStay(Collision collision) => onCollisionStay.Invoke(collision);
    void ICollisionHooks.OnCollisionExit(Collision collision) => onCollisionExit.Invoke(collision);
    void ITriggerHooks.OnTriggerEnter(Collider other) => onTriggerEnter.Invoke(other);
    void ITriggerHooks.OnTriggerExit(Collider other) => onTriggerExit.Invoke(other);
    /// <summary>
    /// The hit comes by readonly reference; Invoke passes it on by value.
    /// </summary>
    void IControllerHooks.OnControllerHit(in ControllerHit hit) => onControllerColliderHit.Invoke(hit);
}
