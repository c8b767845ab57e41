namespace Vantrel.Core;

/// <summary>Listeners on the event bus that go when the script ends that added them.</summary>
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
