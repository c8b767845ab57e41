namespace GServerSharedLibs.Interface;

/// <summary>The one instance of a network service, for all who speak on the network. A name that other programs know, despite its look.</summary>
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

    /// <summary>For those who can do without it.</summary>
    public static T? Registered => _instance;

    public static TImpl AddService<TImpl>() where TImpl : T, new()
    {
        var service = new TImpl();
        _instance = service;
        return service;
    }

    public static T AddService(T service) => _instance = service;
}
