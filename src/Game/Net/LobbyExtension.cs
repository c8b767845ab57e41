/*
 * Copies vehicle designs field by field between the game's type and the lobby's record. On the way
 * out, ToLobby sends each rule through ValuesForOthers, which shortens the path of an imported
 * model in a copy, so the design itself keeps its full path. On the way back, ToQuelt checks the
 * kind of spawn point and, through ToSerializeVector3, that each rule has its three vectors. The
 * folder of a model is not restored. Both directions list the same fields, so a field added to one
 * is lost unless the other gets it too.
 */
using Wire = Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Extension;

/// <summary>
/// Converts the game's records to those of the lobby (<c>ToLobby</c>) and back (<c>ToQuelt</c>). Files contain the lobby's records, too.
/// </summary>
public static partial class LobbyExtension
{
    /// <param name="overrideGuid">Replaces the design's guid, unless it is empty.</param>
    public static Wire.RoomUserDefined ToLobby(this DIYUserDefined design, string overrideGuid)
    {
        // An empty overrideGuid keeps the design's own guid. It must not be null, as its length is
        // read. Without a custom buffer the field stays null, which ToQuelt takes as nothing to
        // set.
        var record = new Wire.RoomUserDefined
        {
            IsApplyParentScale = design.isApplyParentScale,
            IsRankOverride = design.isRankOverride,
            OverrideRank = design.overrideRank,
            IsHpOverride = design.isHPOverride,
            OverrideHp = design.overrideHP,
            IsNationOverride = design.isIsoNationOverride,
            OverrideNation = (int)design.overrideIsoNation,
            DefinedName = design.definedName,
            IsModuleDisabled = design.isModuleDisabled,
            Guid = overrideGuid.Length > 0 ? overrideGuid : design.guid,
            Description = design.description,
            PreferSpawnPointType = design.preferSpawnPointType.ToBattle(),
            CustomBuffers = design.TryGetCustomBuffer(out byte[] buffers) ? buffers : null
        };
        // The rules keep their order, and they refer to their parents by guid, so the links
        // survive the copying. The JSON has to come from ValuesForOthers rather than straight from
        // the rule, or the folders of the player's disk would go out with it.
        record.Rules.AddRange(design.rules.Select(static rule => new Wire.RoomUserDefinedRule
        {
            RuleGuid = rule.ruleGuid,
            ItemGuid = rule.itemGuid,
            IsMain = rule.isMain,
            ParentRuleGuid = rule.parentRuleGuid,
            TargetSlotIndex = rule.targetSlotIndex,
            ScaleSize = rule.scaleSize.ToBattle(),
            DeltaPos = rule.deltaPos.ToBattle(),
            LocalEulerAngles = rule.localEulerAngles.ToBattle(),
            CustomPropertiesJson = ValuesForOthers(rule)
        }));
        record.ExtraInfos.AddRange(design.extraInfos.Select(static info => new Wire.RoomItemExtraInfo { ItemGuid = info.itemGuid, ItemName = info.itemName }));
        return record;
    }

    /// <summary>Removes the folder from the path of an imported model: other players may see only the file's name.</summary>
    private static string ValuesForOthers(DIYUserDefined.Rule rule)
    {
        // The content builder also converts designs. It runs without the game, and its designs have no imported models.
        if (!DIYDataManager.IsValid || DIYDataManager.Instance.GetData(rule.itemGuid) is not DIYThirdPartyData)
            return rule.customPropertiesJson;

        // The rule still belongs to the design. Cutting the path in the rule itself would cost the
        // player the way to the model.
        DIYUserDefined.Rule copy = rule.Clone();
        if (!copy.GetCustomProperties(out DIYUserCustomizeThirdPartyProperty? model))
            return rule.customPropertiesJson;

        // A design may come from a system with other slashes.
        string path = model.modelPath.GetValue();
        // Without a slash LastIndexOfAny gives -1, so the cut starts at 0 and the whole name
        // stays. In C:\models\tank.obj the last slash is at 9, so the text from 10 on remains:
        // tank.obj.
        model.modelPath.SetValue(path[(path.LastIndexOfAny(['/', '\\']) + 1)..]);
        // The record carries the JSON text, so the changed property has to be written back into
        // the copy before that text is read.
        copy.SetCustomProperties(model);
        return copy.customPropertiesJson;
    }

    /// <summary>Converts a record to a vehicle design. Throws <see cref="BadDataException"/> if it cannot be converted.</summary>
    public static DIYUserDefined ToQuelt(this Wire.RoomUserDefined record)
    {
        // An enum in a record can hold any number, so the kind of spawn point is checked before it
        // is converted. This check and those of the vectors throw while the object is still being
        // filled, so a caller gets a whole design or none.
        var design = new DIYUserDefined
        {
            isApplyParentScale = record.IsApplyParentScale,
            isRankOverride = record.IsRankOverride,
            overrideRank = record.OverrideRank,
            isHPOverride = record.IsHpOverride,
            overrideHP = record.OverrideHp,
            isIsoNationOverride = record.IsNationOverride,
            overrideIsoNation = (NationType)record.OverrideNation,
            definedName = record.DefinedName,
            isModuleDisabled = record.IsModuleDisabled,
            guid = record.Guid,
            description = record.Description,
            preferSpawnPointType = Enum.IsDefined(record.PreferSpawnPointType)
                ? record.PreferSpawnPointType.ToLobby()
                : throw new BadDataException($"there is no kind {(int)record.PreferSpawnPointType} of place to spawn at"),
            rules = record.Rules.ConvertAll(static rule => new DIYUserDefined.Rule
            {
                ruleGuid = rule.RuleGuid,
                itemGuid = rule.ItemGuid,
                isMain = rule.IsMain,
                parentRuleGuid = rule.ParentRuleGuid,
                targetSlotIndex = rule.TargetSlotIndex,
                scaleSize = rule.ScaleSize.ToSerializeVector3(),
                deltaPos = rule.DeltaPos.ToSerializeVector3(),
                localEulerAngles = rule.LocalEulerAngles.ToSerializeVector3(),
                customPropertiesJson = rule.CustomPropertiesJson
            }),
            extraInfos = record.ExtraInfos.ConvertAll(static info => new ItemExtraInfo { itemGuid = info.ItemGuid, itemName = info.ItemName })
        };
        // A null buffer means that the design had none when ToLobby wrote it. An empty one is not
        // null and is still handed on.
        if (record.CustomBuffers is { } buffers)
            design.SetCustomBuffer(buffers);
        return design;
    }

    /// <summary>
    /// The axes keep their order and sign, so this and ToSerializeVector3 undo each other.
    /// </summary>
    public static Network.Battle.Vector3 ToBattle(this SerializeVector3 vector) => new(vector.x, vector.y, vector.z);

    /// <summary>
    /// Takes null because a record may lack the vector. As an extension method it can still be
    /// called then, and reports bad data instead of failing with a NullReferenceException.
    /// </summary>
    public static SerializeVector3 ToSerializeVector3(this Network.Battle.Vector3? vector) =>
        vector is null ? throw new BadDataException("a part of the design lacks its place, turn or size") : new SerializeVector3(vector.X, vector.Y, vector.Z);
}
