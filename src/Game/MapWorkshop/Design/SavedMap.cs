using System.IO.Hashing;

namespace Vantrel.Core;

/// <summary>What lists show of a saved map. It lies in a small file of its own, so that the map need not be read.</summary>
public sealed class MapSummary
{
    /// <summary>Summaries of an older one lack something, and are made anew.</summary>
    public const int Version = 1;

    public uint yamlHash;
    public int version, itemCount;

    /// <summary>The map without its items and folders. It must never be saved as if it were whole.</summary>
    public DIYMapUserDefined head = new();
}

/// <summary>A map that the player has saved. It is read when somebody wants it, and forgotten when nobody does.</summary>
public sealed class SavedMap
{
    private static readonly SummaryFiles<MapSummary> Summaries = new("cooked_maps", ".summary");

    private readonly MapSummary _summary;
    private readonly WeakReference<DIYMapUserDefined?> _design;

    /// <summary>One whose file has this content.</summary>
    public SavedMap(string path, byte[] content, DIYMapUserDefined design)
    {
        (FilePath, _design) = (path, new WeakReference<DIYMapUserDefined?>(design));
        _summary = new MapSummary
        {
            yamlHash = XxHash32.HashToUInt32(content),
            version = MapSummary.Version,
            itemCount = design.rules.Count,
            head = new DIYMapUserDefined { guid = design.guid, definedName = design.definedName, season = design.season, sceneInfo = design.sceneInfo.DeepCopy() }
        };
        Summaries.Write(path, _summary);
    }

    private SavedMap(string path, MapSummary summary) => (FilePath, _summary, _design) = (path, summary, new WeakReference<DIYMapUserDefined?>(null));

    public string FilePath { get; }

    /// <inheritdoc cref="MapSummary.head"/>
    public DIYMapUserDefined Head => _summary.head;
    public string Name => Head.definedName;
    public int ItemCount => _summary.itemCount;

    /// <summary>Of the file as this game knows it.</summary>
    public uint FileHash => _summary.yamlHash;

    /// <summary>Finds out what lists need, from the summary if that still fits. Throws <see cref="BadDataException"/> for what is no map.</summary>
    public static SavedMap Open(string path)
    {
        byte[] content = RetryingFile.ReadAllBytes(path);
        return Summaries.Read(path) is { version: MapSummary.Version } summary && summary.yamlHash == XxHash32.HashToUInt32(content) ? new SavedMap(path, summary) : new SavedMap(path, content, Parse(content));
    }

    /// <summary>The whole map. Null if its file has gone or been damaged since the start; why is in the log.</summary>
    public DIYMapUserDefined? Read()
    {
        if (_design.TryGetTarget(out DIYMapUserDefined? known))
            return known;

        try
        {
            DIYMapUserDefined design = Parse(RetryingFile.ReadAllBytes(FilePath));
            _design.SetTarget(design);
            return design;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"The map {FilePath} cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>The map has gone.</summary>
    public void DeleteSummary() => Summaries.Delete(FilePath);

    private static DIYMapUserDefined Parse(byte[] content) =>
        Yaml.Read<DIYMapUserDefined>(content, isStrict: true) ?? throw new BadDataException("it is empty");
}
