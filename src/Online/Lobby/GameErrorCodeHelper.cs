using Network.Common;

namespace Frontend.Runtime.Impl.GameImpl.Helper;

/// <summary>The one way by which the player hears why a server has refused something.</summary>
public static class GameErrorCodeHelper
{
    /// <param name="textKey">For a refusal that means something else here than usual.</param>
    public static void Handle(ErrorCode code, string? textKey = null)
    {
        switch (code)
        {
            case ErrorCode.ErrorCodeAccountOrPasswordError:
                GameLog.Error(LogModule.Network, "Account or password error from game server.");
                break;
            case ErrorCode.ErrorCodeInvalidVersion:
                VtrEventManager.FastDispatchEvent<NetworkOldVersionEvent>();
                break;
            default:
                GameDialog.ShowToast(LocalizationManager.Get(textKey ?? code.ToString()));
                break;
        }

        GameLog.Error(LogModule.Network, $"Handle error code {code}");
    }
}
