/*
 * Connects a game mode's life cycle to the recorder. A mode asks for a recording with StartRecord;
 * if it is not running yet, the wish is kept in _isWanted and OnStart tries again. Once the mode
 * runs and the option allows it, a header describing the battle is built and given to
 * ReplayRecordManager. Stopping the mode ends the recording and drops the wish.
 */
using Network.Replay;
using Vantrel.Core.Replay;

namespace Vantrel.Core.GameMode;

/// <summary>Records the battle of its mode, if the player wants that.</summary>
public sealed class ReplayRecordPlugin : GameModePlugin
{
    private readonly IReplayModeStateProvider[] _modeStateProviders = [new CaptureZoneReplayStateProvider()];
    private bool _isWanted;

    private static EReplayOption Option => CommonDataManager.Instance.GetMiscSetting().replay_v2;

    public ReplayRecordPlugin()
    {
        // Only the warm-up depends on the option at construction; StartRecord reads it afresh.
        if (Option != EReplayOption.replay_none)
            ReplayRecordManager.WarmUp();
    }

    /// <summary>Starts the recording. Some modes call this before they load the map; the recording then starts afterwards.</summary>
    public void StartRecord()
    {
        // Must be set before the check below, or a call that comes too early would be lost.
        _isWanted = true;
        if (!IsRunning || Option == EReplayOption.replay_none)
            return;

        // At 100 ms there are 10 poses per second, at 150 ms between 6 and 7.
        int poseIntervalMs = Option == EReplayOption.replay_quality ? 100 : 150;
        ReplayRecordManager.Instance.StartRecord(BuildHeader(poseIntervalMs), poseIntervalMs, _modeStateProviders);
    }

    public void EndRecord()
    {
        _isWanted = false;
        if (ReplayRecordManager.IsValid)
            ReplayRecordManager.Instance.EndRecord();
    }

    protected override void OnStart()
    {
        if (_isWanted)
            StartRecord();
    }

    protected override void OnStop() => EndRecord();

    private static ReplayHeader BuildHeader(int poseIntervalMs)
    {
        // Without a map, its guid, name and version are written as empty strings.
        MapData? map = MapDataManager.Instance.currentMap;
        DateTimeOffset now = DateTimeOffset.UtcNow;
        return new ReplayHeader
        {
            GameVersion = GameDataManager.LocalDisplayVersion,
            MapGuid = map?.GetGuid() ?? "",
            MapName = map?.GetMapName() ?? "",
            GameModeId = GameModeManager.Instance.GetGameMode()?.ReplayModeId ?? "",
            RecordStartUtcMs = now.ToUnixTimeMilliseconds(),
            Title = ReplayRecordManager.TitleOf(map, now),
            LocalPlayerName = CommonDataManager.Instance.GetNickName(),
            LocalPlayerTeam = (int)GameDataManager.PlayerTeam,
            DamageMode = (int)GameDataManager.DamageMode,
            Gravity = GameDataManager.IsMoonGravity ? 2 : 1,
            PoseIntervalMs = poseIntervalMs,
            MapVersion = $"{map?.GetVersion()}"
        };
    }
}
