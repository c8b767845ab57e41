/*
 * Lists the parts that can be merged into the current part and carries out the merge for the
 * picked ones. The constructor filters the design's rules once and makes a name for each in the
 * same order, so the positions handed to HandlePickItems lead straight back to the rules. The two
 * sealed types differ in their title and in IsOffered, which narrows the filter.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;
using Vantrel.Core.Interface;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Offers modelled parts, and merges the selected ones into the current part.</summary>
public abstract class AbstractMergePlyformItems : IPickItemUIHandler
{
    private readonly DIYUserDefined.Rule[] _rules;
    private readonly DIYUserDefined.Rule _current;
    private readonly VehicleDIYGameMode _gameMode;

    protected AbstractMergePlyformItems(DIYUserDefined.Rule current, VehicleDIYGameMode gameMode)
    {
        (_current, _gameMode) = (current, gameMode);
        // _current and _gameMode must be set before this, because IsAncestorOfCurrent reads them
        // while the filter runs. A part is also left out if its reference is missing, is of
        // another kind or has an unreadable mesh.
        _rules = [.. gameMode.GetRules().Where(rule => rule != current && gameMode.GetBinding(rule.ruleGuid)?.reference is DIYPlyformReference { HasUnreadableMesh: false } && !IsAncestorOfCurrent(rule) && IsOffered(rule, current))];
        FilterLoadNames = [.. _rules.Select(gameMode.GetRuleNameWithParent)];
    }

    public IReadOnlyList<string> FilterLoadNames { get; }

    public abstract string GetTitleName();

    public IReadOnlyList<int> GetDefaultPickedIndexes() => [];

    public void HandlePickItems(IReadOnlyList<int> indexes)
    {
        // Leave mesh editing, as merging changes whole parts.
        _gameMode.EditObject();
        var command = new VehicleDIYMergePlyformCommand(_current, indexes.Select(index => _rules[index]), _gameMode);
        if (command.SkippedCount > 0)
            GameDialog.ShowToast(LocalizationManager.Get("VertexOverflow"));
        // The notice and the merge are decided separately, so some parts can be merged while
        // others are skipped with a toast.
        if (command.HasMerged)
            _gameMode.ExecuteCommand(command, isReDo: false);
    }

    /// <summary>
    /// Called from the base constructor, before the body of a derived constructor runs, so an
    /// override should decide from its arguments alone.
    /// </summary>
    protected virtual bool IsOffered(DIYUserDefined.Rule rule, DIYUserDefined.Rule current) => true;

    /// <summary>Whether the current part is mounted on the given part, directly or through other parts.</summary>
    private bool IsAncestorOfCurrent(DIYUserDefined.Rule rule) => _gameMode.CurUserDefined.Get().GetNestedChildrenRules(isRootIncluded: false, rule.ruleGuid).Contains(_current);
}

public sealed class MergePlyformItems(DIYUserDefined.Rule current, VehicleDIYGameMode gameMode) : AbstractMergePlyformItems(current, gameMode)
{
    public override string GetTitleName() => "MergePoly";
}

/// <summary>Offers only parts with the same parent.</summary>
public sealed class MergeSameGroupPlyformItems(DIYUserDefined.Rule current, VehicleDIYGameMode gameMode) : AbstractMergePlyformItems(current, gameMode)
{
    public override string GetTitleName() => "MergeSameGroupPoly";

    protected override bool IsOffered(DIYUserDefined.Rule rule, DIYUserDefined.Rule current) => rule.parentRuleGuid == current.parentRuleGuid;
}
