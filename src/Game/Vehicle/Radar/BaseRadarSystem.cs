namespace Vantrel.Core;

/// <summary>
/// The radar of a unit, on the ground or in the air: its modes, the blips that it has found, and the one that it has locked.
/// Its unit ticks it once a frame.
/// </summary>
public abstract partial class BaseRadarSystem : IDisposable
{
    private readonly List<RadarContact> _contacts = [];
    private readonly List<RadarContact> _cycleBuffer = [];
    /// <summary>To which it goes back after a lock.</summary>
    private ERadarWorkMode _searchMode = ERadarWorkMode.SRC;
    private int _displayRangeIndex = 1;
    /// <summary>Since when the lock has been slipping; null while it holds.</summary>
    private float? _lockLostTime;

    /// <summary>With the unit's id, the modes, and the chaff that is left.</summary>
    public StableEvent<uint, ERadarWorkMode, ERadarSignalMode, int> OnRadarStateChanged { get; } = new();
    /// <summary>With the unit's id, whether it has a lock now, and the target's id.</summary>
    public StableEvent<uint, bool, uint> OnRadarLockChanged { get; } = new();

    /// <summary>From where it looks, and which way is ahead.</summary>
    public abstract Transform RadarTransform { get; }
    public abstract BaseInitSystem InitSystem { get; }
    /// <summary>The middle of the cone in which it locks by itself.</summary>
    protected virtual Vector3 CloseCombatAim => RadarTransform.Forward;
    public abstract IRadarData Data { get; }

    public ERadarWorkMode WorkMode { get; private set; }
    public ERadarSignalMode SignalMode { get; private set; }
    /// <summary>Where the antenna points, in degrees to the right, and which way it moves: 1 or -1.</summary>
    public float ScanAzimuth { get; protected set; }
    public float ScanDirection { get; private set; } = 1;
    /// <summary>The oldest first.</summary>
    public IReadOnlyList<RadarContact> Contacts => _contacts;
    public RadarContact? LockedTarget { get; private set; }
    /// <summary>The contact that the player has chosen for the next lock.</summary>
    public RadarContact? PDT { get; private set; }

    public float SearchAzimuthHalfAngle => Data.searchAzimuthHalfAngle;
    public float SearchElevationHalfAngle => Data.searchElevationHalfAngle;
    public float AcmScanHalfAngle => Data.acmScanHalfAngle;
    public float TrackConeHalfAngle => Data.trackConeHalfAngle;
    public float MaxDetectionRange => SignalMode == ERadarSignalMode.IRST ? Data.irstDetectionRange : Data.maxDetectionRange;
    /// <summary>How far the scope shows.</summary>
    public float DisplayRange => Data.displayRanges is { Length: > 0 } ranges ? ranges[Math.Min(_displayRangeIndex, ranges.Length - 1)] : MaxDetectionRange;
    public bool IsActive => WorkMode != ERadarWorkMode.Off;
    public bool IsLockDegraded => WorkMode == ERadarWorkMode.TRK && LockedTarget is not null && _lockLostTime is not null;
    public bool CanSwitchSignal => Data.CanUsePD || Data.hasIRST;
    public bool HasACM => Data.acmMaxRange > 0;
    /// <summary>Another player's game works it, and tells this one.</summary>
    public bool IsRemoteControlled => InitSystem.basePawn?.IsRemoteControlled.Get() == true;

    private uint Id => (uint)InitSystem.GetIndex();

    /// <summary>It searches from now on, and ends with its unit.</summary>
    public void Activate()
    {
        ChaffRemaining = Data.chaffCount;
        if (ChaffRemaining > 0)
            PoolManager.Warm(ChaffEffect.Key);
        SwitchWorkMode();

        // A wreck guides no missiles.
        InitSystem.OnVehicleDestroyed.AddListener(SetWorkModeOff);
        InitSystem.OnSceneNodeDestroyed.AddListener(Dispose);
    }

    public void Tick(float dt)
    {
        if (!Data.hasRadar)
            return;

        // The warning receiver listens even while the radar is silent.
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

    /// <summary>From one way of searching to the other; from anything else back to searching.</summary>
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

    /// <summary>Off, or on in the way of searching that it had last.</summary>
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

    /// <summary>Into the mode for close combat, or out of it.</summary>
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

    /// <summary>Chooses it for the next lock. Chaff cannot be chosen.</summary>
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

    /// <summary>From left to right. A lock goes round; a choice passes through having none.</summary>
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

    /// <summary>Locks the chosen contact, or else the one most nearly ahead; lets go if it has a lock.</summary>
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

    /// <summary>For bots: locks an enemy without waiting for the beam to come by, if it can be seen.</summary>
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

    /// <summary>Lets go and searches again.</summary>
    public void DropLock()
    {
        UnlockTarget();
        SetWorkMode(_searchMode);
    }

    /// <summary>Whether missiles can ride on the echo of this unit.</summary>
    public bool IsIlluminating(BaseInitSystem target) => WorkMode == ERadarWorkMode.TRK && LockedTarget?.target == target;

    /// <summary>Takes over what another game reports, without reporting it again.</summary>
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
