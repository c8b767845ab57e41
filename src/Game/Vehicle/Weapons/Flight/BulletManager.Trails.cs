namespace Vantrel.Core;

// Smoke trails outlive their projectiles by far, so they have their own pools.
public sealed partial class BulletManager
{
    private const int TrailsAtFirst = 10;

    private readonly Dictionary<SceneObject, DelayedObjectPool> _vfxTailerMap = [];
    private readonly List<TrailRenderer> _ribbons = [];

    /// <summary>An empty trail from the pool; null while a map is being loaded.</summary>
    public SceneObject? GetVFXTailer(SceneObject template)
    {
        if (AssetBundleManager.IsLoadingScene)
            return null;

        if (!_vfxTailerMap.TryGetValue(template, out DelayedObjectPool? pool))
            _vfxTailerMap.Add(template, pool = new DelayedObjectPool(template, TrailsAtFirst));

        SceneObject trail = pool.GetObject();
        trail.Collect(_ribbons);
        foreach (TrailRenderer ribbon in _ribbons)
            ribbon.Clear();
        _ribbons.Clear();
        return trail;
    }

    /// <summary>Returns a trail to its pool after a delay in seconds.</summary>
    public void ReturnVFXTailer(SceneObject template, SceneObject instance, float delay) => _vfxTailerMap.GetValueOrDefault(template)?.ReturnObject(instance, delay);

    private void TickTrails(float dt)
    {
        foreach (DelayedObjectPool pool in _vfxTailerMap.Values)
            pool.Tick(dt);
    }

    /// <summary>Removes all trails. Called on map unload, and when a replay jumps to another time.</summary>
    public void ClearTrails()
    {
        foreach (DelayedObjectPool pool in _vfxTailerMap.Values)
            pool.Dispose();
        _vfxTailerMap.Clear();
    }
}
