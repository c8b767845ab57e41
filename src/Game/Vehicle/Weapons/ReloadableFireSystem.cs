namespace Vantrel.Core;

/// <summary>A weapon with several kinds of shells that reloads between shots.</summary>
public abstract class ReloadableFireSystem<T> : BaseFireSystem<T> where T : struct
{
    public float baseReloadTime;

    /// <summary>The kinds of shells, by their index in the ids of projectiles.</summary>
    public List<BulletData> bulletDataList = [];
    public float baseDispersion;

    /// <summary>The chosen kind.</summary>
    public int currentBulletId;

    /// <summary>Shells left of each kind.</summary>
    public int[] bulletCountList = [];
    public int[] defaultBulletCountList = [];

    /// <summary>Which kind follows when one has run out; null for the order of the list.</summary>
    public int[]? preferredBulletOrder;
}
