using Avalonia.Media.Imaging;

namespace Vantrel.Core;

/// <summary>Background image of the start and loading screens. A loose file, as it is needed before any package is loaded.</summary>
public static class StartPicture
{
    private static readonly Lazy<Bitmap?> Read = new(static () =>
    {
        string file = Path.Combine(GamePaths.GameData, "data", "start.jpg");
        try
        {
            return new Bitmap(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            GameLog.Error(LogModule.UI, $"The start screen goes without its picture: {e.Message}");
            return null;
        }
    });

    public static Bitmap? Bitmap => Read.Value;
}
