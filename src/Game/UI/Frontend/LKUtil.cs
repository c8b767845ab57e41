namespace Vantrel.Core;

/// <summary>Text keys of the notices for features that need an account.</summary>
public static class LKUtil
{
    public static string DisableChat => GameDataManager.isSupervisedVersion ? "RegulationDisableChat" : "LoginRequiredChat";
    public static string LogInToUse => GameDataManager.isSupervisedVersion ? "RegulationDisableChat" : "PleaseLoginToUse";
}
