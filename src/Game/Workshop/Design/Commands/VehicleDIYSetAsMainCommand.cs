namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Makes a part the main one of its kind, for example the main gun.</summary>
public sealed class VehicleDIYSetAsMainCommand : VehicleDIYBaseCommand
{
    private readonly string _mainRuleGuid;

    /// <summary>GUIDs of all parts of the same kind, and whether each was the main one before.</summary>
    private readonly Dictionary<string, bool> _sourceMainMap = [];

    /// <param name="rules">All parts of the design.</param>
    public VehicleDIYSetAsMainCommand(List<DIYUserDefined.Rule> rules, string mainRuleGuid)
    {
        _mainRuleGuid = mainRuleGuid;
        if (KindOf(rules.Find(rule => rule.ruleGuid == mainRuleGuid)) is not { } kind)
            return;

        foreach (DIYUserDefined.Rule rule in rules.Where(rule => KindOf(rule) == kind))
            _sourceMainMap[rule.ruleGuid] = rule.isMain;
    }

    public override bool ChangesNothing => _sourceMainMap.All(part => part.Value == (part.Key == _mainRuleGuid));

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo) => Mark(gameMode, rule => rule.ruleGuid == _mainRuleGuid);
    public override void OnRollExecute(VehicleDIYGameMode gameMode) => Mark(gameMode, rule => _sourceMainMap[rule.ruleGuid]);
    public override void Dispose() { }
    public override string GetName() => nameof(VehicleDIYSetAsMainCommand);

    private static DIYDataEnum? KindOf(DIYUserDefined.Rule? rule) => DIYDataManager.Instance.GetData(rule?.itemGuid)?.GetDataType();

    private void Mark(VehicleDIYGameMode gameMode, Func<DIYUserDefined.Rule, bool> isMain) => gameMode.RunEdit(GetName(), () =>
    {
        foreach (DIYUserDefined.Rule rule in gameMode.GetRules().Where(rule => _sourceMainMap.ContainsKey(rule.ruleGuid)))
            rule.isMain = isMain(rule);
        return gameMode.AsyncApplyRuleChanges(isIncrement: true);
    });
}
