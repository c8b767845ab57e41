namespace Vantrel.Core;

/// <summary>Changes the tree of the scene.</summary>
[LuaApi]
public static class TransformAPI
{
    /// <summary>Puts an empty object into the scene. It is removed with the map.</summary>
    public static Transform CreateTransform(string name)
    {
        SceneObject made = Scene.Create(name);
        ScriptObjectQuota.Add(made, LuaOwner.Current);
        return made.Transform;
    }

    /// <summary>Makes one object the child of another. It keeps its place in the world, then moves with its parent; without one, it goes to the top level.</summary>
    public static void SetParent(Transform child, Transform? parent)
    {
        ThrowIfOfGame(child.Object);
        child.SetParent(parent);
    }

    /// <summary>Switches an object on or off, with all below it.</summary>
    public static void SetActive(SceneObject target, bool state)
    {
        ThrowIfOfGame(target);
        target.Active = state;
    }

    /// <summary>Removes an object at the end of the frame, with all below it.</summary>
    public static void Destroy(SceneObject target)
    {
        ThrowIfOfGame(target);
        target.Destroy();
    }

    /// <summary>Protects the game's two root objects, with all below them.</summary>
    private static void ThrowIfOfGame(SceneObject target)
    {
        SceneObject top = target.Transform.Root.Object;
        if (top.Get<GameRoot>() is not null || top.Get<GamePreLoadRoot>() is not null)
            throw new ArgumentException($"'{target.Name}' belongs to the game.");
    }
}
