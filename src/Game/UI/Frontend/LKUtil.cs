namespace Vantrel.Core;

/// <summary>The keys of the notices that stand where something needs an account.</summary>
public static class LKUtil
{
    public static string DisableChat => GameDataManager.isSupervisedVersion ? "RegulationDisableChat" : "LoginRequiredChat";
    public static string LogInToUse => GameDataManager.isSupervisedVersion ? "RegulationDisableChat" : "PleaseLoginToUse";
}
