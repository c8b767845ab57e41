using System.IO.Hashing;

namespace Vantrel.Core;

// Saving designs, and the checks before that.
public sealed partial class UserDIYDataManager
{
    /// <summary>Prepares a design for saving and stores the names of its parts. False if it is invalid; the player has been told why.</summary>
    public bool TrySetupDIYUserDefinedData(DIYUserDefined userDefined)
    {
        if (DesignValidator.ReportIfInvalid(userDefined))
            return false;

        ILookup<DIYDataEnum, DIYUserDefined.Rule> rules = userDefined.rules.ToLookup(static rule => DIYDataManager.Instance.GetData(rule.itemGuid)?.GetDataType() ?? DIYDataEnum.Undefined);
        if (!rules.Contains(DIYDataEnum.Hull) || !rules.Contains(DIYDataEnum.Turret))
        {
            GameDialog.Tell(LocalizationManager.Get(rules.Contains(DIYDataEnum.Hull) ? "TurretCorrection" : "HullCorrection"));
            return false;
        }

        // A gun is optional: tell the player that it is missing, but save the design.
        if (!rules.Contains(DIYDataEnum.Gun))
            GameDialog.Tell(LocalizationManager.Get("GunCorrection"));

        // Adapt the start point to the hull: a boat cannot drive on land, and a tank would drown at sea.
        DIYBaseData? hull = DIYDataManager.Instance.GetData(rules[DIYDataEnum.Hull].First().itemGuid);
        userDefined.preferSpawnPointType = (userDefined.preferSpawnPointType, (hull as ITrackHullData)?.GetGroundType()) switch
        {
            (ESpawnPointType.OnGround, EGroundControlType.Ship) => ESpawnPointType.OnWater,
            (ESpawnPointType.OnWater, EGroundControlType.TrackController) when hull is not DIYHullData { ShipControllerParameter.isShipControllerEnabled: true } => ESpawnPointType.OnGround,
            var (chosen, _) => chosen
        };

        NameParts(userDefined);
        return true;
    }

    /// <summary>Stores the names of a design's parts, for players who lack some.</summary>
    public static void NameParts(DIYUserDefined userDefined) =>
        userDefined.extraInfos = [.. userDefined.rules.Select(static rule => rule.itemGuid).Distinct().Select(itemGuid => new ItemExtraInfo
        {
            itemGuid = itemGuid,

            // For a part that is no longer installed, keep the old name.
            itemName = DIYDataManager.Instance.GetData(itemGuid)?.GetDisplayNameWithType() ?? userDefined.extraInfos.Find(info => info.itemGuid == itemGuid)?.itemName ?? ""
        })];

    /// <summary>
    /// Writes the design under its name. False if it is invalid or too large, if the player wants to keep an older design of this name, or
    /// if it cannot be written.
    /// </summary>
    public async Task<bool> SetDIYUserDefined(DIYUserDefined userDefined, bool isCreateThumbnail, bool overwriteWithoutConfirm)
    {
        string name = userDefined.definedName;
        if ((userDefined.HasRoomFor(0) ? DesignValidator.FindFault(userDefined) : DIYUserDefined.DescribeFull()) is { } fault)
        {
            TellFailure("DesignNotSaved", name, new BadDataException(fault));
            return false;
        }

        string stem = Path.Combine(DIYFileUtil.DesignFolder, DIYFileUtil.GetFileSaveName(name));
        string? question = GetYamlVehicleInfo(name) is { meta: YamlDIYVehicleInfoMeta known } there
            ? DIYFileUtil.GetOverwriteQuestion(name, there.yamlFilePath, known.yamlHash, overwriteWithoutConfirm)
            : DIYFileUtil.GetOverwriteQuestion(name, stem + DesignEnding, IsInUse);
        if (question is not null && !await AskAsync(question))
            return false;

        byte[]? picture = isCreateThumbnail ? await DesignThumbnail.AsyncRender(userDefined) : null;
        YamlDIYVehicleInfo? old = GetYamlVehicleInfo(name);
        string path;
        byte[] content = DesignFile.Write(userDefined);
        try
        {
            Directory.CreateDirectory(DIYFileUtil.DesignFolder);
            path = old?.yamlFilePath ?? IOHelper.GetFreePath(stem, DesignEnding, IsInUse);
            await Work.Run(() => DIYFileUtil.Write(path, content), $"saving {name}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            TellFailure("DesignNotSaved", name, e);
            return false;
        }

        if (picture is not null)
            WriteThumbnail(name, picture);
        if (old is not null)
            Remove(old);
        Add(path, WriteSummary(userDefined, path, XxHash32.HashToUInt32(content)));
        return true;
    }

    /// <summary>Whether the player's saved design of this name has the same content.</summary>
    public bool IsSaved(DIYUserDefined design) => GetYamlVehicleInfo(design.definedName) is { meta: YamlDIYVehicleInfoMeta saved } && saved.yamlHash == XxHash32.HashToUInt32(DesignFile.Write(design));

    /// <summary>
    /// Gives a design a new GUID, or that of the player's design which it would replace. With the GUID
    /// of another player's shared design, only one of the two players could publish it.
    /// </summary>
    public void AssignOwnGuid(DIYUserDefined design) =>
        design.guid = GetYamlVehicleInfo(design.definedName)?.meta.guid is { Length: > 0 } own ? own : Guid.NewGuid().ToString();

    /// <summary>
    /// Prepares a design for the workshop that the player did not choose among the saved ones. Gives it a GUID of its own, and another name if a
    /// save would replace a different design: a test drive saves without a question.
    /// </summary>
    /// <param name="design">A draft, or a design of another player.</param>
    /// <param name="written">When a draft was written (UTC). It keeps its name unless a newer design has been saved under it.</param>
    public void AssignFreeName(DIYUserDefined design, DateTime written = default)
    {
        if (!IsSaved(design))
            design.definedName = DIYFileUtil.FindFreeName(design.definedName, name => GetYamlVehicleInfo(name)?.yamlFilePath, written);
        AssignOwnGuid(design);
    }

    private bool IsInUse(string path) => yamlVehicleInfos.Exists(info => path.Equals(info.yamlFilePath, StringComparison.OrdinalIgnoreCase));

    private static Task<bool> AskAsync(string question)
    {
        var answer = new TaskCompletionSource<bool>();
        GameDialog.ShowConfirm(question, answer.SetResult, hasCancel: true);
        return answer.Task;
    }

    private static void WriteThumbnail(string definedName, byte[] picture)
    {
        try
        {
            Directory.CreateDirectory(DIYFileUtil.ThumbnailFolder);
            SafeFile.Overwrite(DIYFileUtil.GetThumbnailPath(definedName), picture);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"The picture of '{definedName}' cannot be written: {e.Message}");
        }
    }
}
