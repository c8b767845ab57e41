namespace Vantrel.Engine;

/// <summary>
/// For components that want to know who enters a trigger. They sit on the object of either collider, or on the one that carries its body.
/// </summary>
public interface ITriggerHooks
{
    void OnTriggerEnter(Collider other) { }
    void OnTriggerExit(Collider other) { }
}
