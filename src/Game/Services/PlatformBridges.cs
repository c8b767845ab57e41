namespace Vantrel.Core;

// Stand-ins for functions of phones and of the authoring tools. On a desktop they fail.

public static class AndroidLibUtil
{
    public static void OpenModInstaller() => Refuse(nameof(OpenModInstaller));
    public static void OpenFileManager() => Refuse(nameof(OpenFileManager));
    public static void RequestFileAction(string filePath) => Refuse(nameof(RequestFileAction));

    private static void Refuse(string action) => GameLog.Error(LogModule.Platform, $"Failed to exec {action}");
}

public static class AndroidGalleryUtil
{
    /// <param name="location">Where the picture would be found.</param>
    public static bool TrySaveImage(byte[] image, string fileName, string album, out string location)
    {
        location = $"Pictures/{album}";
        GameLog.Error(LogModule.Platform, "Gallery save failed: this system has no gallery");
        return false;
    }
}

/// <summary>
/// Through this class, the authoring tools load working files instead of built ones. The game has no working files: every call fails.
/// </summary>
public static class EditorPlaymodeAssetUtil
{
    public static bool TryLoadBankFromBuildFolder(string soundBankName) => false;

    public static bool TryForceLoadFromEditor<T>(T origin, out T? destination) where T : EngineObject => TryLoadFromEditor(origin, out destination, null);

    public static bool TryLoadFromEditor<T>(T origin, out T? destination, Func<T, T, bool>? comparison) where T : EngineObject
    {
        destination = null;
        return false;
    }
}
