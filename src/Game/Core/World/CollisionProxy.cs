namespace Vantrel.Core;

/// <summary>Hands on what a unit's model touches: the components of entities hear nothing from physics themselves.</summary>
public sealed class CollisionProxy : SceneComponent, ICollisionHooks, ITriggerHooks, IControllerHooks
{
    public event Action<Collision>? onCollisionEnter;
    public event Action<Collision>? onCollisionStay;
    public event Action<Collision>? onCollisionExit;
    public event Action<Collider>? onTriggerEnter;
    public event Action<Collider>? onTriggerExit;
    public event Action<ControllerHit>? onControllerColliderHit;

    public void ClearAll()
    {
        onCollisionEnter = null;
        onCollisionStay = null;
        onCollisionExit = null;
        onTriggerEnter = null;
        onTriggerExit = null;
        onControllerColliderHit = null;
    }

    void ICollisionHooks.OnCollisionEnter(Collision collision) => onCollisionEnter?.Invoke(collision);
    void ICollisionHooks.OnCollisionStay(Collision collision) => onCollisionStay?.Invoke(collision);
    void ICollisionHooks.OnCollisionExit(Collision collision) => onCollisionExit?.Invoke(collision);
    void ITriggerHooks.OnTriggerEnter(Collider other) => onTriggerEnter?.Invoke(other);
    void ITriggerHooks.OnTriggerExit(Collider other) => onTriggerExit?.Invoke(other);
    void IControllerHooks.OnControllerHit(in ControllerHit hit) => onControllerColliderHit?.Invoke(hit);
}
