using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>
/// Keeps every projectile of the battle and moves it at every fourth physics step. What is drawn glides in between.
/// </summary>
public sealed class BulletManager : IManager<BulletManager>
{
    private const int StepsPerMove = 4;

    private readonly List<BulletComponent> _bullets = [];
    private readonly Dictionary<long, BulletComponent> _byUid = [];
    private int _steps;

    /// <summary>Seconds from one move to the next.</summary>
    public static float DeltaTime => StepsPerMove * Physics.FixedStep;

    /// <summary>All that fly, the oldest first.</summary>
    public IReadOnlyList<BulletComponent> GetBulletComponents() => _bullets;

    /// <summary>A projectile to launch; null while a map is being loaded.</summary>
    public BulletComponent? GetBullet()
    {
        if (AssetBundleManager.IsLoadingScene)
            return null;

        BulletComponent bullet = RecycleClassManager.Get<BulletComponent>();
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

    /// <summary>Moves one projectile. Those that are fired between two moves have their first one at once.</summary>
    public void TickStep(BulletComponent bullet)
    {
        try
        {
            bullet.Move(DeltaTime);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Battle, $"Failed to exec bullet logic with exception: {e.Message} {e.StackTrace}");
        }
    }

    /// <summary>The map goes: nothing flies any more.</summary>
    public void ClearAssets()
    {
        while (_bullets.Count > 0)
            RecycleBullet(_bullets[^1]);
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
    }

    protected override void OnFrame(float dt)
    {
        foreach (BulletComponent bullet in _bullets)
            bullet.OnVisualUpdated();
    }
}
