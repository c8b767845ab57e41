namespace Vantrel.Core.AssetSystem;

/// <summary>Stacks of inactive objects, as used by <see cref="AssetPoolManager"/> and <see cref="BundlePoolManager"/>.</summary>
internal static class ObjectPoolExtensions
{
    /// <summary>Activates the object that was returned last. Skips objects that were destroyed meanwhile.</summary>
    public static SceneObject? Rent(this Stack<SceneObject> pool)
    {
        while (pool.TryPop(out SceneObject? waiting))
        {
            if (waiting.IsGone)
                continue;

            waiting.Active = true;
            return waiting;
        }

        return null;
    }

    /// <param name="pool">Null if the pool has been cleared since the object was taken.</param>
    public static void Return(this Stack<SceneObject>? pool, SceneObject used)
    {
        used.Active = false;
        if (pool is null)
            SceneNodeManager.ObjectDestroy(used);
        else if (!pool.Contains(used))
            pool.Push(used);
    }
}
