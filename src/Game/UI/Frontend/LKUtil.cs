namespace Vantrel.Core;

/// <summary>Text keys of the notices that a feature needs an account.</summary>
public static class LKUtil
{
    public static string DisableChat => GameDataManager.isSupervisedVersion ? "RegulationDisableChat" : "LoginRequiredChat";
    public static string LogInToUse => GameDataManager.isSupervisedVersion ? "RegulationDisableChat" : "PleaseLoginToUse";
}
