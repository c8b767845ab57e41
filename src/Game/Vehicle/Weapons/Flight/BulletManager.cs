using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>
/// Keeps every projectile of the battle and moves it at every fourth physics step. What is drawn glides in between.
/// </summary>
public sealed partial class BulletManager : IManager<BulletManager>
{
    private const int StepsPerMove = 4;

    private readonly List<BulletComponent> _bullets = [];
    private readonly Dictionary<long, BulletComponent> _byUid = [];
    private readonly BulletSpatialHashGrid _spatialGrid = new();
    private int _steps;

    /// <summary>Seconds from one move to the next.</summary>
    public static float DeltaTime => StepsPerMove * Physics.FixedStep;

    /// <summary>How many moves there have been.</summary>
    public int SimulationStep { get; set; }

    /// <summary>All that fly, the oldest first.</summary>
    public IReadOnlyList<BulletComponent> GetBulletComponents() => _bullets;

    /// <summary>Adds those that are about so near, and some more: the caller measures.</summary>
    public void QueryDestructibleBulletsInRadius(Vector3 centre, float radius, List<BulletComponent> results) => _spatialGrid.Query(centre, radius, results);

    /// <summary>A projectile that flies like this shell, to launch; null while a map is being loaded.</summary>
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

    /// <summary>From now on it is found by its id.</summary>
    public void RegisterComponent(BulletComponent bullet) => _byUid[bullet.BulletUid] = bullet;

    public bool TryGetBulletComponent(long bulletUid, [NotNullWhen(true)] out BulletComponent? bullet) => _byUid.TryGetValue(bulletUid, out bullet);

    public bool TryGetBulletPosition(long bulletUid, out Vector3 position)
    {
        position = TryGetBulletComponent(bulletUid, out BulletComponent? bullet) ? bullet.Position : Vector3.Zero;
        return bullet is not null;
    }

    /// <summary>Where it is drawn, for cameras that follow it.</summary>
    public bool TryGetBulletSmoothedTransform(long bulletUid, out Vector3 position, out Quaternion rotation)
    {
        (position, rotation) = TryGetBulletComponent(bulletUid, out BulletComponent? bullet)
            ? (bullet.SmoothedPosition, bullet.SmoothedRotation)
            : (Vector3.Zero, Quaternion.Identity);
        return bullet is not null;
    }

    /// <summary>Moves one projectile. Those that are fired between two moves have their first one at once.</summary>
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

    /// <summary>The map goes: nothing flies any more.</summary>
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

        // From the last to the first: those that burst leave the list behind the walk.
        _steps = 0;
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
