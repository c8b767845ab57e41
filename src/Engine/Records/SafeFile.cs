using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Engine;

/// <summary>
/// Atomic replacement for files that a player must not lose: the new content is written to a temporary file, flushed to disk and swapped
/// in. The old file stays as a spare copy (.bak). A damaged file is kept under another name; a locked one is waited for.
/// </summary>
public static class SafeFile
{
    private const long MaxFileSize = 256L << 20;
    private const string Unreadable = ".unreadable";

    /// <param name="isPrivate">Whether the file is only for its owner.</param>
    public static void Replace(string path, Action<Stream> write, bool isPrivate = false)
    {
        string fresh = path + ".new";
        using (FileStream stream = RetryingFile.OpenAlone(fresh, FileMode.Create))
        {
            if (isPrivate)
                MakePrivate(fresh);
            write(stream);
            stream.Flush(flushToDisk: true);
        }

        if (!File.Exists(path) || !TrySwap(fresh, path))
            RetryingFile.Move(fresh, path, overwrite: true);
    }

    /// <inheritdoc cref="Replace(string, Action{Stream}, bool)"/>
    public static void Replace(string path, byte[] content, bool isPrivate = false) => Replace(path, stream => stream.Write(content), isPrivate);

    /// <summary>Writes a file that can be made anew. There is no spare copy, but a failed write leaves the old file.</summary>
    public static void Overwrite(string path, byte[] content)
    {
        using (FileStream stream = RetryingFile.OpenAlone(path + ".new", FileMode.Create))
            stream.Write(content);
        RetryingFile.Move(path + ".new", path, overwrite: true);
    }

    /// <summary>Deletes the file for good, with its spare copy and the damaged versions that were kept.</summary>
    public static void Delete(string path)
    {
        foreach (string file in (string[])[path, SpareOf(path), path + ".new", .. FindSetAside(path)])
            RetryingFile.Delete(file);
    }

    /// <summary>Lets only its owner read the file. On Windows, the permissions of its folder apply.</summary>
    public static void MakePrivate(string path)
    {
        const UnixFileMode owner = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        if (!OperatingSystem.IsWindows() && File.Exists(path) && File.GetUnixFileMode(path) != owner)
            File.SetUnixFileMode(path, owner);
    }

    /// <summary>
    /// Reads the file, or its spare copy if the file is missing or <paramref name="read"/> fails on it. False if neither could be read;
    /// damaged files are logged and kept. Throws <see cref="IOException"/> if the file may be good but cannot be opened now, or if there is
    /// no memory for it: the older copy would be the wrong answer, and a caller that writes the file now would destroy its content.
    /// </summary>
    public static bool TryRead<T>(string path, Func<byte[], T> read, [NotNullWhen(true)] out T? content) where T : notnull
    {
        if (TryReadOne(path, read, out content))
            return true;
        if (!TryReadOne(SpareOf(path), read, out content))
            return false;

        EngineLog.Warning($"{path} was read from its spare copy: the latest changes may be missing.");
        return true;
    }

    /// <summary>Whether the file or its spare copy exists, readable or not.</summary>
    public static bool Exists(string path) => File.Exists(path) || File.Exists(SpareOf(path));

    /// <summary>The damaged versions of the file and of its spare copy that were kept.</summary>
    public static string[] FindSetAside(string path) =>
        Path.GetDirectoryName(path) is { } folder && Directory.Exists(folder) ? Directory.GetFiles(folder, $"{Path.GetFileName(path)}*{Unreadable}*") : [];

    /// <summary>Swaps the new file in. A spare copy that cannot be made is no reason to lose the new content.</summary>
    private static bool TrySwap(string fresh, string path)
    {
        try
        {
            RetryingFile.Replace(fresh, path, SpareOf(path));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Error("Failed to create backup: " + e.Message);
            return false;
        }
    }

    private static bool TryReadOne<T>(string path, Func<byte[], T> read, [NotNullWhen(true)] out T? content) where T : notnull
    {
        content = default;
        var file = new FileInfo(path);
        if (!file.Exists)
            return false;

        try
        {
            if (file.Length > MaxFileSize)
                throw new BadDataException($"it has {file.Length >> 20} MB, more than any file of its kind");
            content = read(RetryingFile.ReadAllBytes(path));
            return true;
        }
        catch (Exception e) when (e is UnauthorizedAccessException || RetryingFile.IsBusy(e) || e.GetBaseException() is OutOfMemoryException)
        {
            throw new IOException($"{path} cannot be opened now: {e.Message}", e);
        }
        catch (Exception e)
        {
            EngineLog.Error($"{path} cannot be read: {e.Message}", e);
            SetAside(path);
            return false;
        }
    }

    /// <summary>Renames a damaged file. Otherwise the next save would replace the spare copy by it.</summary>
    private static void SetAside(string path)
    {
        string kept = path + Unreadable;
        for (int i = 2; File.Exists(kept); i++)
            kept = $"{path}{Unreadable}{i}";

        try
        {
            RetryingFile.Move(path, kept);
            EngineLog.Warning($"The damaged file is kept as {kept}.");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Error($"The damaged file {path} cannot be renamed: {e.Message}");
        }
    }

    private static string SpareOf(string path) => path + ".bak";
}
