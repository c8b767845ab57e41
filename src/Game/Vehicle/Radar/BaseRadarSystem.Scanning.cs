/*
 * Finds enemies with the moving beam, keeps their contacts current and follows a locked target. In
 * the search modes the antenna moves first, and the sector it has just crossed is then tested for
 * units and, in pulse mode, for chaff. Each hit goes through Observe, which finds or adds the
 * unit's entry in the shared contact list. Close-combat mode skips the beam and hands the first
 * suitable enemy to EnterTRK, after which TickTRK checks every tick whether the lock survives. Old
 * contacts and cached sight checks have to be removed regularly, before the mode's own tick.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

// Detection of contacts by the beam, and tracking of the locked target.
public abstract partial class BaseRadarSystem
{
    /// <summary>Default lifetime of a contact in seconds, after the beam has passed.</summary>
    public const float ContactFadeTime = 4;
    /// <summary>Maximum seconds for which a lock is held after the target is lost.</summary>
    private const float LockReacquireTime = 2;
    /// <summary>Signal strength below which echoes are lost in the noise.</summary>
    private const float DetectionThreshold = 0.1f;
    private const float LosCheckInterval = 0.5f;

    /// <summary>
    /// Holds the time and result of the last sight check for each unit. PruneLosCache removes the
    /// entries of dead units and those not renewed for a while.
    /// </summary>
    private readonly Dictionary<BaseInitSystem, (float CheckTime, bool IsVisible)> _losCache = [];

    /// <summary>
    /// Subclasses can change how long contacts stay. The sight cache does not follow this value; it
    /// uses the constant.
    /// </summary>
    public virtual float ContactPersistence => ContactFadeTime;

    /// <summary>
    /// Reverses BearingOf for angles in degrees: 0, 0 is straight ahead of the antenna. Elevation
    /// counts upwards, but a positive pitch tips the forward axis down, hence the minus sign.
    /// </summary>
    public static Vector3 SphericalToLocalDir(float azimuth, float elevation) => Vector3.Transform(Vector3.UnitZ, Turn.Euler(-elevation, azimuth, 0));

    /// <summary>Signal strength, from 1 at the antenna to 0 at the end of its range.</summary>
    public float ComputeSignalStrength(float distance) => MaxDetectionRange > 0 ? Math.Clamp(1 - distance / MaxDetectionRange, 0, 1) : 0;

    /// <summary>Scans the sector between two azimuths of the antenna, within the given half-angles and range.</summary>
    public void ScanForTargets(float azHalf, float elHalf, float maxRange, float sweepFrom, float sweepTo)
    {
        var slice = new SweepSector(azHalf, elHalf, maxRange, sweepFrom, sweepTo);
        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            BaseInitSystem? target = box.vehicle;
            if (!IsEnemy(target))
                continue;

            Vector3 toTarget = GetOffsetTo(target);
            // The sector test is plain arithmetic and comes first, so that the line cast inside
            // CanDetect runs only for units under the beam.
            if (!IsInSweep(toTarget, slice) || !CanDetect(target, toTarget, toTarget.Length()))
                continue;

            Observe(target, toTarget);
            // May be called on every hit, because EmitRWRToTarget limits the rate for each target
            // and kind of threat.
            EmitRWRToTarget(target, ERWRThreatType.Search);
        }

        if (SignalMode == ERadarSignalMode.Pulse)
            ScanChaffClouds(slice);
    }

    /// <summary>
    /// Whether the radar has a free view of the target. Only terrain and fixed objects block it. The result is cached for half a second.
    /// </summary>
    public bool HasLineOfSight(BaseInitSystem target)
    {
        // A check made at 10.0 s still answers at 10.3 s; at 10.5 s the difference is no longer
        // below the interval and a new line is cast.
        if (_losCache.TryGetValue(target, out (float CheckTime, bool IsVisible) known) && GameTime.Now - known.CheckTime < LosCheckInterval)
            return known.IsVisible;

        // Do not aim the line at the target's origin: that of a tank lies in the ground.
        bool isVisible = !Physics.Linecast(RadarTransform.Position, target.GetPlayerPosition(), SceneLayers.NonWaterEnvironmentMasks);
        _losCache[target] = (GameTime.Now, isVisible);
        return isVisible;
    }

    protected virtual void TickSRC(float dt) => SweepAndScanSearch(dt);

    protected virtual void SweepAndScanSearch(float dt)
    {
        // Remember the azimuth before the antenna moves: the sector between the old and new
        // positions is scanned, so a fast beam does not jump over targets between two ticks.
        float from = ScanAzimuth;
        SweepAntenna(dt, Data.searchAzimuthHalfAngle);
        ScanForTargets(Data.searchAzimuthHalfAngle, Data.searchElevationHalfAngle, MaxDetectionRange, from, ScanAzimuth);
    }

    /// <summary>Close-combat mode: locks the first enemy in the cone ahead.</summary>
    protected virtual void TickACM(float dt)
    {
        // The first match in list order wins, not the nearest or most central enemy.
        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            BaseInitSystem? target = box.vehicle;
            if (!IsEnemy(target))
                continue;

            Vector3 toTarget = GetOffsetTo(target);
            float distance = toTarget.Length();
            if (distance > Data.acmMaxRange || Turn.Between(CloseCombatAim, toTarget) > Data.acmScanHalfAngle || !CanDetect(target, toTarget, distance))
                continue;

            // EnterTRK changes the work mode, so the next tick runs TickTRK. Leave at once, or the
            // sweep below would still move the antenna.
            EnterTRK(Observe(target, toTarget));
            return;
        }

        // Only moves the antenna; the search above does not depend on its azimuth.
        SweepAntenna(dt, Data.acmScanHalfAngle);
    }

    protected virtual void SweepAntenna(float dt, float halfAngle)
    {
        // Overshoot is cut off, not reflected. With a half-angle of 60, an azimuth of 58 and a
        // step of 5, the beam stops at 60 and turns back on the next tick. An azimuth left over
        // from a wider mode is also pulled to the limit here.
        ScanAzimuth += Data.scanRate * ScanDirection * dt;
        if (ScanAzimuth >= halfAngle)
            (ScanAzimuth, ScanDirection) = (halfAngle, -1);
        else if (ScanAzimuth <= -halfAngle)
            (ScanAzimuth, ScanDirection) = (-halfAngle, 1);
    }

    /// <summary>
    /// The beam moves both ways, so the limits are sorted first. Both ends count: a target exactly
    /// on the border can be hit in two ticks, which merely refreshes its contact.
    /// </summary>
    protected virtual bool IsAzimuthSwept(float azimuth, float from, float to) => MathF.Min(from, to) <= azimuth && azimuth <= MathF.Max(from, to);

    /// <summary>
    /// The sight check is the most expensive and comes last. With the default probability, the
    /// threshold of 0.1 limits detection to 90% of the range: at a range of 10000, a target at 8900
    /// has 0.11 and passes, one at 9100 has 0.09 and fails.
    /// </summary>
    protected virtual bool CanDetect(BaseInitSystem target, Vector3 toTarget, float distance) =>
        !IsInDopplerNotch(target) && ComputeDetectionProbability(target, distance) > DetectionThreshold && HasLineOfSight(target);

    protected virtual float ComputeDetectionProbability(BaseInitSystem target, float distance) => ComputeSignalStrength(distance);

    /// <summary>In degrees to the right and upwards, relative to the antenna.</summary>
    protected (float Azimuth, float Elevation) BearingOf(Vector3 offset)
    {
        Vector3 local = RadarTransform.DirectionToLocal(VectorMath.NormalizeOrZero(offset));
        // Rounding can push Y slightly beyond 1, for which Asin returns NaN, hence the clamp. A
        // zero offset gives the bearing 0, 0.
        return (MathF.Atan2(local.X, local.Z) * Turn.ToDegrees, MathF.Asin(Math.Clamp(local.Y, -1, 1)) * Turn.ToDegrees);
    }

    private void TickTRK()
    {
        // Also ends a lock on a contact without a unit, such as a chaff blip.
        if (LockedTarget?.target is not { IsAlive: true } target)
        {
            DropLock();
            return;
        }

        Vector3 toTarget = GetOffsetTo(target);
        (float azimuth, float elevation) = BearingOf(toTarget);
        bool isInNotch = IsInDopplerNotch(target);
        bool holds = !isInNotch && IsInTrackCone(azimuth, elevation) && HasLineOfSight(target);
        // Keeps the time of the first failure while the loss lasts, and clears it as soon as the
        // target is held again.
        _lockLostTime = holds ? null : _lockLostTime ?? GameTime.Now;

        // In pulse mode, chaff can break a lock that otherwise holds. In PD mode it works only
        // while the target is in the notch. In IRST mode the notch test is false, so chaff has no
        // effect.
        bool isFooled = SignalMode == ERadarSignalMode.Pulse ? TryChaffBreakPulseTRK(target) : isInNotch && HasFreshChaff(target);
        // While the target is held, the lost time is null and the comparison is false. A target
        // lost at 20.0 s keeps its lock up to and including 22.0 s.
        if (isFooled || GameTime.Now - _lockLostTime > LockReacquireTime)
        {
            DropLock();
            return;
        }

        // Also runs during the grace period, so the contact and the antenna keep following the
        // target until the lock is dropped.
        Observe(target, toTarget);
        ScanAzimuth = azimuth;
        EmitRWRToTarget(target, ERWRThreatType.Lock);
    }

    private void TickTWS(float dt)
    {
        SweepAndScanSearch(dt);

        // Tracks are not reassigned: a slot becomes free when its contact disappears or tracking
        // is cleared. With 4 slots and 3 tracks, the oldest untracked contact gets the last one. A
        // negative count adds none.
        int free = Data.twsMaxTracks;
        foreach (RadarContact contact in _contacts)
            free -= contact.isTWSTracked ? 1 : 0;
        foreach (RadarContact contact in _contacts)
        {
            if (!contact.isTWSTracked && free-- > 0)
                contact.isTWSTracked = true;
        }
    }

    /// <summary>
    /// The attribute tells the compiler that the unit is not null after a true result, so callers
    /// need no check of their own.
    /// </summary>
    private bool IsEnemy([NotNullWhen(true)] BaseInitSystem? unit) => unit is { IsAlive: true, IsReplayed: false } && unit.OwnerTeam != InitSystem.OwnerTeam;

    private Vector3 GetOffsetTo(BaseInitSystem target) => target.GetPosition() - RadarTransform.Position;

    /// <summary>
    /// Limits each angle separately, so the area is square, unlike the round cone of TickACM. With
    /// a half-angle of 30, a target at 30, 30 is inside, although it is about 41 degrees off the
    /// axis.
    /// </summary>
    private bool IsInTrackCone(float azimuth, float elevation) => MathF.Max(MathF.Abs(azimuth), MathF.Abs(elevation)) <= Data.trackConeHalfAngle;

    private bool IsInSweep(Vector3 offset, in SweepSector slice)
    {
        (float azimuth, float elevation) = BearingOf(offset);
        return offset.Length() <= slice.Range && MathF.Abs(azimuth) <= slice.HalfWidth && MathF.Abs(elevation) <= slice.HalfHeight &&
            IsAzimuthSwept(azimuth, slice.From, slice.To);
    }

    /// <summary>Whether the target is in the Doppler notch: without radial speed, it cannot be separated from the ground.</summary>
    private bool IsInDopplerNotch(BaseInitSystem target) =>
        SignalMode == ERadarSignalMode.PD && MathF.Abs(ComputeRadialSpeed(target)) < Data.pdMinDetectableSpeed;

    /// <summary>
    /// Negative while the target comes closer, positive while it moves away. The radar's own motion
    /// counts, so a target with the same velocity gives 0. Without a rigid body on either side the
    /// result is also 0.
    /// </summary>
    private float ComputeRadialSpeed(BaseInitSystem target) => target.GetRigidbody() is { } other && InitSystem.GetRigidbody() is { } own
        ? Vector3.Dot(other.Velocity - own.Velocity, VectorMath.NormalizeOrZero(GetOffsetTo(target)))
        : 0;

    /// <summary>
    /// Angle between the target's course and its line to the radar: 0 when it heads straight for
    /// the radar. Below a speed of 1 the course means little, so -1 marks the aspect as unknown.
    /// </summary>
    private static float ComputeAspect(BaseInitSystem target, Vector3 toTarget) =>
        target.GetRigidbody()?.Velocity is { } velocity && velocity.LengthSquared() >= 1 ? Turn.Between(velocity, -toTarget) : -1;

    /// <summary>Updates the contact of a unit, or adds one.</summary>
    private RadarContact Observe(BaseInitSystem target, Vector3 toTarget)
    {
        RadarContact contact = FindOrCreateContact(target);
        Place(contact, toTarget);
        contact.radialSpeed = ComputeRadialSpeed(target);
        contact.aspect = ComputeAspect(target, toTarget);
        return contact;
    }

    private void Place(RadarContact contact, Vector3 offset)
    {
        (contact.azimuth, contact.elevation) = BearingOf(offset);
        // Measured against the world axes, so unlike the azimuth above it does not change when the
        // antenna turns.
        contact.worldAzimuth = MathF.Atan2(offset.X, offset.Z) * Turn.ToDegrees;
        contact.distance = offset.Length();
        contact.lastDetectedTime = GameTime.Now;
        // Overwrites the strength each time. ScanChaffClouds scales it afterwards, so the factor
        // does not build up over repeated scans.
        contact.signalStrength = ComputeSignalStrength(contact.distance);
    }

    private RadarContact FindOrCreateContact(BaseInitSystem target)
    {
        foreach (RadarContact known in _contacts)
        {
            if (known.target == target)
                return known;
        }

        // Added at the end, which keeps the list ordered from oldest to newest; TickTWS relies on
        // this when it gives out slots.
        _contacts.Add(new RadarContact { target = target });
        return _contacts[^1];
    }

    private void FadeOldContacts()
    {
        // Runs backwards, because RemoveAt shifts the later entries down and a forward loop would
        // skip one.
        for (int i = _contacts.Count - 1; i >= 0; i--)
        {
            RadarContact contact = _contacts[i];
            // A contact whose unit has died goes at once, whatever its age. Chaff blips have no
            // unit and go by age alone.
            bool isFresh = GameTime.Now - contact.lastDetectedTime <= ContactPersistence && contact.target is null or { IsAlive: true };
            // The locked contact stays regardless of age, so that LockedTarget remains in the
            // list; TickTRK decides when to drop it.
            if (isFresh || contact == LockedTarget)
                continue;

            _contacts.RemoveAt(i);
            if (contact == PDT)
                ClearDesignation();
        }
    }

    private void PruneLosCache()
    {
        foreach ((BaseInitSystem unit, (float checkTime, _)) in _losCache)
        {
            // Removing entries during the loop is allowed for a Dictionary in modern .NET, but
            // adding one here would make the enumeration throw.
            if (!unit.IsAlive || GameTime.Now - checkTime > ContactFadeTime)
                _losCache.Remove(unit);
        }
    }

    /// <summary>The sector that the beam has swept since the last tick.</summary>
    private readonly record struct SweepSector(float HalfWidth, float HalfHeight, float Range, float From, float To);
}
