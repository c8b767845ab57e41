using Network.Replay;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.Replay;

// Starts a replay: reads the file, loads the map and begins the playback.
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

        // Without the map of the battle, stop: on any other, the vehicles would hang in the air or lie under the ground.
        ReplayHeader header = _stream.Header!;
        if (FindMap(header) is not { } map)
        {
            GameLog.Error(LogModule.GameMode, $"Replay {ReplayFilePath} needs the map {header.MapName} ({header.MapGuid}), which is not installed");
            Fail(LocalizationManager.Format("ReplayMapMissing", header.MapName));
        }
        else if (IsSameVersion(map, header))
        {
            Enter(map, header);
        }
        else
        {
            GameDialog.ShowConfirm(LocalizationManager.Format("ReplayMapChanged", map.GetDisplayName()), isWanted =>
            {
                if (!isWanted)
                    LeaveReplay();
                else if (!token.IsCancellationRequested)
                    Enter(map, header);
            }, hasCancel: true);
        }
    }

    /// <summary>Finds the map of the battle, which the recording itself may contain.</summary>
    private MapData? FindMap(ReplayHeader header) => _stream.MapDesign is { } design ? new DIYMapData { mapName = design.definedName, userDefined = design }
        : header.MapGuid.Length > 0 ? MapDataManager.Instance.GetMapDataByGuid(header.MapGuid)
        : MapDataManager.Instance.GetMapData(header.MapName);

    /// <summary>
    /// Whether the map looks as it did in the battle. A map built by players may need items that are not installed. Other maps are
    /// compared by version, which very old recordings lack.
    /// </summary>
    private static bool IsSameVersion(MapData map, ReplayHeader header) => map is DIYMapData built
        ? built.userDefined.rules.TrueForAll(static rule => DIYMapDataManager.Instance.HasGuid(rule.itemGuid))
        : header.MapVersion.Length == 0 || header.MapVersion == $"{map.GetVersion()}";

    private void Enter(MapData map, ReplayHeader header)
    {
        // Show the tags of all vehicles: the viewer has no team that could spot enemies.
        GameDataManager.showEnemyTag = true;
        GameDataManager.PlayerTeam = (TeamManager.Team)header.LocalPlayerTeam;
        GameDataManager.DamageMode = (EDamageMode)header.DamageMode;
        GameModeManager.Instance.LoadBattleScene(map, () =>
        {
            if (header.Gravity > 0)
                GameDataManager.IsMoonGravity = header.Gravity == 2;
            _world.Start();
            GameModeManager.Instance.LoadBattleUI(StartPlayback);
        });
    }

    /// <summary>Starts cameras and projectiles, and shows the controls. Called when the map and the displays of the battle are loaded.</summary>
    private void StartPlayback()
    {
        if (_lifetime.IsCancellationRequested)
            return;

        // Campaigns have no score.
        GameModeManager.ToggleScore(_stream.Header!.GameModeId != HistoricalGameMode.ModeName);
        LocalPlayerController.GetOrCreate();
        _cameraManager.Configure(_stream.GetCameraTimeline());
        _projectileManager.Start();
        _cameraManager.CreateFreeCamera(_timeline.Start);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.REPLAY_PLAYBACK_OVERLAY);
    }
}
