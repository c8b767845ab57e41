namespace Vantrel.Core;

/// <summary>Things that appear often and are kept ready: effects, shells, sounds.</summary>
[StoredName("PoolResource")]
public sealed class PoolResource : ToolBarScriptableObject
{
    public PoolResourceIdentifierData identifier = new();
    public List<SpawnRes> spawnReses = [];

    /// <summary>It comes with the game.</summary>
    public bool isDefaultAsset;

    public string GetGuid() => identifier.guid;
}

public sealed class SpawnRes
{
    /// <summary>The name by which it is called for.</summary>
    public string spawnName = "DefaultName";
    public SceneObject? spawnObject;

    /// <summary>So many are made ahead.</summary>
    public int instanceCount = -1;

    /// <summary>Seconds until it goes back.</summary>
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
