namespace Vantrel.Protocol;

/// <summary>
/// Moves, replaces, deletes and reads what somebody else may hold for a moment: a virus scanner, a backup, a synced folder.
/// Windows refuses such calls on the spot, so they are made again, usually for about two seconds.
/// </summary>
public static class RetryingFile
{
    /// <summary>Each pause is as long as all before it, and one millisecond.</summary>
    private const int MaxBackoffMs = 1024;

    /// <summary>How each system says that it is somebody else's turn. Windows also calls it "access denied", as it does where one may never write.</summary>
    private static readonly int[] BusyCodes = OperatingSystem.IsWindows() ? [5, 32, 33, 145, 303, 1175, 1176, 1224] : [11, 16, 26];

    /// <summary>Told of every path before it is touched. Tests refuse here what only Windows would.</summary>
    internal static Action<string>? BeforeAccess { get; set; }

    /// <summary>The file may be as good as ever; nobody knows until it is free.</summary>
    public static bool IsBusy(Exception failure) => failure is IOException or UnauthorizedAccessException && (IsInCloud(failure) || BusyCodes.Contains(failure.HResult & 0xFFFF));

    public static void Move(string path, string to, bool overwrite = false) => Repeat(path, () => File.Move(path, to, overwrite));

    /// <summary>As <see cref="File.Replace(string, string, string)"/>, also on shares where one may write but not change permissions.</summary>
    public static void Replace(string fresh, string path, string spare) => Repeat(path, () => File.Replace(fresh, path, spare, ignoreMetadataErrors: true));

    /// <summary>Nothing happens if there is none.</summary>
    public static void Delete(string path) => Repeat(path, () =>
    {
        if (File.Exists(path))
            File.Delete(path);
    });

    /// <summary>Whoever holds a file in it holds the folder.</summary>
    public static void MoveFolder(string path, string to, int maxBackoffMs = MaxBackoffMs) => Repeat(path, () => Directory.Move(path, to), maxBackoffMs);

    /// <summary>With all that is in it. Nothing happens if there is none.</summary>
    public static void DeleteFolder(string path) => Repeat(path, () =>
    {
        if (Directory.Exists(path))
            Directory.Delete(path, recursive: true);
    });

    public static byte[] ReadAllBytes(string path)
    {
        byte[] content = [];
        Repeat(path, () => content = File.ReadAllBytes(path));
        return content;
    }

    /// <summary>A file for nobody else to open.</summary>
    public static FileStream OpenAlone(string path, FileMode mode)
    {
        FileStream? file = null;
        Repeat(path, () => file = new FileStream(path, mode, FileAccess.Write, FileShare.None));
        return file!;
    }

    /// <summary>Windows has a row of codes for files that are still there. It has waited for them itself, and a folder may hold hundreds.</summary>
    private static bool IsInCloud(Exception failure) => (failure.HResult & 0xFFFF) is >= 358 and <= 404;

    private static void Repeat(string path, Action access, int maxBackoffMs = MaxBackoffMs)
    {
        for (int pause = 1; ; pause *= 2)
        {
            try
            {
                BeforeAccess?.Invoke(path);
                access();
                return;
            }
            catch (Exception e) when (pause <= maxBackoffMs && IsBusy(e) && !IsInCloud(e))
            {
                Thread.Sleep(pause);
            }
        }
    }
}
