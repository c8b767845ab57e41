namespace Vantrel.Core;

/// <summary>Listeners on the event bus that go when the script ends that added them.</summary>
internal static class Listeners
{
    public static void Join<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        VtrEventManager.AddListener(listener);
        LuaOwner.Took(listener, () => VtrEventManager.RemoveListener(listener));
    }

    public static void Leave<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        VtrEventManager.RemoveListener(listener);
        LuaOwner.Gave(listener);
    }
}
