namespace GServerSharedLibs.Interface;

/// <summary>Holds the single instance of a network service. A class despite the I in its name.</summary>
public class IService<T> where T : class
{
    private static T? _instance;

    public static T Instance
    {
        get
        {
            if (_instance is null)
                Console.WriteLine($"Failed to find service {typeof(T).FullName}");
            return _instance!;
        }
        set => _instance = value;
    }

    /// <summary>The instance, or null, for callers that can do without it.</summary>
    public static T? Registered => _instance;

    public static TImpl AddService<TImpl>() where TImpl : T, new()
    {
        var service = new TImpl();
        _instance = service;
        return service;
    }

    public static T AddService(T service) => _instance = service;
}
