using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Owns all projectiles and moves them at every fourth physics step. Rendering interpolates in between.</summary>
public sealed partial class BulletManager : IManager<BulletManager>
{
    private const int StepsPerMove = 4;

    private readonly List<BulletComponent> _bullets = [];
    private readonly Dictionary<long, BulletComponent> _byUid = [];
    private readonly BulletSpatialHashGrid _spatialGrid = new();
    private int _steps;

    /// <summary>Seconds from one move to the next.</summary>
    public static float DeltaTime => StepsPerMove * Physics.FixedStep;

    /// <summary>Counts the moves of all projectiles, so that active protection can scan once after each.</summary>
    public int SimulationStep { get; set; }

    /// <summary>All projectiles in flight, the oldest first.</summary>
    public IReadOnlyList<BulletComponent> GetBulletComponents() => _bullets;

    /// <summary>Adds the projectiles of all grid cells near the circle. Some may be outside: the caller checks the distance.</summary>
    public void QueryDestructibleBulletsInRadius(Vector3 centre, float radius, List<BulletComponent> results) => _spatialGrid.Query(centre, radius, results);

    /// <summary>Takes a projectile of the type for this shell from the pool, ready to launch; null while a map is being loaded.</summary>
    public BulletComponent? GetBullet(BulletData shell)
    {
        if (AssetBundleManager.IsLoadingScene)
            return null;

        BulletComponent bullet = shell switch
        {
            IVariableTimeType and IRocketTpe => RecycleClassManager.Get<RocketVTBulletComponent>(),
            IVariableTimeType => RecycleClassManager.Get<VTBulletComponent>(),
            IFireBallType => RecycleClassManager.Get<FireballBulletComponent>(),
            ILaser => RecycleClassManager.Get<LaserBulletComponent>(),
            IRocketTpe => RecycleClassManager.Get<RocketBulletComponent>(),
            IBombType => RecycleClassManager.Get<BombBulletComponent>(),
            ITorpedoType => RecycleClassManager.Get<TorpedoBulletComponent>(),
            _ => RecycleClassManager.Get<BulletComponent>()
        };
        _bullets.Add(bullet);
        return bullet;
    }

    public void RecycleBullet(BulletComponent bullet)
    {
        _bullets.Remove(bullet);
        if (_byUid.GetValueOrDefault(bullet.BulletUid) == bullet)
            _byUid.Remove(bullet.BulletUid);
        RecycleClassManager.Return(bullet);
    }

    /// <summary>Makes the projectile available by its id.</summary>
    public void RegisterComponent(BulletComponent bullet) => _byUid[bullet.BulletUid] = bullet;

    public bool TryGetBulletComponent(long bulletUid, [NotNullWhen(true)] out BulletComponent? bullet) => _byUid.TryGetValue(bulletUid, out bullet);

    public bool TryGetBulletPosition(long bulletUid, out Vector3 position)
    {
        position = TryGetBulletComponent(bulletUid, out BulletComponent? bullet) ? bullet.Position : Vector3.Zero;
        return bullet is not null;
    }

    /// <summary>The interpolated pose of the projectile with this id.</summary>
    public bool TryGetBulletSmoothedTransform(long bulletUid, out Vector3 position, out Quaternion rotation)
    {
        (position, rotation) = TryGetBulletComponent(bulletUid, out BulletComponent? bullet)
            ? (bullet.SmoothedPosition, bullet.SmoothedRotation)
            : (Vector3.Zero, Quaternion.Identity);
        return bullet is not null;
    }

    /// <summary>Moves one projectile. Projectiles that are fired between two moves make their first move at once.</summary>
    public void TickStep(BulletComponent bullet)
    {
        try
        {
            bullet.Move(DeltaTime);
        }
        catch (Exception e)
        {
            GameLog.ErrorWithCause(LogModule.Battle, $"Failed to exec bullet logic with exception: {e.Message} {e.StackTrace}", e);
        }
    }

    /// <summary>Removes all projectiles and trails. Called on map unload.</summary>
    public void ClearAssets()
    {
        while (_bullets.Count > 0)
            RecycleBullet(_bullets[^1]);
        _spatialGrid.Clear();
        ClearTrails();
    }

    protected override void OnPhysicsStep(float step)
    {
        if (AssetBundleManager.IsLoadingScene || ++_steps < StepsPerMove)
            return;

        _steps = 0;

        // Loop backwards, since exploding projectiles remove themselves from the list.
        for (int i = _bullets.Count - 1; i >= 0; i--)
        {
            if (i < _bullets.Count)
                TickStep(_bullets[i]);
        }

        _spatialGrid.Rebuild(_bullets);
        SimulationStep++;
    }

    protected override void OnFrame(float dt)
    {
        foreach (BulletComponent bullet in _bullets)
            bullet.OnVisualUpdated();
        TickTrails(dt);
        ProcessPendingHits();
    }
}
