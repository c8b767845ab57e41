using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>A unit that replays can show.</summary>
public interface IReplayTrackableVehicle
{
    /// <summary>Adds a tracker for this kind of unit to the unit, and starts it at once.</summary>
    IReplayVehicleTracker CreateReplayTracker(ReplayRecordManager manager);
}

/// <summary>Records one unit. A component of the unit for as long as it is recorded.</summary>
public interface IReplayVehicleTracker
{
    int EntityId { get; }
    ReplayVehicleKind Kind { get; }
    bool IsAlive { get; }
    ReplayVehicleSpawned BuildSpawnDescriptor();

    /// <summary>Records the buffs that the unit has already. Their records must follow the unit's spawn record.</summary>
    void CaptureInitialBuffs();
    void FillKeyframe(ReplayKeyframeVehicle keyframe);

    /// <summary>Ends the recording of this unit.</summary>
    void Detach();
}

/// <summary>Records the state of a mode besides its units.</summary>
public interface IReplayModeStateProvider
{
    /// <summary>Forgets what has been recorded. Called when a recording begins, and when it ends.</summary>
    void Reset();

    /// <summary>Records what has changed.</summary>
    void Sample(ReplayRecordManager recorder);

    /// <summary>Adds the complete state, changed or not.</summary>
    void FillKeyframe(ReplayKeyframe keyframe);
}
