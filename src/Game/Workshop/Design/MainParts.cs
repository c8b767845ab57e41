using Rule = Vantrel.Core.Data.DIYUserDefined.Rule;

namespace Vantrel.Core.Data;

/// <summary>Finds the main turret and the main gun, which is the largest one unless the player has marked another.</summary>
internal static class MainParts
{
    public static Rule? FindGun(IReadOnlyCollection<Rule> rules)
    {
        // Without a marked gun, take the largest calibre, not the first in the list: that may be a machine gun.
        Rule[] guns = Of(DIYDataEnum.Gun, rules);
        return Array.Find(guns, static gun => gun.isMain) ?? guns.OrderByDescending(CalibreOf).FirstOrDefault();
    }

    public static Rule? FindTurret(IReadOnlyCollection<Rule> rules)
    {
        Rule[] turrets = Of(DIYDataEnum.Turret, rules);
        return Array.Find(turrets, static turret => turret.isMain) ?? (turrets.Length > 1 ? GetAncestors(FindGun(rules), rules).FirstOrDefault(turrets.Contains) : null) ?? turrets.FirstOrDefault();
    }

    private static Rule[] Of(DIYDataEnum kind, IEnumerable<Rule> rules) => [.. rules.Where(rule => DIYDataManager.Instance.GetData(rule.itemGuid)?.GetDataType() == kind)];

    private static int CalibreOf(Rule gun) =>
        (DIYDataManager.Instance.GetData(gun.itemGuid) as DIYGunData)?.GetCustomTankFireParameter(gun).bulletData.Select(static shell => (int)shell.caliber).DefaultIfEmpty(0).Max() ?? 0;

    /// <summary>The ancestors of a part, nearest first. The limit ends circular references.</summary>
    private static IEnumerable<Rule> GetAncestors(Rule? part, IReadOnlyCollection<Rule> rules)
    {
        for (int left = rules.Count; left > 0 && part is { parentRuleGuid: { Length: > 0 } carrier }; left--)
        {
            part = rules.FirstOrDefault(rule => rule.ruleGuid == carrier);
            if (part is not null)
                yield return part;
        }
    }
}
