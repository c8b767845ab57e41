using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;
using Rule = Vantrel.Core.Data.DIYUserDefined.Rule;

namespace Vantrel.ContentBuilder;

/// <summary>Puts a vehicle together from parts, as a player does in the workshop.</summary>
public sealed class DesignDraft(string name)
{
    public DIYUserDefined Design { get; } = new() { guid = PartRecords.GuidOf($"example/{name}"), definedName = name };

    /// <summary>A value that is switched on.</summary>
    public static JsonObject On(JsonNode value) => new() { ["isEnabled"] = true, ["value"] = value };

    /// <summary>A switch without a value.</summary>
    public static JsonObject Switch(bool isOn) => new() { ["isEnabled"] = isOn };

    /// <param name="part">The GUID of the part.</param>
    /// <param name="on">The part that carries it; null for the first part.</param>
    /// <param name="slot">Slot of that part.</param>
    /// <param name="at">Position relative to the slot.</param>
    /// <param name="values">Only values that differ from the part's own.</param>
    public Rule Add(string part, Rule? on = null, int slot = 0, Vector3 at = default, Vector3? size = null, JsonObject? values = null, bool isMain = false)
    {
        var rule = new Rule
        {
            ruleGuid = PartRecords.GuidOf($"example/{name}/{Design.rules.Count}"),
            itemGuid = part,
            isMain = isMain,
            parentRuleGuid = on?.ruleGuid ?? "",
            targetSlotIndex = slot,
            deltaPos = new SerializeVector3(at),
            scaleSize = new SerializeVector3(size ?? Vector3.One),
            customPropertiesJson = values?.ToJsonString() ?? ""
        };
        Design.rules.Add(rule);
        return rule;
    }

    /// <summary>Adds a visible, armoured body of polygons.</summary>
    public Rule AddBody(PolyMesh shape, int armour, Rule on, int slot = 0, Vector3 at = default)
    {
        var values = new DIYUserCustomizePlyformProperty(materialPresets: 1);
        values.meshType.SetValue(EMeshType.VisualHitBox);
        values.hitBoxArmor.SetValue(armour);
        values.meshType.isEnabled = values.hitBoxArmor.isEnabled = true;
        Rule rule = Add(MeshPartsJob.Cube, on, slot, at);
        rule.customPropertiesJson = RecordJson.Designs.Write(values);
        rule.SetCustomBuffer(new DIYPlyformData().SaveMesh(shape));
        return rule;
    }
}
