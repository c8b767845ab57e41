using System.IO.Hashing;

namespace Vantrel.Core;

/// <summary>The player's saved vehicle designs. Each has a file and a summary, so that lists need not parse all designs.</summary>
public sealed partial class UserDIYDataManager : IManager<UserDIYDataManager>
{
    private const string DesignEnding = ".yaml", DeletedEnding = ".del";

    private static readonly SummaryFiles<YamlDIYVehicleInfoMeta> Summaries = new("cooked_vehicles_v2", ".uvym");

    /// <summary>Designs with missing parts, and their summaries. Their rank may change when the parts are installed.</summary>
    private readonly List<(DIYUserDefined Design, YamlDIYVehicleInfoMeta Summary)> _incomplete = [];
    private readonly SaveLock _saves = SceneHost.Current.Service<SaveLock>();

    /// <summary>Raised when a design was added or changed.</summary>
    public event Action<YamlDIYVehicleInfo>? OnAddYamlVehicleInfo;

    /// <summary>Raised when the design of this name was removed, or is about to be replaced.</summary>
    public event Action<string>? OnRemoveYamlVehicleInfo;

    public List<YamlDIYVehicleInfo> yamlVehicleInfos { get; } = [];

    public YamlDIYVehicleInfo? GetYamlVehicleInfo(string definedName) => yamlVehicleInfos.Find(info => info.GetDefinedName() == definedName);

    /// <summary>Finds all designs. A file that was changed by hand is read anew; one that cannot be built is reported and left alone.</summary>
    public async Task LoadFiles()
    {
        if (!Directory.Exists(DIYFileUtil.DesignFolder))
            return;

        // The player may have copied a file. Prefer the one that is named after its
        // design, since that is the one being edited, even if it is an example.
        foreach (DesignFileEntry found in (await Work.Run(FindFiles, "reading designs"))
            .OrderByDescending(static found => found.IsCalled(DIYFileUtil.GetFileSaveName)).ThenByDescending(static found => found.IsCalled(IOHelper.GetStringWithoutEmpty))
            .ThenBy(static found => found.Name, TextSearch.Order))
        {
            try
            {
                if ((found.Summary is { } known && IsSummaryCurrent(known) ? known : Summarize(await ReadAsync(found))) is { } summary)
                    Add(found.Path, summary);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                GameLog.Error(LogModule.DIY, $"The design {found.Path} cannot be loaded: {e.Message}");
            }
        }
    }

    /// <summary>Deletes a design. Its file is kept under another name, in place of an earlier one that had the same name.</summary>
    public void DeleteDIYUserDefined(string definedName)
    {
        if (GetYamlVehicleInfo(definedName) is not { } info)
            return;

        try
        {
            if (File.Exists(info.yamlFilePath))
                RetryingFile.Move(info.yamlFilePath, info.yamlFilePath + DeletedEnding, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Keep the design in the list: the file is still there, and the next start would load it again.
            TellFailure("DesignNotDeleted", definedName, e);
            return;
        }

        Summaries.Delete(info.yamlFilePath);
        Remove(info);
    }

    protected override void OnFirstFrame() => DIYDataManager.Instance.OnNewDataAdded += RefreshRanks;

    /// <summary>Runs in the background. Reads the summary of each file, or the design itself if there is no current summary.</summary>
    private List<DesignFileEntry> FindFiles()
    {
        var found = new List<DesignFileEntry>();
        foreach (string path in Directory.EnumerateFiles(DIYFileUtil.DesignFolder, "*" + DesignEnding).Order(StringComparer.Ordinal))
        {
            try
            {
                uint hash = XxHash32.HashToUInt32(RetryingFile.ReadAllBytes(path));
                YamlDIYVehicleInfoMeta? summary = Summaries.Read(path);
                found.Add(summary is { version: YamlDIYVehicleInfoMeta.Version } && summary.yamlHash == hash ? new DesignFileEntry(path, hash, summary, null) : new DesignFileEntry(path, hash, null, YamlDIYVehicleInfo.ParseUserDefinedFromFile(path, _saves.AddSkippedFile)));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                GameLog.Error(LogModule.DIY, $"The design {path} cannot be read: {e.Message}");
                _saves.AddSkippedFile(path, e);
            }
        }

        return found;
    }

    private static bool IsComplete(YamlDIYVehicleInfoMeta summary) => summary.itemGuids.TrueForAll(DIYDataManager.Instance.HasGuid);

    /// <summary>True if the summary still fits the parts. With parts missing their rank is unknown, and the summary stays valid.</summary>
    private static bool IsSummaryCurrent(YamlDIYVehicleInfoMeta summary) => !IsComplete(summary) || RateParts(summary) == (summary.partsRank, summary.isOfArtillery);

    private static (int Rank, bool IsOfArtillery) RateParts(YamlDIYVehicleInfoMeta summary)
    {
        DIYBaseData[] parts = [.. summary.itemGuids.Select(DIYDataManager.Instance.GetData).OfType<DIYBaseData>()];
        return (parts.Select(static part => part.GetRank()).Append(-1).Max(), Array.Exists(parts, static part => part is DIYTurretData turret && turret.GetTurretParam().actionData is SPGTurretAction));
    }

    private async Task<DesignFileEntry> ReadAsync(DesignFileEntry found) => found.Summary is null ? found
        : found with { Summary = null, Design = await Work.Run(() => YamlDIYVehicleInfo.ParseUserDefinedFromFile(found.Path, _saves.AddSkippedFile), "reading a design anew") };

    private YamlDIYVehicleInfoMeta? Summarize(DesignFileEntry found)
    {
        if (found.Design is not { } design)
            return null;

        if ((design.definedName.Length == 0 ? "it has no name" : DesignValidator.FindFault(design)) is { } fault)
        {
            GameLog.Error(LogModule.DIY, $"The design {found.Path} cannot be built: {fault}");
            _saves.AddSkippedFile(found.Path, new BadDataException(fault));
            return null;
        }

        return WriteSummary(design, found.Path, found.Hash);
    }

    private YamlDIYVehicleInfoMeta WriteSummary(DIYUserDefined design, string path, uint hash)
    {
        var summary = new YamlDIYVehicleInfoMeta { yamlHash = hash, version = YamlDIYVehicleInfoMeta.Version };
        design.ApplyMeta(summary);
        (summary.partsRank, summary.isOfArtillery) = RateParts(summary);

        // Copy the list, since the design's own one may change.
        summary.extraInfos = [.. summary.extraInfos.Select(static info => info.Clone())];

        // Do not store the summary of an incomplete design: the rank of its remaining parts would still be there when the others are installed.
        if (IsComplete(summary))
            Summaries.Write(path, summary);
        else
            _incomplete.Add((design.Clone(), summary));
        return summary;
    }

    private static void TellFailure(string key, string definedName, Exception reason)
    {
        GameLog.Error(LogModule.DIY, $"The design '{definedName}' stays as it was: {reason.Message}");
        GameDialog.Tell(LocalizationManager.Format(key, definedName, reason.Message));
    }

    private void RefreshRanks()
    {
        foreach ((DIYUserDefined design, YamlDIYVehicleInfoMeta summary) in _incomplete)
        {
            summary.rank = design.GetRank();
            summary.isArtillery = design.IsArtillery();
            yamlVehicleInfos.Find(info => info.meta == summary)?.isArtillery = summary.isArtillery;
        }

        _incomplete.RemoveAll(static known => IsComplete(known.Summary));
    }

    private void Add(string path, YamlDIYVehicleInfoMeta summary)
    {
        if (GetYamlVehicleInfo(summary.definedName) is { } known)
        {
            GameLog.Error(LogModule.DIY, $"The designs {known.yamlFilePath} and {path} are both called '{summary.definedName}'. The first one stays");
            return;
        }

        // A file copied by the player has the GUID of the original. Remove the GUID: the name identifies the copy until it is saved.
        if (yamlVehicleInfos.Exists(info => info.meta.guid == summary.guid))
            summary.guid = "";

        YamlDIYVehicleInfo info = VehicleInfoManager.CreateBinaryDIYVehicleInfoFromYaml(path, summary);
        yamlVehicleInfos.Add(info);
        OnAddYamlVehicleInfo?.Invoke(info);
    }

    private void Remove(YamlDIYVehicleInfo info)
    {
        yamlVehicleInfos.Remove(info);
        _incomplete.RemoveAll(known => known.Summary == info.meta);
        ThumbnailCacheManager.Instance.Forget([info.GetLoadGUID()]);
        OnRemoveYamlVehicleInfo?.Invoke(info.GetDefinedName());
    }

    private sealed record DesignFileEntry(string Path, uint Hash, YamlDIYVehicleInfoMeta? Summary, DIYUserDefined? Design)
    {
        public string Name => Summary?.definedName ?? Design?.definedName ?? "";

        public bool IsCalled(Func<string, string> fileNameOf) => System.IO.Path.GetFileNameWithoutExtension(Path) == fileNameOf(Name);
    }
}
