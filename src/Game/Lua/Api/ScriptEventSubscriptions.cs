namespace Vantrel.Core;

/// <summary>Subscriptions to the event bus. Those of a script end with it.</summary>
internal static class ScriptEventSubscriptions
{
    public static void Subscribe<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        VtrEventManager.AddListener(listener);
        LuaOwner.RegisterCleanup(listener, () => VtrEventManager.RemoveListener(listener));
    }

    public static void Unsubscribe<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        VtrEventManager.RemoveListener(listener);
        LuaOwner.RemoveCleanup(listener);
    }
}
