namespace Vantrel.Core;

/// <summary>A projectile that a launcher tracks.</summary>
/// <param name="bulletUid">The projectile.</param>
/// <param name="direction">Unit direction from the vehicle to the projectile.</param>
/// <param name="normalizedDistance">As a fraction of the launcher's detection range.</param>
public readonly record struct APSThreatInfo(long bulletUid, Vector3 direction, float normalizedDistance);

/// <summary>A shot of a launcher and its result. The direction is from the vehicle to the point of interception.</summary>
public readonly record struct APSInterceptInfo(
    long vehicleId, long attackerVehicleIndex, int apsIndex, long bulletUid, Vector3 interceptPoint, Vector3 interceptDirection, bool isSuccessful);

[LuaApi]
public sealed class APSInterceptEvent : StableEvent<APSInterceptInfo>;

public readonly record struct VehicleApsAttachmentComponentConfig(VehicleApsAttachment Data, VehicleInitSystem Vehicle);

/// <summary>
/// Tracks projectiles that approach the vehicle, and fires at the first one within range.
/// Scans after every move of the projectiles, however many there are in one frame.
/// </summary>
public sealed class VehicleApsAttachmentComponent : GameComponent<VehicleApsAttachmentComponentConfig>, IFixedUpdatable
{
    /// <summary>Cosine of the maximum angle between a projectile's direction of flight and the line from it to the vehicle.</summary>
    private const float MinThreatCosine = 0.3f;

    private readonly VehicleConsumeItem _consumeItem = new();
    private readonly List<APSThreatInfo> _detectedThreats = [];
    private readonly List<BulletComponent> _nearbyScratch = [];
    private float _cosHalfCoverage;
    private int _apsIndex;
    private int _nextFirePointIndex;
    private int _lastScanStep = -1;

    public APSInterceptEvent OnIntercepted { get; } = new();

    /// <summary>Raised after every scan that finds threats, and after the scan that finds them gone.</summary>
    public StableEvent OnThreatsUpdated { get; } = new();

    public IReadOnlyList<APSThreatInfo> DetectedThreats => _detectedThreats;

    /// <summary>Whether there is a priority target: the threat at which the launcher fires, or else the one that would hit first.</summary>
    public bool HasPriorityTarget { get; private set; }
    public Vector3 PriorityTargetPosition { get; private set; }
    public long PriorityThreatBulletUid { get; private set; }

    private APSProfile? Profile => Config.Data?.apsProfile;

    public int GetAmmoRemaining() => _consumeItem.GetCount();
    public float GetReloadProgress() => _consumeItem.GetReloadPercentage();
    public float GetDetectionRadius() => Profile?.detectionRadius ?? 0;

    /// <summary>Maximum speed and mass of the projectiles that the launcher can stop.</summary>
    public float GetInitialVelocity() => Profile?.maxInterceptSpeed ?? 0;
    public float GetMass() => Profile?.maxInterceptMass ?? 0;

    public VehicleConsumeItem GetConsumeItem() => _consumeItem;
    public VehicleInitSystem GetVehicle() => Config.Vehicle;

    /// <summary>Index of the launcher on its vehicle, which identifies it for other clients.</summary>
    public int GetApsIndex() => _apsIndex;
    public void SetApsIndex(int index) => _apsIndex = index;

    /// <summary>
    /// After a successful interception, explodes the projectile at that point, if it
    /// still flies. Also used for interceptions reported by another client.
    /// </summary>
    public void ApplyInterceptEffect(long bulletUid, Vector3 interceptPoint, bool isSuccessful)
    {
        if (isSuccessful && BulletManager.Instance.TryGetBulletComponent(bulletUid, out BulletComponent? bullet))
            bullet.ForceExplodeAt(interceptPoint);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        if (Profile is { } profile)
        {
            _consumeItem.Initialize(profile.ammoCount, profile.cooldown);
            _cosHalfCoverage = MathF.Cos(float.DegreesToRadians(profile.coverageAngle / 2));
        }

        if (Config.Data.visualProfile is { } looks)
            VehicleVfxWarmup.Warm(looks.interceptProjectileVFX);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Config.Vehicle.OnVehicleDestroyed, GoBlind);
    }

    public void FixedUpdate(float step)
    {
        if (Profile is not { } profile || Config.Vehicle.IsReplayed || _lastScanStep == BulletManager.Instance.SimulationStep)
            return;

        _lastScanStep = BulletManager.Instance.SimulationStep;
        ScanThreatsAndIntercept(profile);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _consumeItem.Reset();
        _detectedThreats.Clear();
        OnIntercepted.RemoveAllListeners();
        OnThreatsUpdated.RemoveAllListeners();
        (_cosHalfCoverage, _apsIndex, _nextFirePointIndex, _lastScanStep) = (0, 0, 0, -1);
        SetPriority(null);
    }

    /// <summary>
    /// Time at which a projectile at <paramref name="offset"/> from the
    /// vehicle enters a sphere, if that is before the end of its next move.
    /// </summary>
    private static bool TryGetFireSphereCrossing(Vector3 offset, Vector3 velocity, float radius, out float time)
    {
        time = 0;
        float outside = offset.LengthSquared() - radius * radius;
        if (outside <= 0)
            return true;

        float a = velocity.LengthSquared(), b = 2 * Vector3.Dot(velocity, offset), discriminant = b * b - 4 * a * outside;
        if (a <= float.Epsilon || discriminant < 0)
            return false;

        time = (-b - MathF.Sqrt(discriminant)) / (2 * a);
        return time >= 0 && time <= BulletManager.DeltaTime;
    }

    private void ScanThreatsAndIntercept(APSProfile profile)
    {
        bool hadThreats = _detectedThreats.Count > 0;
        _detectedThreats.Clear();
        Vector3 centre = Config.Vehicle.GetPosition(), forward = Config.Data.GetForward();
        BulletManager.Instance.QueryDestructibleBulletsInRadius(centre, profile.detectionRadius + BulletManager.DeltaTime * profile.maxInterceptSpeed, _nearbyScratch);

        (BulletComponent? Shell, float Time) soonest = (null, float.MaxValue), candidate = soonest;
        for (int i = _nearbyScratch.Count - 1; i >= 0; i--)
        {
            BulletComponent shell = _nearbyScratch[i];
            Vector3 offset = shell.Position - centre, velocity = shell.GetVelocityVector();
            float distance = offset.Length();
            Vector3 direction = offset / distance;
            float closingSpeed = -Vector3.Dot(velocity, direction);
            if (!(closingSpeed > 0) || !PassesBasicFilters(profile, shell, direction, distance, forward))
                continue;

            bool crosses = TryGetFireSphereCrossing(offset, velocity, profile.fireRadius, out float crossingTime);
            if (!crosses && distance > profile.detectionRadius)
                continue;

            _detectedThreats.Add(new APSThreatInfo(shell.BulletUid, direction, MathF.Min(distance / profile.detectionRadius, 1)));
            if (profile.apsType != EAPSType.HardKill)
                continue;

            if (distance / closingSpeed < soonest.Time)
                soonest = (shell, distance / closingSpeed);
            if (crosses && crossingTime < candidate.Time)
                candidate = (shell, crossingTime);
        }

        _nearbyScratch.Clear();
        SetPriority(candidate.Shell ?? soonest.Shell);
        if (hadThreats || _detectedThreats.Count > 0)
            OnThreatsUpdated.Invoke();
        if (candidate.Shell is { } target)
            ExecuteIntercept(profile, target, target.Position + target.GetVelocityVector() * candidate.Time);
    }

    /// <summary>Whether the launcher reacts to a projectile. Those of friends count as well.</summary>
    private bool PassesBasicFilters(APSProfile profile, BulletComponent shell, Vector3 direction, float distance, Vector3 forward) =>
        shell.FireOwner is { } weapon && weapon.baseInitSystem != Config.Vehicle
        && Array.IndexOf(profile.interceptableWarHeads, shell.GetWarHead()) >= 0
        && distance >= profile.minInterceptRadius
        && -Vector3.Dot(shell.Forward, direction) >= MinThreatCosine
        && Vector3.Dot(forward, direction) >= _cosHalfCoverage
        && shell.GetInitialVelocity() <= profile.maxInterceptSpeed;

    private void ExecuteIntercept(APSProfile profile, BulletComponent shell, Vector3 point)
    {
        if (!_consumeItem.TryUse())
            return;

        Vector3 offset = point - Config.Vehicle.GetPosition();
        var info = new APSInterceptInfo(
            Config.Vehicle.GetIndex(), shell.FireOwner!.baseInitSystem?.GetIndex() ?? 0, _apsIndex, shell.BulletUid, point,
            VectorMath.NormalizeOrZero(offset),
            isSuccessful: shell.GetMass() <= profile.maxInterceptMass && GetInterceptRoll(shell.BulletUid) <= profile.interceptProbability);
        SpawnInterceptVisuals(point);
        ApplyInterceptEffect(info.bulletUid, point, info.isSuccessful);
        OnIntercepted.Invoke(info);
    }

    /// <summary>Random number from 0 to 1 that decides an interception. Online, the shot's id determines it, so that all clients agree.</summary>
    private static float GetInterceptRoll(long bulletUid)
    {
        if (GameDataManager.OfflineMode.Get())
            return Rand.Game.Value();

        // SplitMix64: neighbouring ids must give unrelated values.
        ulong mixed = (ulong)bulletUid + 0x9E3779B97F4A7C15;
        mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
        return (mixed >> 40) / (float)(1 << 24);
    }

    private void SpawnInterceptVisuals(Vector3 target)
    {
        if (Config.Data is not { visualProfile: { isEnabled: true, interceptProjectileVFX: { } effects } looks, firePoints: { Length: > 0 } points })
            return;

        SceneObject? point = points[_nextFirePointIndex % points.Length];
        _nextFirePointIndex = (_nextFirePointIndex + 1) % points.Length;
        if (point is not { IsGone: false })
            return;

        Entity.Add<ApsProjectileFlightComponent, ApsProjectileFlightComponentConfig>(new(point.Transform, target, looks.projectileSpeed, effects));
    }

    private void SetPriority(BulletComponent? shell) =>
        (HasPriorityTarget, PriorityTargetPosition, PriorityThreatBulletUid) = (shell is not null, shell?.Position ?? default, shell?.BulletUid ?? 0);

    private void GoBlind()
    {
        SetEnabled(false);
        _detectedThreats.Clear();
        SetPriority(null);
    }
}
