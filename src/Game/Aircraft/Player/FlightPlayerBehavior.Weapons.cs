using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

using Line = CrewVoiceManager.CrewVoiceType;

// Triggers, the aim of turrets and missiles, the missile camera, and reports of hits.
public sealed partial class FlightPlayerBehavior
{
    private const float SightRange = 50000;

    /// <summary>Distance of the turrets' target in metres, if the player aims at the sky.</summary>
    private const float SkyDistance = 500;

    private long _lastFollowableBulletUid;

    public bool HasFollowableMissile => CanFollowBullet(_lastFollowableBulletUid);
    public bool IsFollowMissileViewActive => _cameraPlugin?.CameraMode == EPlayerCameraMode.FlightFollowBullet;

    /// <summary>Whether the projectile is a rocket or bomb that still flies.</summary>
    public static bool CanFollowBullet(long bulletUid) =>
        BulletManager.Instance.TryGetBulletComponent(bulletUid, out BulletComponent? shot) && shot is RocketBulletComponent or BombBulletComponent;

    /// <summary>Holds or releases the triggers. Call once a frame, with the input of keys or touch controls.</summary>
    public void SetFirePressed(bool mainFired, bool bombFired, bool rocketFired) =>
        Parts.SetFirePressed(mainFired && !IsArriving, bombFired && !IsArriving, rocketFired && !IsArriving);

    public void ToggleFireLock()
    {
        if (_fireLock!.lockTarget is null)
            _fireLock.LockTarget();
        else
            _fireLock.UnlockTarget();
    }

    public void DeployChaff() => Aircraft.GetRadarSystem()?.DeployChaff();

    /// <summary>Switches between following the last rocket or bomb and the normal camera.</summary>
    public void ToggleFollowMissile()
    {
        if (IsFollowMissileViewActive)
            _cameraPlugin!.SetCameraMode(EPlayerCameraMode.FlightFollow);
        else if (HasFollowableMissile)
            _cameraPlugin?.FollowMissile(_lastFollowableBulletUid);
    }

    public void LateTick()
    {
        if (_autopilot is null)
            return;

        // No aiming while the camera follows a missile, or the missile would follow the camera.
        if (!IsFollowMissileViewActive)
            UpdateTurretTarget(Parts.mainCamera!.Transform);
        _fireLock!.Tick();
    }

    private void UpdateTurretTarget(Transform camera)
    {
        Vector3 eye = camera.Position, aim = VectorMath.NormalizeOrZero(MouseAimPos - eye);
        Transform pivot = camera.Parent!;

        // While the player only looks around, gunners follow the view. With the locked aim, they would target the ground ahead, not an enemy behind.
        Parts.turretTarget!.Position = RayUtil.isLineCastHitCamp(Aircraft.OwnerTeam, eye, (IsAimLocked ? camera.Forward : aim) * SightRange, out RayHit hit, out _)
            ? hit.Point
            : pivot.Position + pivot.Forward * SkyDistance;
        Aircraft.AimTransform!.SetPose(eye, Turn.Look(aim));

        // While the player only looks around, missiles in flight continue to the locked aim.
        Aircraft.eyeTransform.SetPositionAndRotation(eye, IsAimLocked ? Turn.Look(aim) : camera.Rotation);
    }

    private void ListenToWeapon(FlightFireSystem weapon)
    {
        Listen(weapon.OnBulletFired, shot => HandleBulletFired(weapon, shot));
        Listen(weapon.OnDamaged, HandleDamageDealt);
        Listen(weapon.OnDestroyed, RecordKill);
        Listen(weapon.OnNotPierced, static (_, _) => Crew.PlayVoiceDelayed(Line.ArmorNotPierced, ResultDelay));
        Listen(weapon.OnRicochet, static _ => Crew.PlayVoiceDelayed(Line.ArmorRicochet, ResultDelay));
        Listen(weapon.OnDamagedInternalModule, ShowInternalDamage);
    }

    private void HandleBulletFired(FlightFireSystem weapon, BulletFiredInfo shot)
    {
        BulletUIDUtil.DecodeUID(shot.bulletUID, out _, out _, out _, out long kind);
        RecordShot(weapon, shot, weapon.GetBulletAtIndex((int)kind));
        if (CanFollowBullet(shot.bulletUID))
            _lastFollowableBulletUid = shot.bulletUID;
    }

    private void HandleDamageDealt(int damage, Vector3 hitPoint)
    {
        Result.damageList.Add(damage);
        if (damage != 0)
            Crew.PlayVoiceDelayed(Line.ArmorPierced, ResultDelay);
    }
}
