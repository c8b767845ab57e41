/*
 * Polls the capture zones and publishes those that differ from their last published state, while
 * keyframes receive every zone. Both paths build their records with CreateState, but only Sample
 * updates the remembered states.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Records the owners of the capture zones, and the progress of captures.</summary>
public sealed class CaptureZoneReplayStateProvider : IReplayModeStateProvider
{
    private const float MinProgress = 0.001f;

    private readonly Dictionary<int, ReplayCaptureZoneState> _lastStates = [];

    /// <summary>
    /// With nothing to compare against, the next Sample publishes each zone once.
    /// </summary>
    public void Reset() => _lastStates.Clear();

    public void Sample(ReplayRecordManager recorder)
    {
        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
        {
            // Compares with the last published state, not the last sample, so slow progress adds
            // up: from 0.5, a value of 0.5004 is skipped, but 0.5012 is published.
            if (_lastStates.TryGetValue((int)zone.GetIndex(), out ReplayCaptureZoneState? last) && last.OwnerTeam == (int)zone.capturingTeam &&
                last.Stage == (int)zone.captureStage && MathF.Abs(last.Progress - zone.currentCaptureProgress) < MinProgress)
            {
                continue;
            }

            ReplayCaptureZoneState state = CreateState(zone);
            _lastStates[state.ZoneIndex] = state;
            recorder.Publish(ReplayMsgType.ReplayMsgTypeCaptureZoneState, state);
        }
    }

    public void FillKeyframe(ReplayKeyframe keyframe)
    {
        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
            keyframe.CaptureZones.Add(CreateState(zone));
    }

    private static ReplayCaptureZoneState CreateState(CaptureZoneInfo zone) => new()
    {
        ZoneIndex = (int)zone.GetIndex(),
        ZoneName = zone.zoneName,
        Position = BattleExtension.ToBattle(zone.point),
        Radius = zone.radius,
        OwnerTeam = (int)zone.capturingTeam,
        Progress = zone.currentCaptureProgress,
        Stage = (int)zone.captureStage
    };
}
