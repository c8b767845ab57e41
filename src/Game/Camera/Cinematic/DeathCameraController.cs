using Vantrel.Core.Utils;

namespace Vantrel.Core;

public struct DeathCameraHostConfig
{
    public IDeathCameraHost? host;
}

public enum EDamageReplayStage { None = 0, FollowBullet = 1, ScaleFrag = 2 }

/// <summary>
/// The killcam. At first the view stands still; once the fatal damage is known, the camera flies from the shooter to the
/// hit and looks at the hit from the side.
/// </summary>
public sealed class DeathCameraController : GameComponent<DeathCameraHostConfig>, IPlayerCameraMode
{
    /// <summary>In seconds of game time.</summary>
    private static float FollowBulletTime => GameMainInternalDamageReplayUIComponent.FOLLOW_BULLET_TIME / 1000f;

    private static float ReplayTotalTime => GameMainInternalDamageReplayUIComponent.REPLAY_TOTAL_TIME / 1000;

    /// <summary>For this fraction of the flight the camera looks at the shot from beside the gun; then it flies along.</summary>
    private const float ShareBesideTheGun = 0.1f;
    private const float DistanceToShot = 5;

    /// <summary>
    /// Distance from a dying aircraft, as a fraction of that of its usual camera: any nearer, the killcam might be inside the
    /// aircraft.
    /// </summary>
    private const float AircraftDistanceShare = 0.8f;

    /// <summary>Wanted distance of the camera from walls.</summary>
    private const float Clearance = 1;

    /// <summary>Seconds of game time in which the fragments fly to their end points.</summary>
    private const float BurstTime = 0.3f;

    /// <summary>Assumed distance of the gun if the origin of the shot is unknown.</summary>
    private const float AssumedRange = 100;

    /// <summary>Key of the slow-motion request; static, as there is only one killcam at a time.</summary>
    private static readonly object TimeScaleKey = new();

    private double _replayStartTime;
    private Transform? _anchor;

    // Hit point and direction in the space of the anchor, since the wreck may still roll.
    private Vector3 _localHitPoint;
    private Vector3 _localBulletDir;
    private Vector3 _origin;
    private Vector3 _lastHit;
    private SceneObject? _shell;
    private string _shellKey = "";
    private ShotTrace? _trace;
    private bool _isExitReplayed;
    private Vector3 _lastPosition;
    private Quaternion _lastRotation = Quaternion.Identity;

    public EDamageReplayStage Stage { get; private set; }
    public bool IsReplaying => Stage != EDamageReplayStage.None;

    /// <summary>The unit that died.</summary>
    public BaseInitSystem? Victim { get; private set; }

    /// <summary>What the fatal damage did to the unit.</summary>
    public ModuleKnockdownType Verdict { get; private set; }

    /// <summary>The modules and crew members that the shot or the fire damaged, in the order of the damage.</summary>
    public IReadOnlyList<InternalModule> DamagedModules { get; private set; } = [];

    public EPlayerCameraMode Mode => EPlayerCameraMode.Death;
    public bool CanUserTrigger => false;
    private IDeathCameraHost? Host => Config.host;
    private float DistanceToHit => Victim is FlightInitSystem { flightTextData: { } data } ? AircraftDistanceShare * data.maxCameraDistance : DistanceToShot;
    private float Elapsed => (float)(Host!.FrameTimeSeconds - _replayStartTime);

    public void OnEnter()
    {
        Host!.ToggleXRay(enabled: false);
        Host.DetachCameraForCinematic();
        if (Host.CameraTransform is { } camera)
            (_lastPosition, _lastRotation) = (camera.Position, camera.Rotation);
    }

    public void OnExit() => ExitReplay();
    public void Update() { }
    public void FixedUpdate() { }

    /// <summary>Starts the killcam, once.</summary>
    /// <param name="damageInfo">The fatal damage.</param>
    public void SetReplayInfo(InternalModuleDamageInfo damageInfo)
    {
        if (_isExitReplayed || IsReplaying || Host?.GetPawnAnchor() is not { } anchor)
            return;

        _anchor = anchor;
        _replayStartTime = Host.FrameTimeSeconds;
        Host.ToggleReplayXRay(enabled: true);

        // Show the unit that was hit, even if a missile burst some way off.
        Vector3 hit = damageInfo.hitOwner?.Entity?.Get<VehicleDetectionComponent>()?.GetNearest(damageInfo.hitPoint) ?? damageInfo.hitPoint;
        _localHitPoint = anchor.ToLocal(hit);
        _localBulletDir = anchor.DirectionToLocal(damageInfo.bulletDir);
        _origin = OriginOf(damageInfo);
        Verdict = damageInfo.knockdownType;
        DamagedModules = ModulesDamagedBy(damageInfo);
        ShowShell(damageInfo);
        _trace = new ShotTrace(damageInfo, anchor);
        Victim = damageInfo.hitOwner;

        // Slow motion only offline: a battle with other players goes on, and would remove the wreck before the end of a slow killcam.
        if (GameDataManager.OfflineMode.Get())
            TimeScaleManager.Instance.AddTimeScale(TimeScaleKey, CommonDataManager.Instance.GetMiscSetting().deathReplaySpeedRatio, ETimeScaleType.Game);

        // The damage replay window is hidden, since the killcam shows the same shot, only larger.
        DamageReplayWindowVisibility.AddHide(this);
        Stage = EDamageReplayStage.FollowBullet;
        var killInfo = new DeathReplayKillInfo(damageInfo.fireOwner, damageInfo.bulletUid);
        UDocUIManager.Instance.ShowGameComponentUI<DeathReplayXmlCtrl>(UDocUIEnum.DEATH_REPLAY_PANEL, panel => panel.SetInfo(this, killInfo));
        ViewSessionService.TryBegin(this, EViewSessionKind.Killcam, presentHud: true);
    }

    /// <summary>Ends the slow motion and the killcam's displays. The camera still flies to the end of its path.</summary>
    public void Skip()
    {
        if (_isExitReplayed)
            return;

        if (TimeScaleManager.IsValid)
            TimeScaleManager.Instance.RemoveTimeScale(TimeScaleKey);
        if (UDocUIManager.IsValid)
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.DEATH_REPLAY_PANEL);
    }

    public void ExitReplay()
    {
        if (IsReplaying)
        {
            Skip();
            Stage = EDamageReplayStage.None;
            Host?.ToggleReplayXRay(enabled: false);
            Host?.ToggleXRay(enabled: false);
            HideShell();
            _trace?.Dispose();
            _trace = null;
            ViewSessionService.End(this);
            DamageReplayWindowVisibility.RemoveHide(this);
        }

        _isExitReplayed = true;
    }

    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view)
    {
        view.Mode = EPlayerCameraMode.Death;

        // The end of a battle removes the wreck without waiting for the killcam.
        if (IsReplaying && _anchor is { Object.IsGone: true })
            ExitReplay();
        if (IsReplaying && _anchor is not null)
        {
            Vector3 hit = _anchor.ToWorld(_localHitPoint), direction = _anchor.DirectionToWorld(_localBulletDir);
            if (Stage == EDamageReplayStage.FollowBullet)
                FollowBullet(hit, direction);
            else
                LookAtHit(hit, direction);
            _lastHit = hit;

            // Keep the camera above the ground: it flies straight, while the shell flew in an arc, perhaps just over a crest.
            _lastPosition = CameraClearance.AboveGround(_lastPosition);
        }

        view.Position = _lastPosition;
        view.Rotation = _lastRotation;
    }

    public override void OnDeactivate()
    {
        ExitReplay();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _replayStartTime = 0;
        _anchor = null;
        Victim = null;
        _shellKey = "";
        _localHitPoint = _localBulletDir = _origin = _lastHit = _lastPosition = Vector3.Zero;
        _lastRotation = Quaternion.Identity;
        _isExitReplayed = false;
        Stage = EDamageReplayStage.None;
        Verdict = ModuleKnockdownType.none;
        DamagedModules = [];
    }

    private static InternalModule[] ModulesDamagedBy(InternalModuleDamageInfo shot) =>
        [.. shot.damagedModuleID.Join(VehicleModuleUtil.GetModules(shot.hitOwner), static id => id, static module => module.GetIndex(), static (_, module) => module)];

    private static Vector3 OriginOf(InternalModuleDamageInfo shot)
    {
        if (shot.fireOwner is { baseInitSystem: { } shooter } weapon && shooter.Exists())
        {
            if (weapon.GetFFPoint() is { } muzzle)
                return muzzle.Position;
            if (shooter.GetBotPoint() is { } body)
                return body.Position + Vector3.UnitY;
        }

        return shot.hitPoint - shot.bulletDir * AssumedRange;
    }

    /// <summary>Creates the visible shell. A fire has none.</summary>
    private void ShowShell(InternalModuleDamageInfo shot)
    {
        BulletUIDUtil.DecodeUID(shot.bulletUid, out _, out _, out _, out long kind);
        if (BulletUIDUtil.IsBullet(shot.bulletUid) && shot.fireOwner?.GetBulletAtIndex((int)kind)?.GetActualBullet(shot.bulletUid).bulletVFX is { } look)
            _shell = PoolManager.CreateObject(look.weaponProjectileEffect, look.overrideWeaponProjectileEffects, _origin, Vector3.Zero, out _shellKey, recycleOldest: false);
        _shell?.Get<PoolItemComponent>()?.SetToBulletReplayMode();
    }

    private void HideShell()
    {
        if (_shell is not null)
            PoolManager.RecycleObject(_shellKey, _shell);
        _shell = null;
    }

    private void FollowBullet(Vector3 hit, Vector3 direction)
    {
        float t = Smoothing.SmoothStep(Elapsed / FollowBulletTime);
        Vector3 forward = VectorMath.NormalizeOrZero(direction), side = VectorMath.NormalizeOrZero(Vector3.Cross(Vector3.UnitY, direction));
        _shell?.Transform.SetPose(Vector3.Lerp(_origin, hit, t), Turn.Look(hit - _origin));
        Vector3 besideGun = _origin + (forward + side) * DistanceToShot + Vector3.UnitY;
        if (t <= ShareBesideTheGun)
        {
            _lastPosition = besideGun;
            _lastRotation = Turn.Look(Vector3.Lerp(_origin, hit, t) - besideGun);
            return;
        }

        _lastPosition = Vector3.Lerp(besideGun, hit - direction * DistanceToHit, (t - ShareBesideTheGun) / (1 - ShareBesideTheGun));
        TurnTowards(Turn.Look(direction));
        if (Elapsed < FollowBulletTime)
            return;

        HideShell();
        ShowModules();
        Stage = EDamageReplayStage.ScaleFrag;
    }

    /// <summary>
    /// Shows the modules of the wreck: the player's own display of them ended with the player's control. While a
    /// damage replay runs, it shows them on a copy of the wreck instead.
    /// </summary>
    private void ShowModules()
    {
        if (GameMainInternalDamageReplayUIComponent.IsReplaying.Get() || !Victim.Exists() || Victim.Entity is not { } wreck)
            return;

        VehicleModuleDisplayManager display = RecycleClassManager.Get<VehicleModuleDisplayManager>();
        display.Init(Victim);
        wreck.Add(display);
        Host!.ToggleXRay(enabled: true);
    }

    private void LookAtHit(Vector3 hit, Vector3 direction)
    {
        Vector3 above = hit + Vector3.UnitY * 2, side = Vector3.Cross(direction, Vector3.UnitY);
        Vector3 position = above + side * GetClearDistance(above, VectorMath.NormalizeOrZero(side));

        // The camera keeps up with the wreck, which may be falling out of the sky.
        _lastPosition = Vector3.Lerp(_lastPosition + hit - _lastHit, position, Math.Clamp(2 * Host!.FrameDeltaTime, 0, 1));
        TurnTowards(Turn.Look(hit + direction - position));
        _trace!.Grow(Smoothing.SmoothStep((Elapsed - FollowBulletTime) / BurstTime));
        if (Elapsed >= ReplayTotalTime)
            ExitReplay();
    }

    /// <summary>Distance that the camera can keep in this direction, clear of walls: a tank may die beside a house or a bank.</summary>
    private float GetClearDistance(Vector3 position, Vector3 direction) =>
        direction != Vector3.Zero && Physics.Raycast(position, direction, out RayHit wall, DistanceToHit + Clearance, SceneLayers.NonWaterEnvironmentMasks)
            ? MathF.Max(wall.Distance - Clearance, 0)
            : DistanceToHit;

    private void TurnTowards(Quaternion rotation) =>
        _lastRotation = Quaternion.Slerp(_lastRotation, rotation, Math.Clamp(2 * Host!.FrameDeltaTime, 0, 1));
}
