/*
 * Builds the copies completely in the constructor: it collects the sources with their descendants,
 * gives each copy a new GUID, and then redirects parents and connected modules to the new GUIDs.
 * Execute and redo add these same copies and undo removes them, so the GUIDs stay valid across
 * undo and redo.
 */
namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Copies parts with their children to a slot.</summary>
public sealed class VehicleDIYDuplicateCommand : VehicleDIYBaseCommand
{
    private readonly List<DIYUserDefined.Rule> _newRules = [];
    private readonly bool _autoSelectPastedObject = IsPastedSelected();

    /// <param name="userDefineInfo">The design that the parts belong to. It may be another one than the edited design.</param>
    public VehicleDIYDuplicateCommand(DIYUserDefined userDefineInfo, List<DIYUserDefined.Rule> sourceRules, string targetParentRuleGuid, int targetSlotIndex)
    {
        var newParents = new Dictionary<string, string>();
        var copied = new OrderedDictionary<string, DIYUserDefined.Rule>();
        foreach (DIYUserDefined.Rule source in sourceRules)
        {
            // Example: turret T on hull H, with gun G, goes to parent P, slot 2. The map becomes H
            // to P, T to T2 and G to G2, so T2 lands on P in slot 2, while G2 hangs on T2 and
            // keeps its own slot. If H is copied too, its entry is overwritten below and T2 stays
            // on the new hull.
            if (source.parentRuleGuid.Length > 0)
                newParents[source.parentRuleGuid] = targetParentRuleGuid;
            foreach (DIYUserDefined.Rule rule in userDefineInfo.GetNestedChildrenRules(isRootIncluded: true, source.ruleGuid))
                copied.TryAdd(rule.ruleGuid, rule);
        }

        foreach ((string oldGuid, DIYUserDefined.Rule rule) in copied)
        {
            DIYUserDefined.Rule copy = rule.GetDeepCopied();
            (copy.ruleGuid, copy.isMain) = (NewGuid(), false);
            newParents[oldGuid] = copy.ruleGuid;
            _newRules.Add(copy);
        }

        // Needs a second pass, since a copy may refer to a part that gets its new GUID later in
        // the list.
        foreach (DIYUserDefined.Rule copy in _newRules)
        {
            // Tests copied and not newParents, because the latter also maps old parents to the
            // target, which is no copy of them.
            NeedCopiedModules(copy, guid => copied.ContainsKey(guid) ? newParents[guid] : guid);
            if (!newParents.TryGetValue(copy.parentRuleGuid, out string? parent))
                continue;

            copy.parentRuleGuid = parent;
            if (parent == targetParentRuleGuid)
                copy.targetSlotIndex = targetSlotIndex;
        }
    }

    public override bool ChangesNothing => _newRules.Count == 0;
    public override long AddedBytes => _newRules.Sum(BytesOf);

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo) => gameMode.RunEdit(GetName(), async () =>
    {
        await Add(gameMode, _newRules);
        if (_autoSelectPastedObject && _newRules.Count > 0)
            gameMode.PickInHierarchy(_newRules[^1].ruleGuid);
    });

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => gameMode.RunEdit(GetName(), () => Remove(gameMode, _newRules));
    public override void Dispose() { }
    public override string GetName() => nameof(VehicleDIYDuplicateCommand);

    /// <summary>If a gun or turret is copied together with a part that it depends on, the copy depends on the new part.</summary>
    private static void NeedCopiedModules(DIYUserDefined.Rule copy, Converter<string, string> copyOf)
    {
        if (!copy.GetCustomProperties(out DIYUserCustomizeBaseProperty? values) || values is not IConnectedModulesProperty connected || connected.GetConnectedModules() is not { Length: > 0 } needed)
            return;

        connected.SetConnectedModules(Array.ConvertAll(needed, copyOf));
        copy.SetCustomProperties(values);
    }
}
