namespace Vantrel.Core;

// Trails of smoke hang in the air long after their projectiles are gone, so they have pools of their own.
public sealed partial class BulletManager
{
    private const int TrailsAtFirst = 10;

    private readonly Dictionary<SceneObject, DelayedObjectPool> _vfxTailerMap = [];
    private readonly List<TrailRenderer> _ribbons = [];

    /// <summary>A trail that begins anew; null while a map is being loaded.</summary>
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

    /// <summary>Takes it back after so many seconds.</summary>
    public void ReturnVFXTailer(SceneObject template, SceneObject instance, float delay) => _vfxTailerMap.GetValueOrDefault(template)?.ReturnObject(instance, delay);

    private void TickTrails(float dt)
    {
        foreach (DelayedObjectPool pool in _vfxTailerMap.Values)
            pool.Tick(dt);
    }

    /// <summary>The map goes, or whoever watches has jumped to another moment.</summary>
    public void ClearTrails()
    {
        foreach (DelayedObjectPool pool in _vfxTailerMap.Values)
            pool.Dispose();
        _vfxTailerMap.Clear();
    }
}
