using System.IO.Hashing;

namespace Vantrel.Core;

/// <summary>Summary of a saved map for lists. It is a small file, so that the map itself need not be parsed.</summary>
public sealed class MapSummary
{
    /// <summary>Version of the summaries. Those of another version are created anew.</summary>
    public const int Version = 1;

    public uint yamlHash;
    public int version, itemCount;

    /// <summary>The map without its items and folders. It must never be saved as if it were whole.</summary>
    public DIYMapUserDefined head = new();
}

/// <summary>A saved map. It is loaded on demand, and released when it is not used any more.</summary>
public sealed class SavedMap
{
    private static readonly SummaryFiles<MapSummary> Summaries = new("cooked_maps", ".summary");

    private readonly MapSummary _summary;
    private readonly WeakReference<DIYMapUserDefined?> _design;

    /// <summary>Creates the entry of a file with this content.</summary>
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

    /// <summary>Hash of the file when this entry was created.</summary>
    public uint FileHash => _summary.yamlHash;

    /// <summary>
    /// Reads the summary, or the map itself if there is no current one. Throws <see cref="BadDataException"/> if it is invalid.
    /// </summary>
    public static SavedMap Open(string path)
    {
        byte[] content = RetryingFile.ReadAllBytes(path);
        return Summaries.Read(path) is { version: MapSummary.Version } summary && summary.yamlHash == XxHash32.HashToUInt32(content) ? new SavedMap(path, summary) : new SavedMap(path, content, Parse(content));
    }

    /// <summary>The whole map. Null if its file cannot be read; the log says why.</summary>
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

    /// <summary>Deletes the summary of a deleted map.</summary>
    public void DeleteSummary() => Summaries.Delete(FilePath);

    private static DIYMapUserDefined Parse(byte[] content) =>
        Yaml.Read<DIYMapUserDefined>(content, isStrict: true) ?? throw new BadDataException("it is empty");
}
