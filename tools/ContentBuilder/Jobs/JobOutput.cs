using System.IO.Hashing;

namespace Vantrel.ContentBuilder;

/// <summary>Where a job puts its files, and where it finds those of the jobs it needs.</summary>
public sealed class JobOutput(BuildSettings settings, Func<ContentJob, IReadOnlyList<BuiltFile>> filesOf)
{
    private readonly List<BuiltFile> _files = [];

    public int Quality => settings.TextureSize;
    public IReadOnlyList<BuiltFile> Files => _files;

    /// <summary>A note for the person who runs the build, about something that is not an error.</summary>
    public string? Note { get; set; }

    /// <summary>The files that a needed job has made. Empty if <c>--only</c> leaves that job out and it was never built.</summary>
    public IReadOnlyList<BuiltFile> FilesOf(ContentJob job) => filesOf(job);

    public string PathOf(BuiltFile file) => Path.Combine(settings.Output, file.Path);

    /// <param name="path">Path relative to the output folder, with forward slashes.</param>
    public void Write(string path, ReadOnlySpan<byte> content)
    {
        string target = Path.Combine(settings.Output, path), fresh = $"{target}.{Environment.ProcessId}";
        Directory.CreateDirectory(Path.GetDirectoryName(target)!);
        // Replace the file in one step: a running game keeps reading the old one. On Windows, the game has to close it first.
        try
        {
            File.WriteAllBytes(fresh, content);
            RetryingFile.Move(fresh, target, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // The new file would otherwise stay, and go into a release.
            RetryingFile.Delete(fresh);
            if (RetryingFile.IsBusy(e))
                throw new ContentException($"{path} is in use. Close the game and build again.");
            throw;
        }

        _files.Add(new BuiltFile(path, content.Length, Convert.ToHexStringLower(XxHash128.Hash(content))));
    }
}
