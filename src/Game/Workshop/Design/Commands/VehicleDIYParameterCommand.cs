namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>
/// Records a change of values that has been made already: create the command, change the parts, call
/// <see cref="RefreshTargetProperties"/>, and execute it. Undo and redo affect only the values of this change.
/// </summary>
public sealed class VehicleDIYParameterCommand(DIYUserDefined.Rule[] rules) : VehicleDIYBaseCommand
{
    private readonly DIYUserDefined.Rule[] _sourceRules = DeepCopy(rules);
    private DIYUserDefined.Rule[] _targetRules = [];

    public override bool ChangesNothing => _sourceRules.Zip(_targetRules).All(static pair => RuleMerge.AreEquivalent(pair.First, pair.Second));

    /// <summary>Stores the new values, clamped so that the design can be saved.</summary>
    public void RefreshTargetProperties()
    {
        Array.ForEach(rules, DesignValidator.Clamp);
        _targetRules = DeepCopy(rules);
    }

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Apply(gameMode, _sourceRules, _targetRules);
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => Apply(gameMode, _targetRules, _sourceRules);
    public override void Dispose() { }
    public override string GetName() => nameof(VehicleDIYParameterCommand);

    /// <summary>Meshes are not copied, since a changed mesh is always a new object.</summary>
    private static DIYUserDefined.Rule[] DeepCopy(DIYUserDefined.Rule[] rules) => Array.ConvertAll(rules, static rule =>
    {
        var copy = new DIYUserDefined.Rule();
        copy.ApplyRule(rule);
        return copy;
    });

    private static void Apply(VehicleDIYGameMode gameMode, DIYUserDefined.Rule[] from, DIYUserDefined.Rule[] to)
    {
        foreach ((DIYUserDefined.Rule before, DIYUserDefined.Rule after) in from.Zip(to))
        {
            if (gameMode.GetRule(after.ruleGuid) is not { } rule)
                continue;

            RuleMerge.Apply(rule, before, after);
            gameMode.RaiseSubObjectsChanged(rule.ruleGuid);
        }

        gameMode.SetDirty();
        gameMode.RaisePickedChanged();
    }
}
