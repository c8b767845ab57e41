namespace Vantrel.Core;

/// <summary>A service of the game, of which there is only one. It is found through its class.</summary>
/// <typeparam name="T">The class itself. A class derived from a manager registers in its place.</typeparam>
[LuaApi]
public abstract class IManager<T> : SceneListener where T : IManager<T>
{
    private static T? _instance;
    private static bool _isQuitting;

    /// <summary>
    /// The manager. If it may be missing, check <see cref="IsValid"/> first: before one is created, the value is null, and an error is
    /// logged.
    /// </summary>
    public static T Instance
    {
        get
        {
            if (_instance is null && !_isQuitting)
                GameLog.Error(LogModule.System, $"Failed to find manager of {typeof(T).Name}");
            return _instance!;
        }
    }

    /// <summary>Short for <see cref="Instance"/>.</summary>
    public static T I => Instance;

    public static bool IsValid => _instance.Exists();

    /// <summary>Registers the manager. Overrides must call the base method first.</summary>
    protected override void OnCreated()
    {
        if (IsValid)
        {
            GameLog.Error(LogModule.System, $"Manager {GetType().Name} has been registered for times. It may cause problem.");
            return;
        }

        _instance = (T)this;
        _isQuitting = false;
        SceneHost host = SceneHost.Current;
        Listen(() => host.Quitting += OnApplicationWillQuit, () => host.Quitting -= OnApplicationWillQuit);
        GameLog.Info(LogModule.System, $"Manager {GetType().Name} is registered.");
    }

    protected virtual void OnApplicationWillQuit() => _isQuitting = true;
}
