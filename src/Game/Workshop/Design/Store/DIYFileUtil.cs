using System.Globalization;
using System.IO.Hashing;
using System.Text;
using GServerCrossPlatformGameImplSharedLibs.Message;

namespace Vantrel.Core;

/// <summary>Paths of the player's design files, and what protects them from being overwritten.</summary>
public static class DIYFileUtil
{
    public static string DesignFolder => Path.Combine(GamePaths.Saves, "vehicles");
    public static string ThumbnailFolder => Path.Combine(GamePaths.Mods, ResourceConsts.DESIGN_PICTURES_DIR);

    /// <summary>File name of a design: a hash, since players may use characters that file names cannot contain.</summary>
    public static string GetFileSaveName(string definedName) => XxHash32.HashToUInt32(Encoding.UTF8.GetBytes(definedName)).ToString(CultureInfo.InvariantCulture);

    /// <summary>The question to the player before a saved design is overwritten; null if none is needed.</summary>
    /// <param name="definedName">Name of the saved design.</param>
    /// <param name="path">Path of the saved design's file.</param>
    /// <param name="knownHash">Hash of the file as the game last read or wrote it. The player may have edited the file since.</param>
    /// <param name="isSure">True to ask only if the file was changed outside the game.</param>
    public static string? GetOverwriteQuestion(string definedName, string path, uint knownHash, bool isSure) =>
        HasChanged(path, knownHash) ? LocalizationManager.Format("OverrideChangedFile", definedName) : isSure ? null : LocalizationManager.Format("OverrideSaveFile", definedName);

    /// <summary>
    /// The question to the player before a new design takes the place of a file that this game has not loaded; null if none is needed.
    /// </summary>
    /// <param name="path">The usual path for the new design.</param>
    /// <param name="isInUse">Whether a file belongs to a design that this game knows.</param>
    public static string? GetOverwriteQuestion(string definedName, string path, Func<string, bool> isInUse) =>
        File.Exists(path) && !isInUse(path) && !SceneHost.Current.Service<SaveLock>().IsLeftOut(path) ? LocalizationManager.Format("OverrideSaveFile", definedName) : null;

    /// <summary>The name, or the same with a number if it is taken.</summary>
    /// <param name="name">The wanted name.</param>
    /// <param name="findFile">Returns the file of the player's design with a name, or null.</param>
    /// <param name="written">When the owner of the wanted name was written (UTC). It keeps the name if no other design was saved under it since.</param>
    public static string FindFreeName(string name, Func<string, string?> findFile, DateTime written)
    {
        if (findFile(name) is not { } path || File.GetLastWriteTimeUtc(path) < written)
            return name;

        for (int number = 2; ; number++)
        {
            // A design with a longer name could not be opened.
            string ending = $" {number}", free = MessageBounds.Clamp(name, MessageBounds.DISPLAY_NAME - ending.Length) + ending;
            if (findFile(free) is null)
                return free;
        }
    }

    /// <summary>Path of a design's thumbnail. The file is a JPEG, despite its extension.</summary>
    public static string GetThumbnailPath(string definedName) => Path.Combine(ThumbnailFolder, GetFileSaveName(definedName) + ".png");

    /// <summary>
    /// The file of a design's thumbnail, which may not exist. Thumbnails of older versions have the design's name, not its hash.
    /// </summary>
    public static FileInfo? FindThumbnail(string definedName)
    {
        var file = new FileInfo(GetThumbnailPath(definedName));
        return file.Exists || !IOHelper.IsPlainFileName(definedName) ? file : new FileInfo(Path.Combine(ThumbnailFolder, definedName + ".png"));
    }

    /// <summary>
    /// Writes the file of a design, unless it already has this content. Each test drive saves, and a second save of the same design
    /// would replace the spare copy of the previous one.
    /// </summary>
    public static void Write(string path, byte[] content)
    {
        if (!HasContent(path, content))
            SafeFile.Replace(path, content);
    }

    private static bool HasContent(string path, byte[] content)
    {
        try
        {
            return new FileInfo(path) is { Exists: true } file && file.Length == content.Length && RetryingFile.ReadAllBytes(path).AsSpan().SequenceEqual(content);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private static bool HasChanged(string path, uint knownHash)
    {
        try
        {
            return File.Exists(path) && HashUtil.CalculateFileHash(path) != knownHash;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // A file that cannot be read counts as unchanged.
            return false;
        }
    }
}
