namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Adds a new part to the design.</summary>
public sealed class VehicleDIYEquipCommand(string itemGuid, string parentGuid, int targetSlot, bool isMain) : VehicleDIYBaseCommand
{
    /// <summary>The new part. Each redo adds this same object again, so that changes made to it since are kept.</summary>
    private readonly DIYUserDefined.Rule _rule = new() { ruleGuid = NewGuid(), itemGuid = itemGuid, parentRuleGuid = parentGuid, targetSlotIndex = targetSlot, isMain = isMain };

    public string RuleGuid => _rule.ruleGuid;

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo) => gameMode.RunEdit(GetName(), async () =>
    {
        await Add(gameMode, [_rule]);
        gameMode.PickInHierarchy(_rule.ruleGuid);
    });

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => gameMode.RunEdit(GetName(), () => Remove(gameMode, [_rule]));
    public override void Dispose() { }
    public override string GetName() => nameof(VehicleDIYEquipCommand);
}
