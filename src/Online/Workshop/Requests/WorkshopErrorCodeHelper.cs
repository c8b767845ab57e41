/*
 * Turns a refusal code into an event or a toast, and logs it in both cases.
 */
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Helper;

public static class WorkshopErrorCodeHelper
{
    /// <summary>Tells the player why the workshop has refused a request.</summary>
    public static void Handle(ErrorCode code)
    {
        // Other codes use their enum name as the key of the text, so renaming one requires
        // renaming its key.
        if (code == ErrorCode.ErrorCodeInvalidVersion)
            VtrEventManager.FastDispatchEvent<NetworkWorkshopOldVersionEvent>();
        else
            GameDialog.ShowToast(LocalizationManager.Get(code.ToString()));
        GameLog.Error(LogModule.Network, $"Handle error code {code}");
    }
}
