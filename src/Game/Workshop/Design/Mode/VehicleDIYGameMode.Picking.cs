namespace Vantrel.Core.GameMode;

// The selection: some parts, a slot, or something within a part.
public sealed partial class VehicleDIYGameMode
{
    private readonly WorkshopSelection<VehicleDIYPickedRule> _selection = new();
    private readonly List<DIYUserDefined.Rule> _transformRoots = [];

    /// <summary>Raised after any change of the selection.</summary>
    public StableEvent OnPickedChanged { get; } = new();

    /// <summary>Raised with a part's GUID when modules, plates, ammunition or tyres in it may have changed.</summary>
    public StableEvent<string> OnSubObjectsChanged { get; } = new();

    /// <summary>Asks the part hierarchy to pick a part as if the player had clicked it there.</summary>
    public StableEvent<string> OnPickRuleInHierarchy { get; } = new();

    /// <summary>
    /// Asks the part hierarchy to add a part to the selection or to remove it, as a click with the key for multiple selection does.
    /// </summary>
    public StableEvent<string> OnToggleRuleInHierarchy { get; } = new();

    /// <summary>Raised when the player has changed the workshop's options.</summary>
    public StableEvent OnSavedOptions { get; } = new();

    public PropValue<VehicleDIYPickedRule?> CurPickedRule { get; } = new();
    public PropValue<VehicleDIYPickedSlot?> CurPickedSlot { get; } = new();
    public PropValue<VehicleDIYPickedSubObject?> CurPickedSubObject { get; } = new();
    public PropValue<SceneObject?> focusedItem { get; } = new();
    public PropValue<bool> isMultiSelectHeld { get; } = new();
    public PropValue<EGizmoType> CurGizmoType { get; } = new();

    /// <summary>True while a built part is picked or a mesh is being modelled.</summary>
    public PropValue<bool> CurGizmoEnabled { get; } = new();

    /// <summary>The picked parts, in the order in which they were picked.</summary>
    public List<DIYUserDefined.Rule> SelectedRules { get; } = [];
    public bool IsMultiSelecting => SelectedRules.Count > 1;

    public void PickRule(string fullPath, string ruleGuid)
    {
        _selection.Set(PickOf(fullPath, ruleGuid));
        Pick();
    }

    public void PickSlot(string fullPath, string ruleGuid, int slotIndex)
    {
        _selection.Clear();
        Pick(slot: GetRule(ruleGuid) is { } rule ? new VehicleDIYPickedSlot(fullPath, rule, slotIndex) : null);
    }

    public void PickSubObject(string fullPath, string ruleGuid, EVehicleSubObject kind, int index)
    {
        _selection.Set(PickOf(fullPath, ruleGuid));
        Pick(inside: new VehicleDIYPickedSubObject(ruleGuid, kind, index));
    }

    public void ClearPick()
    {
        _selection.Clear();
        Pick();
    }

    public void SetRuleSelection(IReadOnlyList<VehicleDIYPickedRule> picks)
    {
        if (!picks.Select(static pick => pick.Rule.ruleGuid).SequenceEqual(_selection.Items.Select(static pick => pick.Rule.ruleGuid)))
            _selection.Set(picks);
        Pick();
    }

    public void ToggleRuleSelection(string fullPath, string ruleGuid)
    {
        if (_selection.Items.FirstOrDefault(pick => pick.Rule.ruleGuid == ruleGuid) is { } selected)
            _selection.Remove(selected);
        else
            _selection.Add(PickOf(fullPath, ruleGuid));
        Pick();
    }

    /// <summary>The picked part, or the one whose slot is picked.</summary>
    public DIYUserDefined.Rule? GetPickedRule() => CurPickedRule.Get()?.Rule ?? CurPickedSlot.Get()?.Rule;

    public DIYRuntimeBindingData? GetCurrentPickedBinding() => CurPickedRule.Get() is { } pick ? GetBinding(pick.Rule.ruleGuid) : null;

    /// <summary>The picked parts, without those that are descendants of other picked parts. The list is reused by the next call.</summary>
    public List<DIYUserDefined.Rule> GetTransformRoots()
    {
        _transformRoots.Clear();
        _transformRoots.AddRange(SelectedRules.Where(rule => !HasAncestorIn(SelectedRules, rule)));
        return _transformRoots;
    }

    /// <summary>The picked parts that can be moved: without hulls, and without descendants of other movable picked parts.</summary>
    public DIYUserDefined.Rule[] GetMovableRoots()
    {
        DIYUserDefined.Rule[] loose = [.. SelectedRules.Where(static rule => !IsHull(rule))];
        return [.. loose.Where(rule => !HasAncestorIn(loose, rule))];
    }

    public static bool IsHull(DIYUserDefined.Rule rule) => DIYDataManager.Instance.GetData(rule.itemGuid)?.GetDataType() == DIYDataEnum.Hull;

    /// <summary>Whether to show the part hierarchy.</summary>
    public bool GetHierarchyVisible() => CurEditType.Get() == EEditType.Object && VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.EnableHierarchy, true);

    public string GetRuleNameWithParent(DIYUserDefined.Rule rule) =>
        GetRule(rule.parentRuleGuid) is { } parent ? $"{parent.GetDisplayName()} / {rule.GetDisplayName()}" : rule.GetDisplayName();

    public void RaiseSubObjectsChanged(string ruleGuid) => OnSubObjectsChanged.Invoke(ruleGuid);

    /// <summary>Raises <see cref="OnPickedChanged"/>, and leaves the selection as it is.</summary>
    public void RaisePickedChanged() => OnPickedChanged.Invoke();

    public void RaiseOptionsSaved() => OnSavedOptions.Invoke();

    /// <summary>Picks a part through the part hierarchy, which knows its path. False if the workshop screen is not open.</summary>
    public bool PickInHierarchy(string ruleGuid)
    {
        OnPickRuleInHierarchy.Invoke(ruleGuid);
        return OnPickRuleInHierarchy.Count > 0;
    }

    /// <summary>Adds a part to the selection or removes it, through the part hierarchy. False if the workshop screen is not open.</summary>
    public bool ToggleInHierarchy(string ruleGuid)
    {
        OnToggleRuleInHierarchy.Invoke(ruleGuid);
        return OnToggleRuleInHierarchy.Count > 0;
    }

    private VehicleDIYPickedRule? PickOf(string fullPath, string ruleGuid) => GetRule(ruleGuid) is { } rule ? new VehicleDIYPickedRule(fullPath, rule) : null;

    /// <summary>Completes a selection: sets the picked slot or sub-object, or clears it. The caller has already picked the parts.</summary>
    private void Pick(VehicleDIYPickedSlot? slot = null, VehicleDIYPickedSubObject? inside = null)
    {
        focusedItem.Set(null);
        CurPickedSlot.Set(slot);
        CurPickedSubObject.Set(inside);
        ApplySelection();
    }

    private void ApplySelection()
    {
        SelectedRules.Clear();
        SelectedRules.AddRange(_selection.Items.Select(static pick => pick.Rule));
        CurPickedRule.Set(_selection.Primary);
        RefreshGizmoEnabled();
        OnPickedChanged.Invoke();
    }

    private void RefreshGizmoEnabled() => CurGizmoEnabled.Set(CurEditType.Get() == EEditType.Plyform || GetCurrentPickedBinding() is not null);

    private bool HasAncestorIn(IReadOnlyCollection<DIYUserDefined.Rule> rules, DIYUserDefined.Rule rule)
    {
        DIYUserDefined.Rule? at = GetRule(rule.parentRuleGuid);
        for (int left = GetRules().Count; at is not null && left > 0; left--)
        {
            if (rules.Contains(at))
                return true;
            at = GetRule(at.parentRuleGuid);
        }

        return false;
    }

    /// <summary>Removes a deleted part from the selection.</summary>
    private void Unpick(string ruleGuid)
    {
        bool wasPicked = _selection.Prune(pick => pick.Rule.ruleGuid == ruleGuid);
        if (CurPickedSlot.Get()?.Rule.ruleGuid == ruleGuid)
            ClearPick();
        else if (wasPicked)
            Pick();
    }
}
