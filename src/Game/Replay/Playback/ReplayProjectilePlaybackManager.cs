using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Moves projectiles along their recorded paths. Small shells have none; they are simulated.</summary>
public sealed class ReplayProjectilePlaybackManager(ReplayPlaybackStream stream)
{
    private readonly Dictionary<long, BulletComponent> _poseDriven = [];
    private readonly List<long> _finished = [];
    private double _playbackMs;

    public void Start() => VtrEventManager.AddListener<BulletSpawnedEvent>(OnBulletSpawned);

    /// <summary>Moves projectiles with recorded paths to where they were at this time. Called once a frame, after the records.</summary>
    public void Tick(double playbackMs)
    {
        _playbackMs = playbackMs;
        if (_poseDriven.Count == 0)
            return;

        _finished.Clear();
        foreach ((long uid, BulletComponent bullet) in _poseDriven)
        {
            if (IsStillDriven(uid, bullet))
                DriveBullet(uid, bullet, playbackMs);
            else
                _finished.Add(uid);
        }

        foreach (long uid in _finished)
            _poseDriven.Remove(uid);
    }

    /// <summary>Ends a recorded flight at its last pose.</summary>
    public void HandleRemoved(long bulletUid)
    {
        if (!_poseDriven.Remove(bulletUid, out BulletComponent? bullet) || !IsStillDriven(bulletUid, bullet))
            return;

        DriveBullet(bulletUid, bullet, double.MaxValue);
        bullet.EndPlayback();
    }

    /// <summary>Ends the flight of all projectiles that follow recorded paths. Called when the replay jumps.</summary>
    public void ClearInFlight()
    {
        foreach ((long uid, BulletComponent bullet) in _poseDriven)
        {
            if (IsStillDriven(uid, bullet))
                bullet.ForceExplode();
        }

        _poseDriven.Clear();
    }

    public void OnExit()
    {
        VtrEventManager.RemoveListener<BulletSpawnedEvent>(OnBulletSpawned);
        _poseDriven.Clear();
    }

    private static bool IsStillDriven(long uid, BulletComponent bullet) =>
        BulletManager.Instance.TryGetBulletComponent(uid, out BulletComponent? known) && known == bullet && bullet.IsPoseDriven;

    private void OnBulletSpawned(BulletSpawnedEvent launch)
    {
        if (launch.Bullet is not { } bullet)
            return;

        // Newer replays contain smoke, craters and fallen buildings, so the shell must not create them a second time.
        if (bullet.FireOwner?.baseInitSystem is { IsReplayed: true })
            bullet.IgnoresEnvironment = stream.KnowsWorld;
        if (!stream.HasProjectile(bullet.BulletUid))
            return;

        bullet.BeginPoseDriven();
        _poseDriven[bullet.BulletUid] = bullet;
        DriveBullet(bullet.BulletUid, bullet, _playbackMs);
    }

    private void DriveBullet(long uid, BulletComponent bullet, double time)
    {
        if (!stream.TrySampleProjectile(uid, time, out ReplayProjectilePose from, out ReplayProjectilePose to, out float progress))
            return;

        float fraction = Math.Clamp(progress, 0, 1);
        bullet.DrivePlaybackPose(ReplayInterpolation.Lerp(from.Position!, to.Position!, fraction), ReplayInterpolation.Slerp(from.Rotation!, to.Rotation!, fraction));
    }
}
