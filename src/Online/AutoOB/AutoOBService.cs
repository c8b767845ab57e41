/*
 * Runs an unattended client in a loop: wait for the garage, log in to the lobby, request the room
 * list, join the chosen room, watch the battle, go back to the garage and search again. The steps
 * are background tasks that start one another, while the room list and the end of the observation
 * arrive as callbacks. _state ties the two together, since a callback acts only in the state that
 * expects it. Toggle makes a new instance for each activation; Deactivate cancels the token behind
 * the delays, which ends a waiting sequence.
 */
using Network.Lobby;
using Vantrel.Core.OB;

namespace Frontend.Runtime.Impl.GameImpl.AutoOB;

/// <summary>
/// Automatic observer, for an unattended client: joins the fullest room, shows the battle, returns to the garage and looks for the next room,
/// until it is switched off. A state machine: events that do not fit the state are ignored, so that only one sequence runs.
/// </summary>
public sealed class AutoOBService
{
    /// <summary>
    /// In seconds. BattleInitDelay serves twice: before the vehicle panel is removed at the start,
    /// and before the garage check on the way back.
    /// </summary>
    private const float BattleInitDelay = 2, BattleEndDelay = 3, CooldownDuration = 5, RetryDelay = 10, RoomListTimeout = 15, JoinBattleTimeout = 60, PollInterval = 0.5f;

    private readonly CancellationTokenSource _cts = new();
    private OBState _state;
    private OBService? _obService;

    /// <summary>Number of the latest request for the list of rooms. The timeouts of earlier requests are ignored.</summary>
    private int _listRequestId;

    public enum OBState { Idle = 0, FindingRoom = 1, WaitingRoomList = 2, JoiningRoom = 3, InBattle = 4, BattleEnded = 5, Cooldown = 6 }

    /// <summary>Null while the automatic observer is off.</summary>
    public static AutoOBService? Instance { get; private set; }

    /// <summary>
    /// Compares instances instead of testing for null: after switching off and on again, a task of
    /// the old instance must still see itself as inactive.
    /// </summary>
    private bool IsActive => Instance == this;

    public static void Toggle()
    {
        if (Instance is { } running)
        {
            running.Deactivate();
            return;
        }

        // Set Instance before calling Activate: FindRoom runs at once up to its first wait, and
        // DelayWhileActive would cancel that wait if IsActive were still false.
        Instance = new AutoOBService();
        Instance.Activate();
    }

    /// <summary>Switches the automatic observer off, if it is on.</summary>
    internal static void Stop() => Instance?.Deactivate();

    private void Activate()
    {
        VtrEventManager.AddListener<NetworkRoomListEvent>(OnRoomList);
        Log("Activated.");
        RunInBackground(FindRoom());
    }

    private void Deactivate()
    {
        // Cleared before the token source is disposed. A delay that starts later then gets an
        // already cancelled token and does not touch _cts.
        Instance = null;
        _state = OBState.Idle;
        VtrEventManager.RemoveListener<NetworkRoomListEvent>(OnRoomList);
        _cts.Cancel();
        _cts.Dispose();
        if (_obService is { } watching)
        {
            // Detach before stopping, so that an OnOBStopped raised by StopOB does not reach
            // OnBattleEnded.
            watching.OnOBStopped -= OnBattleEnded;
            _obService = null;
            watching.StopOB();
        }

        Log("Deactivated.");
    }

    private async Task FindRoom()
    {
        _state = OBState.FindingRoom;
        while (!GarageManager.Instance.inGarage.Get())
            await DelayWhileActive(PollInterval);

        if (!await LobbyKcpClientManager.Instance.AsyncLogInLobby())
        {
            await Retry("Login failed. Retrying...");
            return;
        }

        // The login does not use the token, so a deactivation during it has to be checked here.
        if (!IsActive)
            return;

        _state = OBState.WaitingRoomList;
        int request = ++_listRequestId;
        SendLobbyMessageHelper.CmdListRoom();
        await DelayWhileActive(RoomListTimeout);
        // The number matters when a newer request is waiting. Example: request 1 is answered after
        // 2 s without a suitable room, and request 2 follows 10 s later. When the 15 s of request
        // 1 are over, the state is WaitingRoomList again, but 1 is not 2, so nothing happens.
        if (_state != OBState.WaitingRoomList || request != _listRequestId)
            return;

        LogError("Room list timeout. Retrying...");
        RunInBackground(FindRoom());
    }

    private void OnRoomList(NetworkRoomListEvent answer)
    {
        if (_state != OBState.WaitingRoomList)
            return;

        if (!AutoOBRoomFinder.TrySelectBest(answer.RoomList, out IndexOneRoom? room))
        {
            // Leaving WaitingRoomList makes further lists, and this request's timeout, ineffective
            // during the retry delay.
            _state = OBState.FindingRoom;
            RunInBackground(Retry("No suitable room. Retrying...", isError: false));
            return;
        }

        Log($"Joining: {room.RoomInfo?.RoomName} ({room.PlayerNumber} players)");
        _state = OBState.JoiningRoom;
        SendLobbyMessageHelper.CmdJoinRoom(room.RoomUid, "");
        RunInBackground(WaitForBattle());
    }

    private async Task WaitForBattle()
    {
        // A battle whose result is already known does not count as started. The time is the sum of
        // the waits: 120 waits of 0.5 s reach the limit of 60 s.
        for (float waited = 0; BattleService.G is null || GameModeManager.Instance.IsBattleResulted; waited += PollInterval)
        {
            if (waited >= JoinBattleTimeout)
            {
                LogError("Join battle timeout.");
                await ReturnToLobby(exitGameMode: false);
                return;
            }

            await DelayWhileActive(PollInterval);
            if (_state != OBState.JoiningRoom)
                return;
        }

        Log("Battle started.");
        _state = OBState.InBattle;
        await DelayWhileActive(BattleInitDelay);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.VEHICLE_PICK_PANEL);
        await StartCoreOB();
    }

    private async Task StartCoreOB()
    {
        _obService = new OBService();
        // Subscribe before StartOB, so that events raised while it runs are not missed.
        _obService.OnOBStopped += OnBattleEnded;
        _obService.OnOverlayCreated += static overlay =>
        {
            overlay.AddChild<AutoOBRoomInfoComponent>();
            overlay.OnExitRequested = Toggle;
        };
        _obService.StartOB();
        if (_obService.IsRunning)
            return;

        LogError("OB failed to start; leaving battle.");
        _obService = null;
        // OnBattleEnded requires InBattle, so a stop event that comes after this cannot start a
        // second return.
        _state = OBState.BattleEnded;
        await ReturnToLobby(exitGameMode: true);
    }

    private void OnBattleEnded()
    {
        if (_state != OBState.InBattle)
            return;

        Log("Battle ended.");
        _state = OBState.BattleEnded;
        _obService = null;
        RunInBackground(ReturnToLobby(exitGameMode: true));
    }

    private async Task ReturnToLobby(bool exitGameMode)
    {
        if (exitGameMode)
        {
            await DelayWhileActive(BattleEndDelay);
            GameModeManager.Instance.ExitGameMode();
        }

        _state = OBState.Cooldown;
        GameDialog.Hide();
        await DelayWhileActive(BattleInitDelay);
        // After a join timeout the client may still be in the garage, and then does not enter it
        // again.
        if (!GarageManager.Instance.inGarage.Get())
            await GarageManager.Instance.AsyncEnterGarage();

        await DelayWhileActive(CooldownDuration);
        // Started without awaiting, so this task finishes instead of staying pending while the
        // cycle goes on.
        RunInBackground(FindRoom());
    }

    private async Task Retry(string reason, bool isError = true)
    {
        if (isError)
            LogError(reason);
        else
            Log(reason);
        await DelayWhileActive(RetryDelay);
        RunInBackground(FindRoom());
    }

    /// <summary>Delays. Throws OperationCanceledException if the service has been deactivated.</summary>
    private async Task DelayWhileActive(float seconds) => await Frame.DelayReal(seconds, IsActive ? _cts.Token : new CancellationToken(canceled: true));

    private static void RunInBackground(Task task) => task.Forget("Watching online battles");
    private static void Log(string message) => GameLog.Info(LogModule.Network, $"[AutoOB] {message}");
    private static void LogError(string message) => GameLog.Error(LogModule.Network, $"[AutoOB] {message}");
}
