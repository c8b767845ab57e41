using Network.Common;

namespace Frontend.Runtime.Impl.GameImpl.Helper;

/// <summary>Handles the error codes of online play. Most of them are shown to the player.</summary>
public static class GameErrorCodeHelper
{
    /// <param name="textKey">Replaces the usual text of the error.</param>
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
