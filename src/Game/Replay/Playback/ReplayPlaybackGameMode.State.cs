/*
 * Shows the parts of a replay that belong to no single vehicle, both while it plays and when the
 * viewer jumps. RegisterRoutes ties each record type to its handler once, from the constructor.
 * During playback the records reach these handlers one by one; a jump first calls OnSeekKeyframe
 * to set the state of an earlier moment, then OnSeekStateEvent for the records between that moment
 * and the target. Score and zones therefore have one handler for both ways, and _captureZones
 * remembers which zones are on the map.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// Records of the battle as a whole: score, zones, skills, result.
public sealed partial class ReplayPlaybackGameMode
{
    /// <summary>The zones on the map, by the index that they had in the battle.</summary>
    private readonly Dictionary<int, (long Id, SceneObject? Ring)> _captureZones = [];

    /// <summary>
    /// The timeline calls this after the vehicles are rebuilt and before it moves the stream's
    /// cursor. Effects in flight belong to the moment that was left, so they go first. Null means a
    /// jump from the beginning: score and zones are emptied, and the records from the start fill
    /// them again.
    /// </summary>
    public void OnSeekKeyframe(ReplayKeyframe? keyframe)
    {
        _projectileManager.ClearInFlight();
        BulletManager.Instance.ClearTrails();
        WaterSystem.ActiveInteraction?.ForgetTorpedoWakes();
        _world.OnSeek();
        PoolManager.ClearEffects();
        GameMainInternalDamageReplayUIComponent.Instance?.Restart();
        if (keyframe is null)
        {
            GameModeManager.UpdateScore(0, 0, 0, 0);
            ClearZones();
            return;
        }

        // Before the first score a keyframe has none. Reset it then: the viewer may have jumped back from a later moment.
        ShowScore(keyframe.ModeScore ?? new ReplayModeScore());
        keyframe.CaptureZones.ForEach(ShowZone);
        // Zones that the keyframe lacks are left over from the moment before the jump. The indices
        // are copied first, as RemoveZone changes the dictionary.
        foreach (int gone in _captureZones.Keys.Where(index => !keyframe.CaptureZones.Exists(zone => zone.ZoneIndex == index)).ToArray())
            RemoveZone(gone);
    }

    public void OnSeekStateEvent(ReplayEnvelope envelope) => _eventRouter.TryHandleSeek((ReplayMsgType)envelope.MsgType, envelope);

    /// <summary>
    /// Must run after _world is set: the method group _world.ThrowSmoke binds to the object at
    /// once, whereas the lambda reads _projectileManager only when a record arrives.
    /// </summary>
    private void RegisterRoutes()
    {
        _eventRouter.RegisterPlayback<ReplaySkillActivated>(ReplayMsgType.ReplayMsgTypeSkillActivated, ShowSkill);
        _eventRouter.RegisterPlayback<ReplaySmokeThrown>(ReplayMsgType.ReplayMsgTypeSmokeThrown, _world.ThrowSmoke);
        _eventRouter.RegisterState<ReplayModeScore>(ReplayMsgType.ReplayMsgTypeModeScore, ShowScore);
        _eventRouter.RegisterState<ReplayCaptureZoneState>(ReplayMsgType.ReplayMsgTypeCaptureZoneState, ShowZone);
        _eventRouter.RegisterPlayback<ReplayBattleEnd>(ReplayMsgType.ReplayMsgTypeBattleEnd, static end =>
            GameLog.Info(LogModule.GameMode, $"[Replay] Battle end: localPlayerWin={end.IsLocalPlayerWin} winnerTeam={end.WinnerTeam}"));
        _eventRouter.RegisterPlayback<ReplayProjectileRemoved>(
            ReplayMsgType.ReplayMsgTypeProjectileRemoved, gone => _projectileManager.HandleRemoved(gone.BulletUid));
    }

    private void ShowSkill(ReplaySkillActivated skill)
    {
        // Only the vehicle being watched announces its skill.
        if (skill.SkillTypeId != 0 && _vehicleManager.TryGetVehicle(skill.EntityId, out BaseInitSystem? vehicle) && vehicle == FocusVehicle.Get())
            InformationUtil.SendCenterInformation(BuffCatalog.ResolveDisplayName((EBuffTypeId)skill.SkillTypeId));
    }

    private static void ShowScore(ReplayModeScore score)
    {
        int friends = 0, enemies = 0;
        foreach (ReplayTeamScore entry in score.Scores)
        {
            if (entry.Team == (int)GameDataManager.PlayerTeam)
                friends = entry.Score;
            else
                enemies = entry.Score;
        }

        // The score for a victory is not recorded: the bars show how far one side is behind the other.
        int best = Math.Max(friends, enemies);
        // With 300 against 450 both limits are 450, so the own bar is two thirds full and the
        // other one full. Without entries all four values are 0.
        GameModeManager.UpdateScore(friends, enemies, best, best);
    }

    /// <summary>Shows a capture zone. Its detection stays off, so it does not count vehicles itself.</summary>
    private void ShowZone(ReplayCaptureZoneState zone)
    {
        if (!_captureZones.TryGetValue(zone.ZoneIndex, out (long Id, SceneObject? Ring) shown))
        {
            Vector3 middle = zone.Position.ToPoint();
            // Position and radius are used only here. A later record with the same index changes
            // progress, owner and stage, but does not move the zone.
            shown = (CaptureZoneManager.Instance.AddCaptureZone(zone.ZoneName, middle, zone.Radius), ZoneBoundaryRenderer.AddRing(middle, zone.Radius));
            _captureZones.Add(zone.ZoneIndex, shown);
        }

        CaptureZoneManager.Instance.SetCapturingZoneStatus(shown.Id, zone.Progress, (TeamManager.Team)zone.OwnerTeam, (ECaptureStage)zone.Stage);
        RefreshCaptureFlagStatusEvent change = RecyclableVtrEvent.Get<RefreshCaptureFlagStatusEvent>();
        change.Index = shown.Id;
        VtrEventManager.DispatchEvent(change);
    }

    private void RemoveZone(int index)
    {
        if (!_captureZones.Remove(index, out (long Id, SceneObject? Ring) gone))
            return;

        CaptureZoneManager.Instance.RemoveCaptureZone(gone.Id);
        // The ring is a separate object, which removing the zone by its id does not cover.
        SceneNodeManager.ObjectDestroy(gone.Ring);
    }

    private void ClearZones()
    {
        foreach (int index in _captureZones.Keys.ToArray())
            RemoveZone(index);
    }
}
