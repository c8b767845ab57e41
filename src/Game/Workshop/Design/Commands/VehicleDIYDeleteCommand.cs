/*
 * Gathers the given parts and their descendants once, at construction, and then removes or re-adds
 * that same set. Undo puts back the same rule objects, so their GUIDs, and the parent GUIDs of
 * their children, still match.
 */
namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Removes parts with their children.</summary>
public sealed class VehicleDIYDeleteCommand : VehicleDIYBaseCommand
{
    /// <summary>The parts to remove, by GUID.</summary>
    private readonly OrderedDictionary<string, DIYUserDefined.Rule> _toDeleteRules = [];

    /// <param name="rules">All parts of the design.</param>
    public VehicleDIYDeleteCommand(List<DIYUserDefined.Rule> rules, DIYUserDefined.Rule[] toDeleteRules)
    {
        // Indexed by parent, so a descent need not search the whole list for each part. A GUID
        // without children yields an empty sequence, which ends the recursion.
        ILookup<string, DIYUserDefined.Rule> children = rules.ToLookup(static rule => rule.parentRuleGuid);
        // Skip parts that were removed while the player was asked.
        foreach (DIYUserDefined.Rule rule in toDeleteRules.Intersect(rules))
            AddWithChildren(rule, children);
    }

    public override bool ChangesNothing => _toDeleteRules.Count == 0;

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo) => gameMode.RunEdit(GetName(), () => Remove(gameMode, _toDeleteRules.Values));
    public override void OnRollExecute(VehicleDIYGameMode gameMode) => gameMode.RunEdit(GetName(), () => Add(gameMode, [.. _toDeleteRules.Values]));
    public override void Dispose() { }
    public override string GetName() => nameof(VehicleDIYDeleteCommand);

    private void AddWithChildren(DIYUserDefined.Rule rule, ILookup<string, DIYUserDefined.Rule> children)
    {
        // With a turret and its gun both selected, the gun comes in through the turret and is
        // refused the second time. This also ends circular parent references.
        if (!_toDeleteRules.TryAdd(rule.ruleGuid, rule))
            return;

        foreach (DIYUserDefined.Rule child in children[rule.ruleGuid])
            AddWithChildren(child, children);
    }
}
