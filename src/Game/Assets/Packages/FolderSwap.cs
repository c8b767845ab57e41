namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Replaces a folder as a whole or not at all. The new content is put together beside it, under a name that nobody takes for
/// a package.
/// </summary>
internal sealed class FolderSwap(string target)
{
    private readonly string _old = Beside(target, "old");

    public string Target => target;

    /// <summary>Where the new content goes until it has proved good.</summary>
    public string Fresh { get; } = Beside(target, "new");

    /// <summary>Clears away what an interrupted attempt has left.</summary>
    public void Prepare()
    {
        if (Directory.Exists(_old) && !Directory.Exists(target))
            PatientFile.MoveFolder(_old, target);
        PatientFile.DeleteFolder(_old);
        PatientFile.DeleteFolder(Fresh);
        Directory.CreateDirectory(Fresh);
    }

    /// <summary>
    /// Ends what was interrupted below a folder, maybe at an earlier start: where the new content had not taken its place yet, the
    /// old one comes back.
    /// </summary>
    public static void FinishAll(string root)
    {
        string[] targets =
        [
            .. (Directory.Exists(root) ? Directory.GetDirectories(root) : []).Select(static folder => Path.GetFileName(folder))
                .Where(static name => name.Length > ".old".Length + 1 && name[0] == '.' && (name.EndsWith(".old", StringComparison.Ordinal) || name.EndsWith(".new", StringComparison.Ordinal)))
                .Select(static name => name[1..^".old".Length]).Distinct()
        ];
        foreach (string name in targets)
        {
            var folder = new FolderSwap(Path.Combine(root, name));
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

    /// <param name="then">The last step. If it fails, the old content comes back as well.</param>
    public void Swap(Action then)
    {
        if (Directory.Exists(target))
            PatientFile.MoveFolder(target, _old);
        try
        {
            PatientFile.MoveFolder(Fresh, target);
            then();
        }
        catch
        {
            // Not deleted here: that may fail halfway, and the old content would come back to a folder that is still there.
            if (Directory.Exists(target))
                PatientFile.MoveFolder(target, Fresh);
            if (Directory.Exists(_old))
                PatientFile.MoveFolder(_old, target);
            throw;
        }
    }

    /// <summary>Removes whichever content has lost.</summary>
    public void CleanUp()
    {
        try
        {
            PatientFile.DeleteFolder(Fresh);
            if (Directory.Exists(target))
                PatientFile.DeleteFolder(_old);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Files of the installation beside {target} stay until the next one: {e.Message}");
        }
    }

    private static string Beside(string folder, string ending) => Path.Combine(Path.GetDirectoryName(folder)!, $".{Path.GetFileName(folder)}.{ending}");
}
