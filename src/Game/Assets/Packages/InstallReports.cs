namespace Vantrel.Core.AssetSystem;

/// <summary>
/// What became of the player's archives and folders, where that is not what he expects. "News about your mods" tells it. For any thread.
/// </summary>
public static class InstallReports
{
    private static readonly List<InstallNotice> Notices = [];

    /// <summary>What he has not read yet.</summary>
    public static IReadOnlyList<InstallNotice> All
    {
        get
        {
            lock (Notices)
                return [.. Notices];
        }
    }

    /// <param name="path">The archive or folder that it is about.</param>
    /// <param name="text">In the language that the game has when he reads it.</param>
    public static void Add(string path, Func<string> text, bool isProblem = true)
    {
        lock (Notices)
            Notices.Add(new InstallNotice(path, text, isProblem));
    }

    /// <summary>An archive was not installed, and is to blame for it.</summary>
    public static void AddError(string archive, string fault) => Add(archive, () => $"{LocalizationManager.Get("ErrorCodeInvalidFile")}\n{fault}");

    /// <summary>An archive was not installed.</summary>
    public static void AddError(string archive, Exception reason)
    {
        if (reason is BadDataException or InvalidDataException)
            AddError(archive, reason.Message);
        else if (reason is not OperationCanceledException)
            Add(archive, () => $"{LocalizationManager.Format("NewContentFailed", Path.GetFileName(archive))}\n{reason.Message}");
    }

    public static void Clear()
    {
        lock (Notices)
            Notices.Clear();
    }
}

public sealed record InstallNotice(string Place, Func<string> Text, bool IsProblem);
