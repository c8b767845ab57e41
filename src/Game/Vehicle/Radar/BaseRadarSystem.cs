namespace Vantrel.Core;

/// <summary>The radar of a unit: modes, contacts and the locked target. Its unit calls <see cref="Tick"/> once a frame.</summary>
public abstract partial class BaseRadarSystem : IDisposable
{
    private readonly List<RadarContact> _contacts = [];
    private readonly List<RadarContact> _cycleBuffer = [];
    /// <summary>The search mode to which the radar returns after a lock.</summary>
    private ERadarWorkMode _searchMode = ERadarWorkMode.SRC;
    private int _displayRangeIndex = 1;
    /// <summary>Time at which the locked target was lost; otherwise null.</summary>
    private float? _lockLostTime;

    /// <summary>Raised with the unit's id, the modes, and the remaining chaff.</summary>
    public StableEvent<uint, ERadarWorkMode, ERadarSignalMode, int> OnRadarStateChanged { get; } = new();
    /// <summary>Raised with the unit's id, whether it has a lock, and the target's id.</summary>
    public StableEvent<uint, bool, uint> OnRadarLockChanged { get; } = new();

    /// <summary>Position and heading of the antenna.</summary>
    public abstract Transform RadarTransform { get; }
    public abstract BaseInitSystem InitSystem { get; }
    /// <summary>Centre of the cone for automatic locks.</summary>
    protected virtual Vector3 CloseCombatAim => RadarTransform.Forward;
    public abstract IRadarData Data { get; }

    public ERadarWorkMode WorkMode { get; private set; }
    public ERadarSignalMode SignalMode { get; private set; }
    /// <summary>Azimuth of the antenna in degrees to the right, and its direction of movement: 1 or -1.</summary>
    public float ScanAzimuth { get; protected set; }
    public float ScanDirection { get; private set; } = 1;
    /// <summary>All contacts, the oldest first.</summary>
    public IReadOnlyList<RadarContact> Contacts => _contacts;
    public RadarContact? LockedTarget { get; private set; }
    /// <summary>Primary designated target: the contact that the player has selected for the next lock.</summary>
    public RadarContact? PDT { get; private set; }

    public float SearchAzimuthHalfAngle => Data.searchAzimuthHalfAngle;
    public float SearchElevationHalfAngle => Data.searchElevationHalfAngle;
    public float AcmScanHalfAngle => Data.acmScanHalfAngle;
    public float TrackConeHalfAngle => Data.trackConeHalfAngle;
    public float MaxDetectionRange => SignalMode == ERadarSignalMode.IRST ? Data.irstDetectionRange : Data.maxDetectionRange;
    /// <summary>The selected range of the scope, in metres.</summary>
    public float DisplayRange => Data.displayRanges is { Length: > 0 } ranges ? ranges[Math.Min(_displayRangeIndex, ranges.Length - 1)] : MaxDetectionRange;
    public bool IsActive => WorkMode != ERadarWorkMode.Off;
    public bool IsLockDegraded => WorkMode == ERadarWorkMode.TRK && LockedTarget is not null && _lockLostTime is not null;
    public bool CanSwitchSignal => Data.CanUsePD || Data.hasIRST;
    public bool HasACM => Data.acmMaxRange > 0;
    /// <summary>Whether another client or a replay controls the unit.</summary>
    public bool IsRemoteControlled => InitSystem.basePawn?.IsRemoteControlled.Get() == true;

    private uint Id => (uint)InitSystem.GetIndex();

    /// <summary>Starts the search, which ends at the latest when the unit is destroyed or removed.</summary>
    public void Activate()
    {
        ChaffRemaining = Data.chaffCount;
        if (ChaffRemaining > 0)
            PoolManager.Warm(ChaffEffect.Key);
        SwitchWorkMode();

        // Switch the radar off when the unit dies: a wreck must not guide missiles.
        InitSystem.OnVehicleDestroyed.AddListener(SetWorkModeOff);
        InitSystem.OnSceneNodeDestroyed.AddListener(Dispose);
    }

    public void Tick(float dt)
    {
        if (!Data.hasRadar)
            return;

        // The warning receiver also works while the radar is off.
        CleanRWRThreats();
        if (!IsActive)
            return;

        ChaffCloudManager.Instance.CleanExpired();
        FadeOldContacts();
        PruneLosCache();
        if (IsRemoteControlled)
            return;

        switch (WorkMode)
        {
            case ERadarWorkMode.SRC: TickSRC(dt); break;
            case ERadarWorkMode.TRK: TickTRK(); break;
            case ERadarWorkMode.ACM: TickACM(dt); break;
            case ERadarWorkMode.TWS: TickTWS(dt); break;
        }
    }

    /// <summary>Switches between the two search modes; from any other mode, back to searching.</summary>
    public void SwitchWorkMode()
    {
        if (WorkMode == ERadarWorkMode.SRC && !Data.CanUseTWS)
            return;

        if (WorkMode is ERadarWorkMode.SRC or ERadarWorkMode.TWS)
            _searchMode = WorkMode == ERadarWorkMode.SRC ? ERadarWorkMode.TWS : ERadarWorkMode.SRC;
        DropLock();
    }

    public void SetWorkMode(ERadarWorkMode mode)
    {
        EnterMode(mode);
        SendNetworkRadarState();
    }

    public void SetWorkModeOff()
    {
        UnlockTarget();
        ClearTWSTracking();
        SetWorkMode(ERadarWorkMode.Off);
    }

    /// <summary>Switches the radar off, or on in a search mode.</summary>
    public void Toggle()
    {
        if (IsActive)
            SetWorkModeOff();
        else
            SwitchWorkMode();
    }

    public void SwitchSignalMode()
    {
        if (!IsActive)
            return;

        SignalMode = SignalMode switch
        {
            ERadarSignalMode.Pulse when Data.CanUsePD => ERadarSignalMode.PD,
            not ERadarSignalMode.IRST when Data.hasIRST => ERadarSignalMode.IRST,
            _ => ERadarSignalMode.Pulse
        };
        SendNetworkRadarState();
    }

    /// <summary>Switches close-combat mode on or off.</summary>
    public void SetACM()
    {
        UnlockTarget();
        SetWorkMode(WorkMode == ERadarWorkMode.ACM ? _searchMode : ERadarWorkMode.ACM);
    }

    public void CycleDisplayRange()
    {
        if (IsActive && Data.displayRanges is { Length: > 0 } ranges)
            _displayRangeIndex = (_displayRangeIndex + 1) % ranges.Length;
    }

    /// <summary>Selects the contact for the next lock. Chaff cannot be selected.</summary>
    public void SelectTarget(RadarContact? contact)
    {
        if (!IsActive || contact?.target is null)
            return;

        ClearDesignation();
        PDT = contact;
        contact.isPDT = true;
    }

    public void ClearDesignation()
    {
        PDT?.isPDT = false;
        PDT = null;
    }

    /// <summary>Selects the next contact from left to right. After the last one, a lock starts again at the first; a selection is cleared.</summary>
    public void CycleSelectTarget()
    {
        _cycleBuffer.Clear();
        _cycleBuffer.AddRange(_contacts.Where(static contact => contact.target is not null));
        _cycleBuffer.Sort(static (a, b) => a.azimuth.CompareTo(b.azimuth));
        if (_cycleBuffer.Count == 0)
            return;

        bool isLocked = WorkMode == ERadarWorkMode.TRK;
        int next = (isLocked ? LockedTarget : PDT) is { } current ? _cycleBuffer.IndexOf(current) + 1 : 0;
        if (isLocked)
            EnterTRK(_cycleBuffer[next % _cycleBuffer.Count]);
        else if (next < _cycleBuffer.Count)
            SelectTarget(_cycleBuffer[next]);
        else
            ClearDesignation();
    }

    /// <summary>
    /// Drops the lock, if there is one. Otherwise locks the selected contact, or else the most central one in the track cone.
    /// </summary>
    public void LockTarget()
    {
        if (WorkMode == ERadarWorkMode.TRK)
        {
            DropLock();
            return;
        }

        LockTarget(PDT ?? _contacts
            .Where(contact => contact.target is not null && IsInTrackCone(contact.azimuth, contact.elevation))
            .MinBy(static contact => new Vector2(contact.azimuth, contact.elevation).LengthSquared()));
    }

    public void LockTarget(RadarContact? contact)
    {
        if (IsActive && contact is not null)
            EnterTRK(contact);
    }

    /// <summary>For bots: locks a detectable enemy without waiting for the beam.</summary>
    public bool TryLockTarget(BaseInitSystem? target)
    {
        if (!Data.hasRadar || IsRemoteControlled || !IsEnemy(target))
            return false;

        Vector3 toTarget = GetOffsetTo(target);
        if (toTarget.Length() > MaxDetectionRange || !CanDetect(target, toTarget, toTarget.Length()))
            return false;

        if (!IsActive)
            SetWorkMode(ERadarWorkMode.SRC);
        EnterTRK(Observe(target, toTarget));
        return true;
    }

    public void UnlockTarget()
    {
        _lockLostTime = null;
        if (LockedTarget is null)
            return;

        SetLock(null);
        OnRadarLockChanged.Invoke(Id, false, 0);
    }

    /// <summary>Drops the lock and returns to searching.</summary>
    public void DropLock()
    {
        UnlockTarget();
        SetWorkMode(_searchMode);
    }

    /// <summary>Whether semi-active missiles can home on this unit.</summary>
    public bool IsIlluminating(BaseInitSystem target) => WorkMode == ERadarWorkMode.TRK && LockedTarget?.target == target;

    /// <summary>Applies a state from the network, without reporting it again.</summary>
    public void RestoreNetworkState(ERadarWorkMode workMode, ERadarSignalMode signalMode, int chaffRemaining)
    {
        EnterMode(workMode);
        (SignalMode, ChaffRemaining) = (signalMode, chaffRemaining);
    }

    /// <inheritdoc cref="RestoreNetworkState"/>
    public void SetRemoteLockState(bool isLocked, BaseInitSystem? target)
    {
        SetLock(isLocked && target is not null ? FindOrCreateContact(target) : null);
        if (LockedTarget is not null)
            WorkMode = ERadarWorkMode.TRK;
    }

    public void Dispose()
    {
        _contacts.Clear();
        _cycleBuffer.Clear();
        _rwrThreats.Clear();
        _lastEmitTimes.Clear();
        _losCache.Clear();
        LockedTarget = PDT = null;

        OnRadarStateChanged.RemoveAllListeners();
        OnRadarLockChanged.RemoveAllListeners();
        OnRadarEmission.RemoveAllListeners();
        OnChaffDeployed.RemoveAllListeners();
        OnRWRThreatReceived.RemoveAllListeners();
        GC.SuppressFinalize(this);
    }

    private void EnterMode(ERadarWorkMode mode)
    {
        WorkMode = mode;
        if (mode is ERadarWorkMode.SRC or ERadarWorkMode.TWS)
            (ScanAzimuth, ScanDirection) = (0, 1);
    }

    private void EnterTRK(RadarContact contact)
    {
        ClearTWSTracking();
        SetLock(contact);
        _lockLostTime = null;
        SetWorkMode(ERadarWorkMode.TRK);
        if (contact.target is { } target)
            OnRadarLockChanged.Invoke(Id, true, (uint)target.GetIndex());
    }

    private void SetLock(RadarContact? contact)
    {
        LockedTarget?.isTracked = false;
        LockedTarget = contact;
        contact?.isTracked = true;
    }

    private void ClearTWSTracking()
    {
        foreach (RadarContact contact in _contacts)
            contact.isTWSTracked = false;
        ClearDesignation();
    }

    private void SendNetworkRadarState() => OnRadarStateChanged.Invoke(Id, WorkMode, SignalMode, ChaffRemaining);
}
