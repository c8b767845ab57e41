namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>A change to a design that can be undone. Names of commands are text keys.</summary>
public abstract class VehicleDIYBaseCommand : BaseGameModeCommand<VehicleDIYGameMode>
{
    protected static string NewGuid() => Guid.NewGuid().ToString();

    protected static bool IsPastedSelected() => VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.AutoSelectPastedObject, true);

    /// <summary>Parts come into the design, and the vehicle with them.</summary>
    protected static async Task Add(VehicleDIYGameMode mode, IReadOnlyList<DIYUserDefined.Rule> rules)
    {
        await mode.AsyncAddRules(rules);
        await mode.AsyncApplyRuleChanges(isIncrement: true);
    }

    protected static async Task Remove(VehicleDIYGameMode mode, IEnumerable<DIYUserDefined.Rule> rules)
    {
        foreach (DIYUserDefined.Rule rule in rules)
            await mode.AsyncRemoveRule(rule.ruleGuid);
        await mode.AsyncApplyRuleChanges(isIncrement: false);
    }
}
