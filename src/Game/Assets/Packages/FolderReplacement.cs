using System.IO.Hashing;
using System.Text;

namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Replaces a folder as a whole or not at all. The new content is put together beside it, under a name that nobody takes for
/// a package. The old content is deleted only if it is what the game once put there; else somebody has worked on it, and it is kept.
/// </summary>
internal sealed class FolderReplacement(string target)
{
    private const int MaxBackoffMs = 16 * 1024;

    private readonly string _old = GetSiblingPath(target, "old");

    private static string Marks => Path.Combine(GamePaths.Mods, ResourceConsts.INSTALLED_MARKS_DIR);

    public string Target => target;

    /// <summary>Where the new content goes until it has proved good.</summary>
    public string Fresh { get; } = GetSiblingPath(target, "new");

    /// <summary>Clears away what an interrupted attempt has left.</summary>
    public void Prepare()
    {
        if (Directory.Exists(_old) && !Directory.Exists(target))
            RetryingFile.MoveFolder(_old, target);
        PutAway(_old, target);
        RetryingFile.DeleteFolder(Fresh);
        Directory.CreateDirectory(Fresh);
    }

    /// <summary>
    /// Ends what was interrupted below a folder, maybe at an earlier start: where the new content had not taken its place yet, the
    /// old one comes back.
    /// </summary>
    public static void RecoverAll(string root)
    {
        string[] targets =
        [
            .. (Directory.Exists(root) ? Directory.GetDirectories(root) : []).Select(static folder => Path.GetFileName(folder))
                .Where(static name => name.Length > ".old".Length + 1 && name[0] == '.' && (name.EndsWith(".old", StringComparison.Ordinal) || name.EndsWith(".new", StringComparison.Ordinal)))
                .Select(static name => name[1..^".old".Length]).Distinct()
        ];
        foreach (string name in targets)
        {
            var folder = new FolderReplacement(Path.Combine(root, name));
            try
            {
                folder.Prepare();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                ResourceLog.Error($"The interrupted installation of {folder.Target} cannot be ended: {e.Message}");
            }

            folder.CleanUp();
        }
    }

    /// <summary>Deletes what the game has put there. Anything else goes to the replaced mods, and the player hears of it.</summary>
    /// <param name="target">What it was called while it was in use.</param>
    public static void PutAway(string folder, string target)
    {
        if (!Directory.Exists(folder))
            return;

        if (IsAsInstalled(folder))
        {
            RetryingFile.DeleteFolder(folder);
            return;
        }

        string name = Path.GetFileName(target), kept = AssetSystemEntry.FindFreeName(Path.Combine(ResourceConsts.GetModDir().CreateSubdirectory(ResourceConsts.REPLACED_DIR).FullName, name));
        try
        {
            RetryingFile.MoveFolder(folder, kept);
        }
        catch (IOException e) when (!RetryingFile.IsBusy(e))
        {
            // Whoever has many mods may have put one of the folders on another disk.
            kept = AssetSystemEntry.FindFreeName(Path.Combine(Path.GetDirectoryName(folder)!, $".{name}.kept"));
            RetryingFile.MoveFolder(folder, kept);
        }

        ResourceLog.Log($"What was in {target} is now in {kept}");
        long megabytes = (FileTree.Below(new DirectoryInfo(kept)).Sum(static file => file.Length) >> 20) + 1;
        InstallReports.Add(target, () => LocalizationManager.Format("ModFilesKept", kept, megabytes), isProblem: false);
    }

    /// <summary>Whether something had to make room, or has no place yet. Whoever searches the whole mod folder passes it over.</summary>
    /// <param name="path">From there. Deeper down, a dot in front is the player's: vehicles may be called so, and their skins lie in folders of their names.</param>
    public static bool IsTemporary(string path) =>
        Array.Exists([".", $"{ResourceConsts.WORKSHOP_DIR}/.", $"{ResourceConsts.REPLACED_DIR}/"], aside => path.Replace('\\', '/').StartsWith(aside, StringComparison.Ordinal));

    /// <summary>
    /// Deletes the folder at the player's wish; as a whole or, if somebody holds a file in it, not at all. What he has made or changed
    /// himself is kept. Reads the whole folder.
    /// </summary>
    public void Remove()
    {
        PutAway(_old, target);   // or it would come back at the next start
        RetryingFile.DeleteFolder(Fresh);
        if (!IsAsInstalled(target))
            PutAway(target, target);
        if (Directory.Exists(target))
            RetryingFile.MoveFolder(target, Fresh);
        CleanUp();
    }

    /// <param name="then">The last step. If it fails, the old content comes back as well.</param>
    public void Swap(Action then)
    {
        MarkAsInstalled(Fresh);
        if (Directory.Exists(target))
            RetryingFile.MoveFolder(target, _old);
        try
        {
            // Virus scanners look through all that is new before they let go of it.
            RetryingFile.MoveFolder(Fresh, target, MaxBackoffMs);
            then();
        }
        catch
        {
            // Not deleted here: that may fail halfway, and the old content would come back to a folder that is still there.
            if (Directory.Exists(target))
                RetryingFile.MoveFolder(target, Fresh);
            if (Directory.Exists(_old))
                RetryingFile.MoveFolder(_old, target);
            throw;
        }
    }

    /// <summary>Removes whichever content has lost.</summary>
    public void CleanUp()
    {
        try
        {
            RetryingFile.DeleteFolder(Fresh);
            if (Directory.Exists(target))
                PutAway(_old, target);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Files of the installation beside {target} stay until the next one: {e.Message}");
        }
    }

    /// <summary>Comes before the content counts. A mark too many does no harm, and one too few costs a copy some day.</summary>
    private static void MarkAsInstalled(string folder)
    {
        try
        {
            Directory.CreateDirectory(Marks);
            File.WriteAllBytes(GetMarkerPath(folder), []);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"The next version will keep a copy of {folder}: {e.Message}");
        }
    }

    private static bool IsAsInstalled(string folder)
    {
        try
        {
            return !FileTree.Below(new DirectoryInfo(folder)).Any() || File.Exists(GetMarkerPath(folder));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    /// <summary>Each content that the game has ever installed has left an empty file, named after all that is in it. So folders can be moved and copied.</summary>
    private static string GetMarkerPath(string folder)
    {
        var hash = new XxHash128();
        foreach (string name in FileTree.Below(new DirectoryInfo(folder)).Select(file => Path.GetRelativePath(folder, file.FullName).Replace('\\', '/')).Order(StringComparer.Ordinal))
        {
            using var content = new FileStream(Path.Combine(folder, name), FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
            hash.Append(Encoding.UTF8.GetBytes($"{name}\0{content.Length}\0"));
            hash.Append(content);
        }

        return Path.Combine(Marks, Convert.ToHexString(hash.GetCurrentHash()));
    }

    private static string GetSiblingPath(string folder, string ending) => Path.Combine(Path.GetDirectoryName(folder)!, $".{Path.GetFileName(folder)}.{ending}");
}
