namespace Vantrel.Core;

/// <summary>Saves screenshots as JPEG files in the player's screenshot folder.</summary>
public static class ScreenshotSaver
{
    public const string Album = "Tarnhold";

    /// <summary>Held while a file name is chosen: two pictures that are taken within a second must not get the same name.</summary>
    private static readonly Lock FileNameLock = new();

    private static string _notice = "";

    public static string DesktopFolder() => GamePaths.Screenshots;

    /// <summary>Returns the file, or null if it could not be written. Slow; callable from any thread.</summary>
    public static string? SaveJpg(PixelBlock picture) => SaveJpg(picture, out _);

    /// <summary>Saves a screenshot in the background, and notifies the player of the result.</summary>
    /// <param name="picture">Not modified.</param>
    /// <param name="canNotify">Called after saving; returns false to suppress the notice. Failures are always reported.</param>
    /// <returns>False if it could not be written.</returns>
    public static async Task<bool> SaveAndNotifyAsync(PixelBlock picture, Func<bool>? canNotify = null)
    {
        string fault = "";
        string? file = await Work.Run(() => SaveJpg(picture, out fault));
        if (file is null || canNotify?.Invoke() != false)
        {
            _notice = file is null ? LocalizationManager.Format("PictureNotSaved", fault) : LocalizationManager.Format("FileSavedPath", file);
            GameDialog.ShowToast(_notice);
        }

        return file is not null;
    }

    /// <summary>Hides the last notice, which would otherwise appear in the next screenshot.</summary>
    public static void HideNotice() => GameDialog.HideToast(_notice);

    /// <summary>
    /// Replaces the home folder with the short form that the system's file manager understands. Its name may be the player's full name, and
    /// viewers of a stream can read every notice.
    /// </summary>
    public static string RedactUserName(string notice)
    {
        string home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), alias = OperatingSystem.IsWindows() ? "%USERPROFILE%" : "~";
        return home.Length > 1 ? notice.Replace($"{home}{Path.DirectorySeparatorChar}", $"{alias}{Path.DirectorySeparatorChar}", StringComparison.Ordinal) : notice;
    }

    private static string? SaveJpg(PixelBlock picture, out string fault)
    {
        byte[] jpeg = picture.ToJpeg();
        string file = "";
        fault = "";
        try
        {
            string stem = Path.Combine(DesktopFolder(), $"{Album}_{TimeProvider.System.GetLocalNow():yyyyMMdd_HHmmss}");
            lock (FileNameLock)
            {
                file = $"{stem}.jpg";
                for (int number = 2; File.Exists(file); number++)
                    file = $"{stem}_{number}.jpg";
                File.WriteAllBytes(file, jpeg);
                return file;
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"Screenshot save failed: {fault = e.Message}");

            // Part of the file may have been written, for example before the disk was full: delete it.
            if (file.Length > 0)
                IOHelper.SafeDelete(file);
            return null;
        }
    }
}
