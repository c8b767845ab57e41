/*
 * Converts maps that players have built to lobby records and back. The two methods for a whole
 * design handle its rules, item information and folders themselves and pass the scene to the
 * overloads for DIYMapSceneInfo, which in turn use the quaternion helpers at the end. Seasons and
 * vehicle types travel as integers with the game's own numbers. An item's JSON is passed on as
 * text and not parsed here.
 */
using Wire = Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Extension;

// Conversions of maps that players have built.
public static partial class LobbyExtension
{
    /// <summary>
    /// Expects the scene and the lists of the design not to be null; empty lists are fine and give
    /// empty lists in the record.
    /// </summary>
    public static Wire.RoomMapUserDefined ToLobby(this DIYMapUserDefined design)
    {
        var record = new Wire.RoomMapUserDefined
        {
            DefinedName = design.definedName,
            Season = (int)design.season,
            Guid = design.guid,
            SceneInfo = design.sceneInfo.ToLobby()
        };
        record.Rules.AddRange(design.rules.Select(static rule => new Wire.RoomMapUserDefinedRule { ItemGuid = rule.itemGuid, ItemJson = rule.itemJson, RuleGuid = rule.ruleGuid }));
        record.ExtraInfos.AddRange(design.extraInfos.Select(static info => new Wire.RoomMapItemExtraInfo
        {
            ItemGuid = info.itemGuid,
            ItemName = info.itemName,
            BoundsSize = info.boundsSize.ToBattle(),
            BoundsCenter = info.boundsCenter.ToBattle(),
            JsonType = info.jsonType
        }));
        // Whether a folder is expanded is not sent, as that concerns just the view in the editor.
        record.Folders.AddRange(design.folders.Select(static folder =>
        {
            var made = new Wire.RoomMapFolder { FolderGuid = folder.folderGuid, FolderName = folder.folderName };
            // Copies the GUIDs into the message's own list, so later edits of the folder do not
            // change the record.
            made.MemberRuleGuids.AddRange(folder.memberRuleGuids);
            return made;
        }));
        return record;
    }

    /// <summary>Converts a record to a map design. Throws <see cref="BadDataException"/> if it cannot be converted.</summary>
    public static DIYMapUserDefined ToQuelt(this Wire.RoomMapUserDefined record)
    {
        // Folders arrive closed, although a new DIYMapFolder starts expanded. Their GUID lists are
        // copied, so design and record share none.
        var design = new DIYMapUserDefined
        {
            guid = record.Guid,
            definedName = record.DefinedName,
            season = (MapData.Season)record.Season,
            rules = record.Rules.ConvertAll(static rule => new DIYMapUserDefined.Rule { ruleGuid = rule.RuleGuid, itemGuid = rule.ItemGuid, itemJson = rule.ItemJson }),
            extraInfos = record.ExtraInfos.ConvertAll(static info => new MapItemExtraInfo
            {
                itemGuid = info.ItemGuid,
                itemName = info.ItemName,
                boundsSize = info.BoundsSize.ToSerializeVector3(),
                boundsCenter = info.BoundsCenter.ToSerializeVector3(),
                jsonType = info.JsonType
            }),
            folders = record.Folders.ConvertAll(static folder => new DIYMapFolder
            {
                folderGuid = folder.FolderGuid,
                folderName = folder.FolderName,
                isExpanded = false,
                memberRuleGuids = [.. folder.MemberRuleGuids]
            })
        };
        // A record without a scene keeps the one that the design was created with: no rotation, no
        // ocean, and both ground and air vehicles supported.
        if (record.SceneInfo is { } scene)
            design.sceneInfo = scene.ToQuelt();
        return design;
    }

    public static Wire.RoomMapSceneInfo ToLobby(this DIYMapSceneInfo scene) => new()
    {
        SceneCameraPos = scene.sceneCameraPos.ToBattle(),
        SceneCameraRot = scene.sceneCameraRot.ToBattleQuat(),
        IsOceanEnabled = scene.isOceanEnabled,
        OceanHeight = scene.oceanHeight,
        MapSupportVehicleTypes = [.. scene.mapSupportVehicleTypes.Select(static type => (int)type)]
    };

    /// <summary>
    /// Parts of a scene can be absent as well. A missing rotation becomes the identity, since four
    /// zeros are not a rotation. A missing list of vehicle types becomes empty, not the default of
    /// ground and air that a wholly missing scene gives.
    /// </summary>
    public static DIYMapSceneInfo ToQuelt(this Wire.RoomMapSceneInfo scene) => new()
    {
        sceneCameraPos = scene.SceneCameraPos is { } place ? place.ToSerializeVector3() : SerializeVector3.Zero,
        sceneCameraRot = scene.SceneCameraRot is { } turn ? turn.ToSerializeVector4() : SerializeVector4.Identity,
        isOceanEnabled = scene.IsOceanEnabled,
        oceanHeight = scene.OceanHeight,
        mapSupportVehicleTypes = [.. (scene.MapSupportVehicleTypes ?? []).Select(static type => (EMapSupportVehicleType)type)]
    };

    /// <summary>
    /// The four numbers hold a quaternion in the order x, y, z, w, which ToSerializeVector4 below
    /// must keep. Neither method normalizes them.
    /// </summary>
    public static Network.Battle.Quaternion ToBattleQuat(this SerializeVector4 rotation) => new(rotation.x, rotation.y, rotation.z, rotation.w);

    public static SerializeVector4 ToSerializeVector4(this Network.Battle.Quaternion turn) => new(turn.X, turn.Y, turn.Z, turn.W);
}
