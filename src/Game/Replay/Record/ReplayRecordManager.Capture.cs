/*
 * Translates events of the battle into replay records and builds keyframes that hold the whole
 * state at one moment. ListenToBattle connects the handlers, and TryTrackVehicle gives each
 * recordable unit a tracker, which lives until PublishRemoved detaches it. Wrecks outlive their
 * trackers as stored snapshots, which WriteKeyframe adds to the living units. The end of the
 * battle only sets a flag, on which EndFrame acts later. ResetCapture clears the state, including
 * that of projectiles and camera.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// Recording of units, of events in the battle, and of keyframes.
public sealed partial class ReplayRecordManager
{
    /// <summary>The last state of each wreck that stays, for the keyframes to come.</summary>
    private readonly Dictionary<BaseInitSystem, ReplayKeyframeVehicle> _wreckSnapshots = [];
    /// <summary>
    /// Null until the first score event, so that keyframes before it carry no score instead of 0 to
    /// 0.
    /// </summary>
    private (int Friend, int Enemy)? _score;
    /// <summary>
    /// Set by OnBattleEnd and read by EndFrame, which puts the end of the recording after the other
    /// work of that frame.
    /// </summary>
    private bool _isDecided;

    /// <summary>
    /// Records the camera, so it must be called after everything that moves cameras. All units are removed at the end of the frame that
    /// decides the battle, and the player may look at the result for long: the recording ends before that.
    /// </summary>
    internal void EndFrame()
    {
        if (_isDecided)
            EndRecord();
        else
            CaptureCameraControl();
    }

    private void ListenToBattle()
    {
        _battle.Listen(GameEventManager.OnNewVehicleSpawned, TryTrackVehicle);
        _battle.Listen(GameEventManager.OnNewVehicleDestroyed, OnVehicleDestroyed);
        _battle.Listen(GameEventManager.OnNewVehicleRemoved, OnVehicleRemoved);
        _battle.Listen<BulletSpawnedEvent>(OnBulletSpawned);
        _battle.Listen<GameModeUpdateGameScoreEvent>(OnScoreUpdated);
        _battle.Listen<ModeShowVictoryOrDefeatEvent>(OnBattleEnd);
        _battle.Listen<SkillActivatedEvent>(OnSkillActivated);
        _battle.Listen<InternalDamageReplayEvent>(OnInternalDamageReplay);
        ListenToWorld();
    }

    /// <summary>
    /// Design numbers count up from the size of their dictionary, so clearing it restarts them at
    /// 1. An entry left over would return a number without publishing its design again.
    /// </summary>
    private void ResetCapture()
    {
        _wreckSnapshots.Clear();
        _designNumbers.Clear();
        _score = null;
        _isDecided = false;
        ResetProjectiles();
        ResetCamera();
    }

    private void TrackExistingVehicles()
    {
        // Finds units that spawned before the recorder listened, for which no spawn event will
        // come.
        foreach (BaseInitSystem unit in Scene.Collect<BaseInitSystem>())
        {
            if (unit.IsAlive)
                TryTrackVehicle(unit);
        }
    }

    private void TryTrackVehicle(BaseInitSystem unit)
    {
        // A unit can arrive both by its spawn event and by TrackExistingVehicles; the check for a
        // tracker keeps it from being recorded twice. A unit without an entity is refused, since
        // TrackerOf looks there.
        if (unit is not IReplayTrackableVehicle vehicle || TrackerOf(unit) is not null || unit.Entity is null)
            return;

        IReplayVehicleTracker tracker = vehicle.CreateReplayTracker(this);
        // The spawn record goes out before the initial buffs, so that the unit is introduced
        // before anything refers to it.
        Publish(ReplayMsgType.ReplayMsgTypeVehicleSpawned, tracker.BuildSpawnDescriptor());
        tracker.CaptureInitialBuffs();
    }

    private void OnVehicleDestroyed(BaseInitSystem unit)
    {
        if (TrackerOf(unit) is not { } tracker)
            return;

        // Death is shifted by one: the enum value 0 is written as 1. This keeps 0 for records that
        // set no death, such as those from OnVehicleRemoved.
        var gone = new ReplayVehicleRemoved
        {
            EntityId = tracker.EntityId,
            IsDestroyed = true,
            KeepWreckage = unit.basePawn!.LeavesWreck,
            Death = (int)unit.basePawn.Death + 1
        };
        // The snapshot must be taken before PublishRemoved detaches the tracker. It is not updated
        // later, so each following keyframe repeats the wreck as it was at this moment.
        if (gone.KeepWreckage)
        {
            ReplayKeyframeVehicle wreck = Snapshot(tracker);
            (wreck.IsDestroyed, wreck.KeepWreckage, wreck.Death) = (true, true, gone.Death);
            _wreckSnapshots[unit] = wreck;
        }

        PublishRemoved(tracker, gone);
    }

    /// <summary>Ends the recording of a unit. A wreck has no tracker any more, and only disappears from the keyframes.</summary>
    private void OnVehicleRemoved(BaseInitSystem unit)
    {
        _wreckSnapshots.Remove(unit);
        if (TrackerOf(unit) is { } tracker)
            PublishRemoved(tracker, new ReplayVehicleRemoved { EntityId = tracker.EntityId });
    }

    /// <summary>
    /// Publishes first and detaches second, so the removal is the last thing recorded while the
    /// tracker is attached.
    /// </summary>
    private void PublishRemoved(IReplayVehicleTracker tracker, ReplayVehicleRemoved gone)
    {
        Publish(ReplayMsgType.ReplayMsgTypeVehicleRemoved, gone);
        tracker.Detach();
    }

    private static IReplayVehicleTracker? TrackerOf(BaseInitSystem unit) => unit.Entity?.Get<IReplayVehicleTracker>();

    /// <summary>
    /// Living units come from their trackers and wrecks from the snapshots. The IsAlive check
    /// leaves out a unit that is dead but still has its tracker, so it is not listed as living. The
    /// camera state is null until a first sample exists.
    /// </summary>
    private void WriteKeyframe()
    {
        var keyframe = new ReplayKeyframe { ModeScore = BuildModeScore(), CameraState = _lastCameraControl };
        foreach (IReplayVehicleTracker tracker in _trackers)
        {
            if (tracker.IsAlive)
                keyframe.Vehicles.Add(Snapshot(tracker));
        }

        keyframe.Vehicles.AddRange(_wreckSnapshots.Values);
        foreach (IReplayModeStateProvider provider in _modeStateProviders)
            provider.FillKeyframe(keyframe);
        Publish(ReplayMsgType.ReplayMsgTypeKeyframe, keyframe);
    }

    private static ReplayKeyframeVehicle Snapshot(IReplayVehicleTracker tracker)
    {
        var vehicle = new ReplayKeyframeVehicle { EntityId = tracker.EntityId, Kind = tracker.Kind };
        tracker.FillKeyframe(vehicle);
        return vehicle;
    }

    private void OnScoreUpdated(GameModeUpdateGameScoreEvent eventRef)
    {
        _score = (eventRef.FriendTeamScore, eventRef.EnemyTeamScore);
        // The score was set on the line above, so BuildModeScore cannot return null here.
        Publish(ReplayMsgType.ReplayMsgTypeModeScore, BuildModeScore()!);
    }

    /// <summary>The score as a record; null until there is one.</summary>
    private ReplayModeScore? BuildModeScore() => _score is not { } score ? null : new ReplayModeScore
    {
        Scores =
        {
            new ReplayTeamScore { Team = (int)GameDataManager.PlayerTeam, Score = score.Friend },
            new ReplayTeamScore { Team = (int)TeamManager.GetEnemyTeam(), Score = score.Enemy }
        }
    };

    /// <summary>
    /// The event tells only whether the player won, so the winner is either the player's team or
    /// the enemy team. The recording goes on until EndFrame sees the flag, which lets later events
    /// of this frame still be recorded.
    /// </summary>
    private void OnBattleEnd(ModeShowVictoryOrDefeatEvent result)
    {
        _isDecided = true;
        Publish(ReplayMsgType.ReplayMsgTypeBattleEnd, new ReplayBattleEnd
        {
            IsLocalPlayerWin = result.IsVictory,
            WinnerTeam = (int)(result.IsVictory ? GameDataManager.PlayerTeam : TeamManager.GetEnemyTeam())
        });
    }

    private void OnSkillActivated(SkillActivatedEvent eventRef) => Publish(ReplayMsgType.ReplayMsgTypeSkillActivated, new ReplaySkillActivated
    {
        EntityId = eventRef.entityId,
        AimPosition = BattleExtension.ToBattle(eventRef.aimPosition),
        SkillTypeId = (int)BuffCatalog.ClassifySkill(eventRef.skillConfig)
    });

    /// <summary>Records only shots whose effects the player may see.</summary>
    private void OnInternalDamageReplay(InternalDamageReplayEvent eventRef)
    {
        // The victim's bot point is the frame of reference for all positions, so without it
        // nothing can be recorded.
        if (!eventRef.ConcernsPlayer || eventRef.DamageInfo is not { hitOwner: { } victim } shot || victim.GetBotPoint() is not { } space)
            return;

        // One visible effect is enough. A shot with empty lists and a radius of 0 is dropped,
        // unless it knocked out the local player.
        if (shot.shellPoints.Count > 0 || shot.kernelMovePoints.Count > 0 || shot.overpressureRadius > 0 || shot.damageStateDict.Count > 0 || eventRef.IsLocalPlayerKnockDown)
            Publish(ReplayMsgType.ReplayMsgTypeDamageReplay, ReplayDamageConvert.ToReplay(shot, victim, space, eventRef.IsLocalPlayerKnockDown));
    }
}
