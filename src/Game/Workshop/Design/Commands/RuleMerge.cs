using System.Text.Json.Nodes;

namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Three-way merge: applies the difference between two states of a part to a third.</summary>
internal static class RuleMerge
{
    public static void Apply(DIYUserDefined.Rule rule, DIYUserDefined.Rule from, DIYUserDefined.Rule to)
    {
        rule.isMain = Merge(rule.isMain, from.isMain, to.isMain);
        rule.parentRuleGuid = Merge(rule.parentRuleGuid, from.parentRuleGuid, to.parentRuleGuid);
        rule.targetSlotIndex = Merge(rule.targetSlotIndex, from.targetSlotIndex, to.targetSlotIndex);
        rule.deltaPos = Merge(rule.deltaPos, from.deltaPos, to.deltaPos);
        rule.localEulerAngles = Merge(rule.localEulerAngles, from.localEulerAngles, to.localEulerAngles);
        rule.scaleSize = Merge(rule.scaleSize, from.scaleSize, to.scaleSize);

        from.TryGetCustomBuffer(out byte[]? before);
        to.TryGetCustomBuffer(out byte[]? after);
        if (before != after)
            rule.SetCustomBuffer(after);
        if (from.customPropertiesJson != to.customPropertiesJson)
            SetJson(rule, ChangedJson(rule, from, to));
    }

    /// <summary>True if the player would see no difference: stored default values are equal to values that are not stored.</summary>
    public static bool AreEquivalent(DIYUserDefined.Rule from, DIYUserDefined.Rule to)
    {
        from.TryGetCustomBuffer(out byte[]? before);
        to.TryGetCustomBuffer(out byte[]? after);
        return (from.isMain, from.parentRuleGuid, from.targetSlotIndex, from.deltaPos, from.localEulerAngles, from.scaleSize) ==
            (to.isMain, to.parentRuleGuid, to.targetSlotIndex, to.deltaPos, to.localEulerAngles, to.scaleSize) &&
            (before == after || (before is not null && after is not null && before.AsSpan().SequenceEqual(after))) &&
            (from.customPropertiesJson == to.customPropertiesJson || JsonNode.DeepEquals(ValuesOf(from), ValuesOf(to)));
    }

    private static T Merge<T>(T now, T from, T to) => EqualityComparer<T>.Default.Equals(from, to) ? now : to;

    /// <summary>Replaces the JSON of a rule, and with it the values that were read from the old one.</summary>
    private static void SetJson(DIYUserDefined.Rule rule, string json)
    {
        var changed = new DIYUserDefined.Rule();
        changed.ApplyRule(rule);
        changed.customPropertiesJson = json;
        rule.ApplyRule(changed);
    }

    private static string ChangedJson(DIYUserDefined.Rule rule, DIYUserDefined.Rule from, DIYUserDefined.Rule to)
    {
        if (rule.customPropertiesJson == from.customPropertiesJson || ValuesOf(rule) is not { } now || ValuesOf(from) is not { } before || ValuesOf(to) is not { } after)
            return to.customPropertiesJson;

        JsonNode? changed = JsonThreeWayMerge.Merge(now, before, after);
        return JsonNode.DeepEquals(changed, after) ? to.customPropertiesJson : changed!.ToJsonString();
    }

    /// <summary>The part's values as JSON. An untouched part has none stored, so its default values are returned.</summary>
    private static JsonNode? ValuesOf(DIYUserDefined.Rule rule) => rule.customPropertiesJson.Length > 0
        ? JsonNode.Parse(rule.customPropertiesJson)
        : DIYDataManager.Instance.GetData(rule.itemGuid) is { } part ? JsonNode.Parse(RecordJson.Designs.Write(part.CreateDefaultProperty())) : null;
}
