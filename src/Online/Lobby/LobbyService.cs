using GServerSharedLibs.Interface;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Lobby;

public enum ELogInStage { NotLogIn = 0, Logging = 1, LogInFailed = 2, LogInSucceed = 3, Timeout = 4 }

/// <summary>The state of the player's login at the lobby.</summary>
public sealed class LobbyService : IService<LobbyService>, IDisposable
{
    private const string AgreedGroup = "MultiPlayer", AgreedKey = "IsEulaAgreed";

    /// <summary>Timeout in seconds.</summary>
    private const float LoginTimeout = AccountManager.maxRequestTime;

    private static Action? _agreeEulaCallback;
    private float _loggingTime;

    public LobbyService() => QuarterTickManager.Instance.OnRealTickEvent.AddListener(Tick);

    /// <summary>The lobby's latest numbers of players and rooms.</summary>
    public static uint LobbyPlayerNumber { get; set; }
    public static uint BattlePlayerNumber { get; set; }
    public static uint RoomNumber { get; set; }

    public static ELogInStage LogInStage { get; set; }

    /// <summary>
    /// True from a request for a battle until the lobby calls the player to one. Otherwise the lobby's messages must not take him into a battle.
    /// </summary>
    public static bool IsBattleWanted { get; set; }

    /// <summary>Null until the lobby has accepted the login.</summary>
    public static UserProfile? UserProfile { get; set; }
    public static ErrorCode LastLogInErrorCode { get; set; } = ErrorCode.ErrorCodeSuccess;

    /// <summary>Calls the action when the player has agreed to the rules for online play: at once, or after a screen has asked him.</summary>
    public static void CheckAgreeEula(Action? agreed)
    {
        if (CommonDataManager.Instance.GetPropertyValue(AgreedGroup, AgreedKey, defaultValue: false))
        {
            agreed?.Invoke();
            return;
        }

        _agreeEulaCallback = agreed;
        VtrEventManager.FastDispatchEvent<Event.NetworkRequireEulaEvent>();
    }

    public static void AgreeEula()
    {
        Action? waiting = _agreeEulaCallback;
        _agreeEulaCallback = null;
        waiting?.Invoke();
        CommonDataManager.Instance.SetPropertyValue(AgreedGroup, AgreedKey, true);
    }

    /// <summary>Sends a request of the player. Logs in first if necessary, and tells him if that fails.</summary>
    public static void SendLoggedIn(Action send)
    {
        Send().Forget("Asking the lobby");

        async Task Send()
        {
            if (await LobbyKcpClientManager.Instance.AsyncLogInLobby())
                send();
        }
    }

    /// <summary>Ends the login, and resets its state.</summary>
    public static void ShutDown()
    {
        Registered?.Dispose();
        Instance = null!;
        LogInStage = ELogInStage.NotLogIn;
        LastLogInErrorCode = ErrorCode.ErrorCodeSuccess;
    }

    /// <summary>Starts the timeout of a login.</summary>
    public void BeginLogIn()
    {
        _loggingTime = 0;
        LogInStage = ELogInStage.Logging;
        LastLogInErrorCode = ErrorCode.ErrorCodeSuccess;
    }

    public void Dispose()
    {
        UserProfile = null;
        LogInStage = ELogInStage.NotLogIn;
        if (QuarterTickManager.IsValid)
            QuarterTickManager.Instance.OnRealTickEvent.RemoveListener(Tick);
    }

    private void Tick(float interval)
    {
        if (LogInStage != ELogInStage.Logging)
            return;

        _loggingTime += interval;
        if (_loggingTime > LoginTimeout)
            LogInStage = ELogInStage.Timeout;
    }
}
