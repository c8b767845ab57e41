/*
 * Records launched shells and, for rockets, bombs and large calibres, their flight.
 * OnBulletSpawned publishes each accepted launch and hands those projectiles to TrackProjectile.
 * SampleProjectileTick then publishes their poses at intervals, until OnProjectileEnding or a
 * failed IsFlying check leads to ForgetProjectile, which publishes the removal. The dictionary of
 * tracked projectiles is shared by all these steps.
 */
using GServerSharedLibs.Message.Recycle;
using Network.Replay;
using Vantrel.Core.Utils;

namespace Vantrel.Core.Replay;

// Shells in flight. The paths of small ones can be computed from their launch; those of others are recorded.
public sealed partial class ReplayRecordManager
{
    private const float ProjectilePoseIntervalSeconds = 1 / 30f;

    /// <summary>Minimum calibre in millimetres of shells whose flight is recorded.</summary>
    private const int PoseRecordedCaliber = 50;

    /// <summary>
    /// Keyed by the uid at launch, which is also what IsFlying is asked about.
    /// </summary>
    private readonly Dictionary<long, BulletComponent> _trackedProjectiles = [];
    private float _projectilePoseTimer;

    private void OnBulletSpawned(BulletSpawnedEvent launch)
    {
        // The && binds more tightly than the ||: a missing bullet is always skipped, a fake one
        // only in offline mode.
        if (launch.Bullet is not { } bullet || bullet.IsFakeBullet && GameDataManager.OfflineMode.Get())
            return;

        BulletUIDUtil.DecodeUID(bullet.BulletUid, out long shooter, out long weapon, out _, out _);
        ReplayBulletSpawned record = RecycleMessageManager.Get<ReplayBulletSpawned>();
        record.BulletUid = bullet.BulletUid;
        record.EntityId = (int)shooter;
        record.FireId = (int)weapon;
        record.Position = ReplayConvert.Fill(record.Position, bullet.Position);
        record.Rotation = ReplayConvert.Fill(record.Rotation, bullet.Rotation);
        record.DispersionDir = ReplayConvert.Fill(record.DispersionDir, bullet.DispersionDir);
        record.IsGravity = bullet.UseGravity;
        PublishPooled(ReplayMsgType.ReplayMsgTypeBulletSpawned, record);

        // A plain shell of 49 mm leaves only its launch record, one of 50 mm is tracked; rockets
        // and bombs are tracked at any calibre.
        if (bullet is RocketBulletComponent or BombBulletComponent || bullet.GetCaliber() >= PoseRecordedCaliber)
            TrackProjectile(bullet);
    }

    private void TrackProjectile(BulletComponent bullet)
    {
        // If the uid is already tracked, its old subscription is removed first. When it is the
        // same object, it thus ends up with one handler and not two.
        if (_trackedProjectiles.TryGetValue(bullet.BulletUid, out BulletComponent? earlier))
            earlier.Ending -= OnProjectileEnding;
        _trackedProjectiles[bullet.BulletUid] = bullet;
        bullet.Ending += OnProjectileEnding;
    }

    private void SampleProjectileTick(float step)
    {
        _projectilePoseTimer += step;
        if (_projectilePoseTimer < ProjectilePoseIntervalSeconds)
            return;

        // Keeps the remainder, so the average rate holds: with steps of 0.025 s, the second
        // reaches 0.05 and samples, leaving about 0.017, and the third samples again at 0.042. A
        // call takes at most one sample.
        _projectilePoseTimer -= ProjectilePoseIntervalSeconds;
        // ForgetProjectile removes entries during this loop. Dictionary allows removal while it is
        // enumerated, but adding an entry here would make the loop throw.
        foreach ((long uid, BulletComponent bullet) in _trackedProjectiles)
        {
            if (bullet.IsFlying(uid))
                PublishPose(uid, bullet.SmoothedPosition, bullet.SmoothedRotation);
            else
                ForgetProjectile(uid);
        }
    }

    /// <summary>Records the true end of the flight: the drawn position of a fast shell is tens of metres short of it.</summary>
    private void OnProjectileEnding(BulletComponent bullet)
    {
        // The last pose must precede the removal record, and is published without waiting for the
        // interval.
        PublishPose(bullet.BulletUid, bullet.Position, bullet.Rotation);
        ForgetProjectile(bullet.BulletUid);
    }

    private void ForgetProjectile(long uid)
    {
        _trackedProjectiles.Remove(uid);
        Publish(ReplayMsgType.ReplayMsgTypeProjectileRemoved, new ReplayProjectileRemoved { BulletUid = uid });
    }

    private void PublishPose(long uid, Vector3 position, Quaternion rotation)
    {
        ReplayProjectilePose pose = RecycleMessageManager.Get<ReplayProjectilePose>();
        pose.BulletUid = uid;
        pose.Position = ReplayConvert.Fill(pose.Position, position);
        pose.Rotation = ReplayConvert.Fill(pose.Rotation, rotation);
        PublishPooled(ReplayMsgType.ReplayMsgTypeProjectilePose, pose);
    }

    /// <summary>
    /// Unsubscribes before clearing, or shells still in flight would publish their end after the
    /// reset. No removal records are written for them.
    /// </summary>
    private void ResetProjectiles()
    {
        foreach (BulletComponent bullet in _trackedProjectiles.Values)
            bullet.Ending -= OnProjectileEnding;
        _trackedProjectiles.Clear();
        _projectilePoseTimer = 0;
    }
}
