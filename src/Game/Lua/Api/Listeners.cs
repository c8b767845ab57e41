namespace Vantrel.Core;

/// <summary>Listeners of whoever calls a front: those of a script go when it ends.</summary>
internal static class Listeners
{
    public static void Join<T>(StableEventBase<T> raised, T listener) where T : System.Delegate
    {
        raised.AddListener(listener);
        LuaOwner.Took((raised, listener), () => raised.RemoveListener(listener));
    }

    public static void Leave<T>(StableEventBase<T> raised, T listener) where T : System.Delegate
    {
        raised.RemoveListener(listener);
        LuaOwner.Gave((raised, listener));
    }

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
