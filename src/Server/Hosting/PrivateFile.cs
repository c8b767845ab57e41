namespace Vantrel.Server;

/// <summary>Creates files and folders that on Unix only the server's user may open. Files are replaced atomically.</summary>
public static class PrivateFile
{
    public static void Write(string path, byte[] content)
    {
        string fresh = path + ".new";
        RetryingFile.Delete(fresh);
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var file = new FileStream(fresh, options))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }

        RetryingFile.Move(fresh, path, overwrite: true);
    }

    /// <summary>Creates a folder that on Unix only its owner may enter. On Windows the user's folders are private already.</summary>
    public static void CreateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path);
        else
            Directory.CreateDirectory(path, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
    }

    /// <summary>Whether the Unix mode of an existing folder lets other users enter it.</summary>
    public static bool IsOpenToOthers(string folder) =>
        !OperatingSystem.IsWindows() && (File.GetUnixFileMode(folder) & (UnixFileMode.GroupExecute | UnixFileMode.OtherExecute)) != 0;
}
