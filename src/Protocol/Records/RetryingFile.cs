namespace Vantrel.Protocol;

/// <summary>
/// File operations with retries and exponential backoff: a virus scanner, a backup or a synced folder may hold a file for a moment. Windows
/// refuses such calls at once, so they are repeated, usually for about two seconds.
/// </summary>
public static class RetryingFile
{
    /// <summary>Default for the longest pause between two attempts. The pauses begin with 1 ms and double each time.</summary>
    private const int MaxBackoffMs = 1024;

    /// <summary>
    /// Error codes for a file that another program holds. Windows may also report "access denied", as if the permission to write were missing.
    /// </summary>
    private static readonly int[] BusyCodes = OperatingSystem.IsWindows() ? [5, 32, 33, 145, 303, 1175, 1176, 1224] : [11, 16, 26];

    /// <summary>Called with the path before each attempt. Tests throw exceptions in it that otherwise only occur on Windows.</summary>
    internal static Action<string>? BeforeAccess { get; set; }

    /// <summary>
    /// Whether the error is that of a file that another program holds, or that is still in the cloud. Its content may be fine, which shows only
    /// once it is free.
    /// </summary>
    public static bool IsBusy(Exception failure) => failure is IOException or UnauthorizedAccessException && (IsInCloud(failure) || BusyCodes.Contains(failure.HResult & 0xFFFF));

    public static void Move(string path, string to, bool overwrite = false) => Repeat(path, () => File.Move(path, to, overwrite));

    /// <summary>
    /// Works like <see cref="File.Replace(string, string, string)"/>, but also on shares where files can be written, but not their permissions.
    /// </summary>
    public static void Replace(string fresh, string path, string spare) => Repeat(path, () => File.Replace(fresh, path, spare, ignoreMetadataErrors: true));

    /// <summary>Deletes a file. Does nothing if there is no such file.</summary>
    public static void Delete(string path) => Repeat(path, () =>
    {
        if (File.Exists(path))
            File.Delete(path);
    });

    /// <summary>Moves a folder. On Windows, this fails while another program holds a file in it.</summary>
    public static void MoveFolder(string path, string to, int maxBackoffMs = MaxBackoffMs) => Repeat(path, () => Directory.Move(path, to), maxBackoffMs);

    /// <summary>Deletes a folder with its content, if there is one.</summary>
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

    /// <summary>Opens a file for writing, and locks it.</summary>
    public static FileStream OpenAlone(string path, FileMode mode)
    {
        FileStream? file = null;
        Repeat(path, () => file = new FileStream(path, mode, FileAccess.Write, FileShare.None));
        return file!;
    }

    /// <summary>
    /// Whether the file is still in the cloud, for which Windows has a range of codes. Such calls are not repeated: Windows itself has waited
    /// already, and a folder may hold hundreds of such files.
    /// </summary>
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
