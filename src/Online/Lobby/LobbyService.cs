using GServerSharedLibs.Interface;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Lobby;

public enum ELogInStage { NotLogIn = 0, Logging = 1, LogInFailed = 2, LogInSucceed = 3, Timeout = 4 }

/// <summary>How the player stands with the lobby.</summary>
public sealed class LobbyService : IService<LobbyService>, IDisposable
{
    private const string AgreedGroup = "MultiPlayer", AgreedKey = "IsEulaAgreed";

    /// <summary>In seconds, as for any other answer of a server.</summary>
    private const float LoginTimeout = AccountManager.maxRequestTime;

    private static Action? _agreeEulaCallback;
    private float _loggingTime;

    public LobbyService() => QuarterTickManager.Instance.OnRealTickEvent.AddListener(Tick);

    /// <summary>What the lobby last said of all players together.</summary>
    public static uint LobbyPlayerNumber { get; set; }
    public static uint BattlePlayerNumber { get; set; }
    public static uint RoomNumber { get; set; }

    public static ELogInStage LogInStage { get; set; }

    /// <summary>The player has asked for a room or a match since his last battle. Nobody else takes him into one.</summary>
    public static bool IsBattleWanted { get; set; }

    /// <summary>Null until the lobby has let the player in.</summary>
    public static UserProfile? UserProfile { get; set; }
    public static ErrorCode LastLogInErrorCode { get; set; } = ErrorCode.ErrorCodeSuccess;

    /// <summary>Runs the action once the player has agreed to the rules of playing with others: at once, or when a screen has asked them.</summary>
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

    /// <summary>Sends what the player has asked for. If the line was lost meanwhile, he logs in again first, or hears why that does not work.</summary>
    public static void SendLoggedIn(Action send)
    {
        Send().Forget("Asking the lobby");

        async Task Send()
        {
            if (await LobbyKcpClientManager.Instance.AsyncLogInLobby())
                send();
        }
    }

    /// <summary>The lobby is gone, or the player leaves it.</summary>
    public static void ShutDown()
    {
        Registered?.Dispose();
        Instance = null!;
        LogInStage = ELogInStage.NotLogIn;
        LastLogInErrorCode = ErrorCode.ErrorCodeSuccess;
    }

    /// <summary>The login is on its way; the lobby has some seconds to answer.</summary>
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
