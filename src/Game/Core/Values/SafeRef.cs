using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Polymorphic field of a content record: the author chooses the class of its value, such as a buff, skill or condition.</summary>
public abstract class SafeRef;

/// <summary>Stores the class name and the fields of one object, and creates the object on demand.</summary>
/// <typeparam name="T">The base class of the allowed values.</typeparam>
public class SafeRef<T> : SafeRef where T : class
{
    public SafeRefAssetProvider safeRefAssetProvider = new();

    /// <summary>
    /// The stored name of the class: <see cref="fullName"/> without its module, <see cref="className"/> with it. Files have one or both.
    /// </summary>
    public string fullName = "";
    public string className = "";
    public string json = "";

    [NotStored] private T? _instance;

    /// <summary>Creates a new object. False if the reference is empty, or invalid, which is logged.</summary>
    public bool TryGetInstance([NotNullWhen(true)] out T? instance)
    {
        instance = null;
        if (string.IsNullOrEmpty(json))
            return false;

        if (!TypeNames.TryFind(fullName, typeof(T), out Type? type) && !TypeNames.TryFind(className, typeof(T), out type))
        {
            GameLog.Error(LogModule.System, "Cannot resolve type: " + className);
            return false;
        }

        try
        {
            var made = (T)Activator.CreateInstance(type)!;
            RecordJson.Fill(made, json);
            if (made is ISafeAssetHandler handler)
                handler.safeRefAssetProvider = safeRefAssetProvider;
            instance = made;
            return true;
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.System, $"Failed to deserialize json to {className}: {e.Message}");
            return false;
        }
    }

    /// <summary>Gets the object that all callers of this reference share. They must not change it.</summary>
    public bool TryGetStatic([NotNullWhen(true)] out T? instance)
    {
        if (_instance is null)
            TryGetInstance(out _instance);
        instance = _instance;
        return instance is not null;
    }

    /// <summary>Stores an object in the reference; null empties it.</summary>
    public void SetValue(T? value)
    {
        if (value is null)
        {
            className = "";
            json = "";
            return;
        }

        className = TypeNames.NameWithModule(value.GetType());
        fullName = TypeNames.NameOf(value.GetType());
        json = RecordJson.Write(value);
    }
}

/// <summary>An object that looks up assets by the names in its content record.</summary>
public interface ISafeAssetHandler
{
    SafeRefAssetProvider safeRefAssetProvider { get; set; }
}

/// <summary>The assets of a <see cref="SafeRef{T}"/>.</summary>
public sealed class SafeRefAssetProvider
{
    public SafeRefAsset[] assets = [];

    /// <summary>The first asset of this name and class.</summary>
    public bool TryGetAsset<A>(string loadName, [NotNullWhen(true)] out A? asset) where A : EngineObject
    {
        foreach (SafeRefAsset named in assets)
        {
            if (named.loadName == loadName && named.instance is A found)
            {
                asset = found;
                return true;
            }
        }

        asset = null;
        return false;
    }
}

public sealed class SafeRefAsset
{
    public string loadName = "";
    public EngineObject? instance;
}
