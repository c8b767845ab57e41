namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>A change to a design that can be undone. Names of commands are text keys.</summary>
public abstract class VehicleDIYBaseCommand : BaseGameModeCommand<VehicleDIYGameMode>
{
    /// <summary>True if the command would change nothing. It is then not recorded.</summary>
    public virtual bool ChangesNothing => false;

    /// <summary>Size of the binary data, such as models, that the command duplicates.</summary>
    public virtual long AddedBytes => 0;

    protected static string NewGuid() => Guid.NewGuid().ToString();

    protected static bool IsPastedSelected() => VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.AutoSelectPastedObject, true);

    protected static long BytesOf(DIYUserDefined.Rule rule) => rule.TryGetCustomBuffer(out byte[]? bytes) ? bytes.LongLength : 0;

    /// <summary>Adds parts to the design and updates the vehicle.</summary>
    protected static async Task Add(VehicleDIYGameMode mode, IReadOnlyList<DIYUserDefined.Rule> rules)
    {
        await mode.AsyncAddRules(rules);
        await mode.AsyncApplyRuleChanges(isIncrement: true);
        if (DesignValidator.FindFault(mode.CurUserDefined.Get()) is not { } fault)
            return;

        // Tell the player now that the design is invalid, and not only when saving. Wait for the next frame, so that a message about the
        // command does not replace this one.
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
