/*
 * Moves parts to one parent and slot by rewriting those two values on the existing parts, so GUIDs
 * stay the same and nothing is copied. The old places are captured when the command is created,
 * which therefore has to happen before the parts move. Execute, redo and undo share Reparent and
 * differ only in the function that gives each part its place.
 */
namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Attaches parts to another slot. They keep their local position, rotation and scale.</summary>
public sealed class VehicleDIYCutCommand(List<DIYUserDefined.Rule> sourceRules, string parentRuleGuid, int targetSlotIndex) : VehicleDIYBaseCommand
{
    /// <summary>
    /// A part listed twice is kept once. The tuples hold values rather than rules, so undo still
    /// knows the old place after ReparentRule.
    /// </summary>
    private readonly (string RuleGuid, string Parent, int Slot)[] _before =
        [.. sourceRules.DistinctBy(static rule => rule.ruleGuid).Select(static rule => (rule.ruleGuid, rule.parentRuleGuid, rule.targetSlotIndex))];

    private readonly bool _autoSelectPastedObject = IsPastedSelected();

    public override bool ChangesNothing => Array.TrueForAll(_before, rule => (rule.Parent, rule.Slot) == (parentRuleGuid, targetSlotIndex));

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo) => Reparent(gameMode, _ => (parentRuleGuid, targetSlotIndex));
    public override void OnRollExecute(VehicleDIYGameMode gameMode) => Reparent(gameMode, static before => (before.Parent, before.Slot));
    public override void Dispose() { }
    public override string GetName() => nameof(VehicleDIYCutCommand);

    private void Reparent(VehicleDIYGameMode gameMode, Func<(string RuleGuid, string Parent, int Slot), (string Parent, int Slot)> placeOf) => gameMode.RunEdit(GetName(), async () =>
    {
        foreach ((string RuleGuid, string Parent, int Slot) before in _before)
        {
            (string parent, int slot) = placeOf(before);
            // Looks the part up by GUID on each run and skips it if the design no longer has it.
            if (gameMode.GetRule(before.RuleGuid) is { } rule)
                gameMode.ReparentRule(rule, parent, slot);
        }

        await gameMode.AsyncApplyRuleChanges(isIncrement: false);
        if (_autoSelectPastedObject && _before.Length > 0)
            gameMode.PickInHierarchy(_before[^1].RuleGuid);
    });
}
