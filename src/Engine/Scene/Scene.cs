namespace Vantrel.Engine;

/// <summary>The scene of this thread, for code that creates and finds things in it.</summary>
public static partial class Scene
{
    /// <inheritdoc cref="SceneHost.SceneLoaded"/>
    public static event Action<string>? Loaded
    {
        add => SceneHost.Current.SceneLoaded += value;
        remove => SceneHost.Current.SceneLoaded -= value;
    }

    public static SceneObject Create(string name, Transform? parent = null) => SceneHost.Current.Create(name, parent);

    /// <inheritdoc cref="SceneHost.Instantiate(SceneObject, Transform?)"/>
    public static SceneObject Instantiate(SceneObject source, Transform? parent = null) => SceneHost.Current.Instantiate(source, parent);

    /// <inheritdoc cref="SceneHost.Instantiate(SceneObject, Vector3, Quaternion?, Transform?)"/>
    public static SceneObject Instantiate(SceneObject source, Vector3 position, Quaternion? rotation = null, Transform? parent = null) =>
        SceneHost.Current.Instantiate(source, position, rotation, parent);

    /// <inheritdoc cref="SceneHost.Load(string, LoadMode, Action{float}?)"/>
    public static Task Load(string name, LoadMode mode, Action<float>? progress = null) => SceneHost.Current.Load(name, mode, progress);

    /// <inheritdoc cref="SceneHost.Load(SceneObject, LoadMode)"/>
    public static void Load(SceneObject scene, LoadMode mode) => SceneHost.Current.Load(scene, mode);

    /// <summary>The first active object of this name, or null. Slow: remember what you find.</summary>
    public static SceneObject? Find(string name)
    {
        foreach (SceneObject root in SceneHost.Current.Roots)
        {
            if (FindBelow(root, name) is { } found)
                return found;
        }

        return null;
    }

    /// <summary>Every active object with this tag, in the order in which they got it or joined the scene.</summary>
    public static IReadOnlyList<SceneObject> WithTag(string tag) => SceneHost.Current.WithTag(tag);

    /// <summary>Adds the components of this class or interface to the list, in the order of the tree.</summary>
    public static void Collect<T>(List<T> into, bool inactive = false) where T : class
    {
        foreach (SceneObject root in SceneHost.Current.Roots)
            root.Collect(into, inactive);
    }

    /// <summary>
    /// The components of this class or interface, in the order of the tree. Code that runs each frame should fill a list of its own
    /// instead.
    /// </summary>
    public static List<T> Collect<T>(bool inactive = false) where T : class
    {
        var found = new List<T>();
        Collect(found, inactive);
        return found;
    }

    private static SceneObject? FindBelow(SceneObject at, string name)
    {
        if (!at.ActiveInTree)
            return null;
        if (at.Name == name)
            return at;

        foreach (Transform child in at.Transform.ChildList)
        {
            if (FindBelow(child.Object, name) is { } found)
                return found;
        }

        return null;
    }
}
