using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Objects from the templates that come with configuration records.</summary>
[LuaApi]
public static class AssetAPI
{
    /// <summary>
    /// Takes an object out of the pool, or makes one. The callback gets a reference: its "go" is the object in the scene, and ReleaseAsset
    /// gives it back.
    /// </summary>
    /// <param name="id">The guid of the record that brought the template.</param>
    /// <param name="fileName">The template's file in the record's bundle.</param>
    public static async Task<AssetPoolRef> LoadAsset(string id, string fileName)
    {
        LuaOwner? owner = LuaOwner.Current;
        AssetPoolRef taken = await AssetPoolManager.Instance.LoadAsset(id, fileName);
        owner?.Track(taken, () => GiveBack(taken));
        return taken;
    }

    /// <summary>Gives an object back to the pool.</summary>
    public static void ReleaseAsset(AssetPoolRef assetPoolRef)
    {
        LuaOwner.RemoveCleanup(assetPoolRef);
        AssetPoolManager.Instance.ReleaseAsset(assetPoolRef);
    }

    /// <summary>Makes an object that does not belong to the pool. It is removed with the map.</summary>
    /// <param name="id">The guid of the record that brought the template.</param>
    /// <param name="fileName">The template's file in the record's bundle.</param>
    public static async Task<SceneObject> InstantiateNonPoolObject(string id, string fileName)
    {
        LuaOwner? owner = LuaOwner.Current;
        SceneObject made = await AssetPoolManager.Instance.InstantiateNonPoolObject(id, fileName);
        ScriptObjectQuota.AddCopy(made, owner, ScriptObjectQuota.Model);
        return made;
    }

    private static void GiveBack(AssetPoolRef taken)
    {
        // The object may have been destroyed with its parent.
        if (taken.IsValid() && AssetPoolManager.IsValid)
            AssetPoolManager.Instance.ReleaseAsset(taken);
    }
}
