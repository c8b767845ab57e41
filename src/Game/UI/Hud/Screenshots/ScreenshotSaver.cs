namespace Vantrel.Core;

/// <summary>Puts pictures where the player finds them.</summary>
public static class ScreenshotSaver
{
    public const string Album = "Tarnhold";

    /// <summary>Two pictures of one second are saved side by side, and must not choose the same name.</summary>
    private static readonly Lock Naming = new();

    private static string _notice = "";

    public static string DesktopFolder() => GamePaths.Screenshots;

    /// <summary>The file, or null if it could not be written. Takes a while; any thread.</summary>
    public static string? SaveJpg(PixelBlock picture)
    {
        byte[] jpeg = picture.ToJpeg();
        try
        {
            string stem = Path.Combine(DesktopFolder(), $"{Album}_{TimeProvider.System.GetLocalNow():yyyyMMdd_HHmmss}");
            lock (Naming)
            {
                string file = $"{stem}.jpg";
                for (int number = 2; File.Exists(file); number++)
                    file = $"{stem}_{number}.jpg";
                File.WriteAllBytes(file, jpeg);
                return file;
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"Screenshot save failed: {e.Message}");
            return null;
        }
    }

    /// <summary>Tells the player what has become of a picture.</summary>
    /// <param name="file">What <see cref="SaveJpg"/> has given.</param>
    public static void Tell(string? file)
    {
        _notice = file is null ? LocalizationManager.Get("Error") : LocalizationManager.Format("FileSavedPath", file);
        GameDialog.ShowToast(_notice);
    }

    /// <summary>The notice about one picture is no part of the next.</summary>
    public static void HideNotice() => GameDialog.HideToast(_notice);
}
