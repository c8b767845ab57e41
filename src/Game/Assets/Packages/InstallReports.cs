namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Messages about the player's archives and folders, such as a failed installation. Shown under "News about your mods". Any thread.
/// </summary>
public static class InstallReports
{
    private static readonly List<InstallNotice> Notices = [];

    /// <summary>The messages that the player has not read yet.</summary>
    public static IReadOnlyList<InstallNotice> All
    {
        get
        {
            lock (Notices)
                return [.. Notices];
        }
    }

    /// <param name="path">The archive or folder concerned, or the name of the package.</param>
    /// <param name="text">Called when the message is shown, so that it has the current language.</param>
    public static void Add(string path, Func<string> text, bool isProblem = true)
    {
        lock (Notices)
            Notices.Add(new InstallNotice(path, text, isProblem));
    }

    /// <summary>Reports an archive that was not installed because it is invalid.</summary>
    public static void AddError(string archive, string fault) => Add(archive, () => $"{LocalizationManager.Get("ErrorCodeInvalidFile")}\n{fault}");

    /// <summary>Reports an archive that was not installed because of an exception, unless the installation was cancelled.</summary>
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
