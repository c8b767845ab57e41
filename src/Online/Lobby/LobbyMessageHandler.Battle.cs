using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Message.Lobby;

// Joins a battle from the lobby, after downloading and checking the room's content.
public sealed partial class LobbyMessageHandler
{
    /// <summary>Seconds to decide about leaving the editor. Servers close a room after two minutes without players, and the map has to load, too.</summary>
    private const float EditorPromptTimeout = 60;

    private bool _isConnectingBattleServer;

    /// <param name="endsEditor">True if the player has agreed to leave his editor.</param>
    private async Task AsyncConnectBattleServer(RspConnectBattleServer answer, bool endsEditor = false)
    {
        if (_isConnectingBattleServer)
        {
            GameLog.Error(LogModule.Network, "Connecting another batter server ...");
            return;
        }

        _isConnectingBattleServer = true;
        ShowWaiting();
        using var cancellation = new CancellationTokenSource();
        bool mayCome = false;
        try
        {
            mayCome = await ImplAsyncConnectBattleServer(answer, endsEditor, cancellation);
        }
        catch (OperationCanceledException) when (cancellation.IsCancellationRequested)
        {
            GameLog.Info(LogModule.Network, $"The player no longer waits for the designs of room {answer.RoomUid}");
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.Network, $"The room {answer.RoomUid} is broken: {e.Message}");
            GameErrorCodeHelper.Handle(ErrorCode.ErrorCodeInvalidData);
        }
        finally
        {
            _isConnectingBattleServer = false;
            if (!mayCome)
                ReleaseRoomSlot();
            ChunkBinaryMessageManager.Instance.ClearUploadedChunks();
            VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();
        }
    }

    /// <summary>Screens that players may have open while they wait for a match. They must not cover the battle.</summary>
    private static readonly UDocUIEnum[] ScreensClosedByMatch = [UDocUIEnum.GAME_SETTING_PANEL, UDocUIEnum.BATTLE_CONFIG, UDocUIEnum.UGC_PANEL];

    /// <param name="cancel">Cancels the join, as long as the player has not left his present mode.</param>
    private static void ShowWaiting(string progress = "", Action? cancel = null) =>
        VtrEventManager.DispatchEvent(new GameMainCommonShowLoadingEvent { CommonInfo = LocalizationManager.Get("ConnectBattleServer") + progress, Cancel = cancel });

    /// <summary>Releases the player's slot in the room. The lobby would otherwise reserve it for a minute.</summary>
    private static void ReleaseRoomSlot() => SendLobbyMessageHelper.CmdCancelMatch();

    /// <param name="cancellation">Cancelled when the player gives up during the download of designs, which takes minutes on a slow
    /// connection.</param>
    /// <returns>False if the player's slot in the room must be released.</returns>
    private async Task<bool> ImplAsyncConnectBattleServer(RspConnectBattleServer answer, bool endsEditor, CancellationTokenSource cancellation)
    {
        if (answer.ErrorCode == ErrorCode.ErrorCodeInvalidRoomPassword)
        {
            VtrEventManager.DispatchEvent(new NetworkRoomPasswordEvent { RoomUid = answer.RoomUid });
            return true;
        }

        if (!CheckSuccess(answer.ErrorCode))
            return true;
        if (!endsEditor && !LobbyService.IsBattleWanted)
        {
            GameLog.Error(LogModule.Network, $"The lobby calls to room {answer.RoomUid}, though nobody has asked for one");
            return false;
        }

        LobbyService.IsBattleWanted = false;
        if (answer is not { OneRoom: { } room, BattleServer: { } server })
            throw new BadDataException("it has no content or no server");

        // Ask before leaving an editor or unsaved work.
        if (!endsEditor && GameModeManager.IsWorkOpen)
        {
            ConfirmLeaveEditor(answer).Forget("Asking whoever builds");
            return true;
        }

        ShowWaiting("", cancellation.Cancel);
        RoomContent content = await RoomContent.LoadAsync(room, percent => ShowWaiting($" {percent} %", cancellation.Cancel), cancellation.Token);
        cancellation.Token.ThrowIfCancellationRequested();   // if the last design was cached, loading has not noticed a cancellation
        ShowWaiting();
        if (content.Refusal is { } reason)
        {
            GameDialog.Tell(reason);
            return false;
        }

        if (content.Mismatches.Count > 0)
        {
            AccountManager.OfferMissingPackages(content.Mismatches);
            return false;
        }

        await LeaveLastBattle();
        BattleService.RoomVehicleList = content.Vehicles;
        if (await EnterBattle(answer, server, content.Map) is not { } trouble)
            return true;

        // The battle could not be entered: return to the garage, or the player would stay on an empty map.
        GameDataManager.OfflineMode.Set(true);
        BattleKcpClientManager.Instance.DisConnect();
        GameDialog.Tell(trouble);
        await GarageManager.Instance.AsyncEnterGarage();
        return false;
    }

    /// <summary>Asks whether to leave the editor. Times out before the room does: a later answer would only cost the player his work.</summary>
    private async Task ConfirmLeaveEditor(RspConnectBattleServer answer)
    {
        string question = GameModeManager.WarnIfNotKept(LocalizationManager.Get("LeaveEditorForBattle"));
        bool isAnswered = false;
        GameDialog.ShowConfirm(question, isConfirmed =>
        {
            isAnswered = true;
            if (isConfirmed)
                AsyncConnectBattleServer(answer, endsEditor: true).Forget("Entering a battle");
            else
                ReleaseRoomSlot();
        }, hasCancel: true, needsButton: true);
        await Frame.DelayReal(EditorPromptTimeout);
        if (isAnswered)
            return;

        GameDialog.HideQuestion(question);
        GameDialog.Tell(LocalizationManager.Get("BattleBeganWithoutYou"));
    }

    /// <returns>The reason for a failure, for the player; null if the battle server has answered.</returns>
    private static async Task<string?> EnterBattle(RspConnectBattleServer answer, BattleServer server, MapData? map)
    {
        // Go online before loading, so that the console and programs can no longer change the map: changes made while it loads would last.
        GameDataManager.OfflineMode.Set(false);
        if (GameDataManager.IsTampered)
            return LocalizationManager.Get("AlteredStaysOffline");

        try
        {
            VtrEventManager.FastDispatchEvent<NetworkRoomJoinedEvent>();
            GarageManager.Instance.SelectShownVehicle();
            GarageManager.Instance.LeaveGarage();
            GameDialog.Hide();
            foreach (UDocUIEnum screen in ScreensClosedByMatch)
                UDocUIManager.Instance.RemoveUI(screen);
            if (!await AssetBundleManager.AsyncLoadScene(map))
                return LocalizationManager.Get("MapLoadFailed");

            return await Connect(answer, server) ? null : LocalizationManager.Format("ServerDoesNotAnswer", BattleKcpClientManager.Instance.ip);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.Network, $"Entering room {answer.RoomUid} failed: {e}");
            return LocalizationManager.Get("MapLoadFailed");
        }
    }

    /// <summary>Leaves the current game mode, if there is one: a match may be found during a battle, or while its map loads.</summary>
    private static async Task LeaveLastBattle()
    {
        BattleKcpClientManager.Instance.DisConnect();
        await Frame.Until(static () => GServerSharedLibs.Interface.IService<BattleService>.Registered is null);
        if (GameModeManager.HasActiveGameMode)
            GameModeManager.Instance.ExitGameMode();
        await Frame.Until(static () => !MapDataManager.Instance.IsLeavingBattlefield && !AssetBundleManager.IsLoadingScene);
    }

    private static Task<bool> Connect(RspConnectBattleServer answer, BattleServer server)
    {
        BattleKcpClientManager battle = BattleKcpClientManager.Instance;

        // A battle server without its own address runs on the lobby's host.
        battle.ip = server.Ip.Length > 0 ? server.Ip : LobbyKcpClientManager.Instance.ip;
        battle.port = (ushort)server.Port;
        return battle.ImplAsyncConnectServer(() =>
        {
            GameLog.Info(LogModule.Network, $"Battle server {battle.ip}:{battle.port} is connect! ");
            BattleService.RoomUid = answer.RoomUid;
            BattleService.OneRoom = answer.OneRoom;
            BattleService.JoinTicket = answer.JoinTicket;
            BattleService.IsGuest = LobbyKcpClientManager.Instance.IsGuest;
        });
    }
}
