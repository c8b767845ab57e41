using Network.Replay;

namespace Vantrel.Core.Replay;

// From the file to the battlefield.
public sealed partial class ReplayPlaybackGameMode
{
    private bool _isLoaded;

    private async Task InitializeAsync()
    {
        CancellationToken token = _lifetime.Token;
        bool isRead = await Work.Run(() => _stream.Load(ReplayFilePath, token));
        if (token.IsCancellationRequested)
        {
            _stream.Clear();
            return;
        }

        _isLoaded = true;
        if (!isRead)
        {
            Fail(LocalizationManager.Get("ReplayLoadFailed"));
            return;
        }

        ReplayHeader header = _stream.Header!;
        if (FindMap(header) is not { } map)
        {
            // On any other map the vehicles would hang in the air or lie under the ground.
            GameLog.Error(LogModule.GameMode, $"Replay {ReplayFilePath} needs the map {header.MapName} ({header.MapGuid}), which is not installed");
            Fail($"{LocalizationManager.Get("ReplayLoadFailed")}\n{header.MapName}");
            return;
        }

        // Nobody on the field spots for the viewer.
        GameDataManager.showEnemyTag = true;
        GameDataManager.PlayerTeam = (TeamManager.Team)header.LocalPlayerTeam;
        GameDataManager.DamageMode = (EDamageMode)header.DamageMode;
        GameModeManager.Instance.LoadBattleScene(map, () => GameModeManager.Instance.LoadBattleUI(StartPlayback));
    }

    private static MapData? FindMap(ReplayHeader header) => header.MapGuid.Length > 0
        ? MapDataManager.Instance.GetMapDataByGuid(header.MapGuid)
        : MapDataManager.Instance.GetMapData(header.MapName);

    /// <summary>The map and the displays of the battle are there.</summary>
    private void StartPlayback()
    {
        if (_lifetime.IsCancellationRequested)
            return;

        LocalPlayerController.GetOrCreate();
        _cameraManager.Configure(_stream.GetCameraTimeline());
        _projectileManager.Start();
        _cameraManager.CreateFreeCamera(_timeline.Start);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.REPLAY_PLAYBACK_OVERLAY);
    }
}
