namespace Vantrel.Core;

/// <summary>Puts pictures where the player finds them.</summary>
public static class ScreenshotSaver
{
    public const string Album = "Tarnhold";

    /// <summary>Two pictures of one second are saved side by side, and must not choose the same name.</summary>
    private static readonly Lock FileNameLock = new();

    private static string _notice = "";

    public static string DesktopFolder() => GamePaths.Screenshots;

    /// <summary>The file, or null if it could not be written. Takes a while; any thread.</summary>
    public static string? SaveJpg(PixelBlock picture) => SaveJpg(picture, out _);

    /// <summary>Saves a picture in the background, and tells the player what has become of it.</summary>
    /// <param name="picture">Stays as it is.</param>
    /// <param name="canNotify">Asked when it has been saved; false if the notice would be in the way. A failure is always told.</param>
    /// <returns>False if it could not be written.</returns>
    public static async Task<bool> SaveAndNotifyAsync(PixelBlock picture, Func<bool>? canNotify = null)
    {
        string fault = "";
        string? file = await Work.Run(() => SaveJpg(picture, out fault));
        if (file is null || canNotify?.Invoke() != false)
        {
            _notice = RedactUserName(file is null ? LocalizationManager.Format("PictureNotSaved", fault) : LocalizationManager.Format("FileSavedPath", file));
            GameDialog.ShowToast(_notice);
        }

        return file is not null;
    }

    /// <summary>The notice about one picture is no part of the next.</summary>
    public static void HideNotice() => GameDialog.HideToast(_notice);

    /// <summary>Writes ~ for the player's own folder. It may bear their full name, and viewers of a stream read every notice.</summary>
    public static string RedactUserName(string notice)
    {
        string home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        return home.Length > 1 ? notice.Replace($"{home}{Path.DirectorySeparatorChar}", $"~{Path.DirectorySeparatorChar}", StringComparison.Ordinal) : notice;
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

            // On a full disk half of it may be there.
            if (file.Length > 0)
                IOHelper.SafeDelete(file);
            return null;
        }
    }
}
