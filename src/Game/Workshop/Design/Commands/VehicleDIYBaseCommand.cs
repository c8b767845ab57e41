namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>A change to a design that can be undone. Names of commands are text keys.</summary>
public abstract class VehicleDIYBaseCommand : BaseGameModeCommand<VehicleDIYGameMode>
{
    /// <summary>All is as it was: that is no step to take back.</summary>
    public virtual bool ChangesNothing => false;

    /// <summary>What the copies of parts that it brings keep as bytes, such as models.</summary>
    public virtual long AddedBytes => 0;

    protected static string NewGuid() => Guid.NewGuid().ToString();

    protected static bool IsPastedSelected() => VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.AutoSelectPastedObject, true);

    protected static long BytesOf(DIYUserDefined.Rule rule) => rule.TryGetCustomBuffer(out byte[]? bytes) ? bytes.LongLength : 0;

    /// <summary>Parts come into the design, and the vehicle with them.</summary>
    protected static async Task Add(VehicleDIYGameMode mode, IReadOnlyList<DIYUserDefined.Rule> rules)
    {
        await mode.AsyncAddRules(rules);
        await mode.AsyncApplyRuleChanges(isIncrement: true);
        if (DesignValidator.FindFault(mode.CurUserDefined.Get()) is not { } fault)
            return;

        // The player learns now, not when he wants to save it, that this was one too many. In this frame he reads what was done.
        await Frame.Next();
        GameDialog.ShowToast(LocalizationManager.Format("DesignIsBroken", fault), VehicleDIYGameMode.RefusalMilliseconds);
    }

    protected static async Task Remove(VehicleDIYGameMode mode, IEnumerable<DIYUserDefined.Rule> rules)
    {
        foreach (DIYUserDefined.Rule rule in rules)
            await mode.AsyncRemoveRule(rule.ruleGuid);
        await mode.AsyncApplyRuleChanges(isIncrement: false);
    }
}
