using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Puts a map together from the items that players have, as a player would in the workshop.</summary>
public sealed class MapDraft(string name)
{
    public DIYMapUserDefined Design { get; } = new() { guid = HashUtil.GetHash($"map {name}"), definedName = name };

    /// <param name="folder">Folder of the item. It is created with its first item.</param>
    /// <param name="record">Fields that differ from an untouched copy. The position need not be among them.</param>
    public void Add(string folder, string item, Vector3 place, Vector3 angles = default, Vector3? scale = null, DIYMapItemComponentJson? record = null)
    {
        record ??= new DIYMapPropItemComponentJson();
        record.position = new SerializeVector3(Rounded(place));
        record.eulerAngles = new SerializeVector3(Rounded(angles));
        record.localScale = new SerializeVector3(Rounded(scale ?? Vector3.One));
        string itemGuid = MapItemsJob.GuidOf(item), ruleGuid = HashUtil.GetHash($"{Design.guid} {Design.rules.Count}");
        Design.rules.Add(new DIYMapUserDefined.Rule { ruleGuid = ruleGuid, itemGuid = itemGuid, itemJson = RecordJson.Write(record) });
        if (!Design.extraInfos.Exists(info => info.itemGuid == itemGuid))
            Design.extraInfos.Add(new MapItemExtraInfo { itemGuid = itemGuid, itemName = item, jsonType = record.GetType().FullName! });

        DIYMapFolder? group = Design.folders.Find(known => known.folderName == folder);
        if (group is null)
            Design.folders.Add(group = new DIYMapFolder { folderName = folder, folderGuid = HashUtil.GetHash($"{Design.guid} {folder}"), isExpanded = false });
        group.memberRuleGuids.Add(ruleGuid);
    }

    /// <summary>Rounds to three decimals, so positions to millimetres. That is accurate enough and keeps the file short.</summary>
    private static Vector3 Rounded(Vector3 v) => new(Round(v.X, 3), Round(v.Y, 3), Round(v.Z, 3));
}
