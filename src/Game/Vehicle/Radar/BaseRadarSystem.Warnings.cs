namespace Vantrel.Core;

// Radar warning receiver and chaff.
public abstract partial class BaseRadarSystem
{
    /// <summary>Lifetime of a warning, and minimum interval between two warnings of one kind to the same unit, in seconds.</summary>
    public const float RWRThreatLifetime = 5;
    private const float RWREmitInterval = 1;
    /// <summary>Maximum age of chaff in seconds, and distance in metres, at which it protects a unit.</summary>
    private const float ChaffRecentAge = 3, ChaffProximity = 500;
    /// <summary>Maximum probability in each tick that fresh chaff in the line of sight breaks a pulse lock.</summary>
    private const float PulseChaffBreakProb = 0.7f;

    private readonly List<RWRThreat> _rwrThreats = [];
    private readonly Dictionary<(BaseInitSystem, ERWRThreatType), float> _lastEmitTimes = [];
    private float _lastChaffTime = float.NegativeInfinity;

    /// <summary>Raised with the unit's id, the target's id, and the kind of threat.</summary>
    public StableEvent<uint, uint, ERWRThreatType> OnRadarEmission { get; } = new();
    /// <summary>Raised with the unit's id, the position, the unit's velocity, and the lifetime of the cloud in seconds.</summary>
    public StableEvent<uint, Vector3, Vector3, float> OnChaffDeployed { get; } = new();
    /// <summary>Raised for a new warning, with its source.</summary>
    public StableEvent<ERWRThreatType, BaseInitSystem?> OnRWRThreatReceived { get; } = new();

    public IReadOnlyList<RWRThreat> RWRThreats => _rwrThreats;
    public int ChaffRemaining { get; set; }

    public void NotifyMissileLaunch(BaseInitSystem? target)
    {
        if (target is not null)
            EmitRWRToTarget(target, ERWRThreatType.Missile);
    }

    public void ReceiveRWRThreat(Vector3 direction, ERWRThreatType threatType, BaseInitSystem? source)
    {
        if (_rwrThreats.Find(threat => threat.source == source && threat.threatType == threatType) is { } known)
        {
            (known.direction, known.timestamp) = (direction, GameTime.Now);
            return;
        }

        _rwrThreats.Add(new RWRThreat { direction = direction, threatType = threatType, source = source, timestamp = GameTime.Now });
        OnRWRThreatReceived.Invoke(threatType, source);
    }

    /// <summary>Ejects chaff. Also works while the radar is off.</summary>
    public void DeployChaff()
    {
        if (!Data.hasRadar || ChaffRemaining <= 0 || GameTime.Now - _lastChaffTime < Data.chaffDeployCooldown)
            return;

        ChaffRemaining--;
        _lastChaffTime = GameTime.Now;
        var chaff = new CreateChaffParameter
        {
            Vehicle = InitSystem,
            Position = RadarTransform.Position,
            Duration = Data.chaffDuration,
            Velocity = InitSystem.GetRigidbody()?.Velocity ?? Vector3.Zero
        };
        ChaffCloudManager.Instance.Deploy(chaff);
        OnChaffDeployed.Invoke(Id, chaff.Position, chaff.Velocity, chaff.Duration);
    }

    private static bool HasFreshChaff(BaseInitSystem target) =>
        ChaffCloudManager.Instance.HasRecentChaffNear(target.GetPosition(), target, ChaffRecentAge, ChaffProximity);

    /// <summary>Warns a unit that this radar illuminates it. Infrared search is passive and causes no warning.</summary>
    private void EmitRWRToTarget(BaseInitSystem target, ERWRThreatType threatType)
    {
        if (SignalMode == ERadarSignalMode.IRST || _lastEmitTimes.TryGetValue((target, threatType), out float last) && GameTime.Now - last < RWREmitInterval)
            return;

        _lastEmitTimes[(target, threatType)] = GameTime.Now;
        OnRadarEmission.Invoke(Id, (uint)target.GetIndex(), threatType);
        target.GetRadarSystem()?.ReceiveRWRThreat(VectorMath.NormalizeOrZero(-GetOffsetTo(target)), threatType, InitSystem);
    }

    private void CleanRWRThreats() => _rwrThreats.RemoveAll(static threat => GameTime.Now - threat.timestamp > RWRThreatLifetime);

    private void ScanChaffClouds(in SweepSector slice)
    {
        IReadOnlyList<ChaffCloud> clouds = ChaffCloudManager.Instance.ActiveClouds;
        for (int i = 0; i < clouds.Count; i++)
        {
            ChaffCloud cloud = clouds[i];
            Vector3 offset = cloud.position - RadarTransform.Position;
            if (cloud.IsExpired || cloud.deployer?.OwnerTeam == InitSystem.OwnerTeam || !IsInSweep(offset, slice))
                continue;

            RadarContact blip = FindOrCreateChaffContact(offset);
            Place(blip, offset);
            blip.signalStrength *= cloud.SignalStrength;
        }
    }

    /// <summary>Returns the contact for a cloud of chaff. Clouds close to each other share one.</summary>
    private RadarContact FindOrCreateChaffContact(Vector3 offset)
    {
        foreach (RadarContact known in _contacts)
        {
            Vector3 toBlip = Vector3.Transform(SphericalToLocalDir(known.azimuth, known.elevation) * known.distance, RadarTransform.Rotation);
            if (known.isChaffBlip && Vector3.Distance(toBlip, offset) <= ChaffProximity)
                return known;
        }

        _contacts.Add(new RadarContact { isChaffBlip = true });
        return _contacts[^1];
    }

    private bool TryChaffBreakPulseTRK(BaseInitSystem target)
    {
        if (!HasFreshChaff(target))
            return false;

        Vector3 sight = VectorMath.NormalizeOrZero(GetOffsetTo(target));
        float cover = 0;
        foreach (ChaffCloud cloud in ChaffCloudManager.Instance.ActiveClouds)
        {
            if (cloud.deployer == target && cloud.Age <= ChaffRecentAge)
                cover = MathF.Max(cover, Vector3.Dot(sight, VectorMath.NormalizeOrZero(cloud.position - RadarTransform.Position)) * cloud.SignalStrength);
        }

        return Rand.Game.Chance(cover * PulseChaffBreakProb);
    }
}
