namespace Vantrel.Core;

/// <summary>Pooled objects that appear often, such as effects and shells.</summary>
[StoredName("PoolResource")]
public sealed class PoolResource : ToolBarScriptableObject
{
    public PoolResourceIdentifierData identifier = new();
    public List<SpawnRes> spawnReses = [];

    /// <summary>Whether the pack comes with the game.</summary>
    public bool isDefaultAsset;

    public string GetGuid() => identifier.guid;
}

public sealed class SpawnRes
{
    /// <summary>The name by which the game requests the object.</summary>
    public string spawnName = "DefaultName";
    public SceneObject? spawnObject;

    /// <summary>Number of instances that are created in advance.</summary>
    public int instanceCount = -1;

    /// <summary>Seconds until an instance returns to the pool by itself; 0 if it never does.</summary>
    public float lifeTime = 3;
    public string comment = "";
}

[StoredName("PoolResourceIdentifierData")]
public sealed class PoolResourceIdentifierData : ToolBarScriptableObject
{
    public LocalizedName displayName = new();

    public int piority;
    public string guid = "";
}
