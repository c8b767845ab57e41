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
            Directory.Move(_old, target);
        Delete(_old);
        Delete(Fresh);
        Directory.CreateDirectory(Fresh);
    }

    /// <summary>The new content is for this folder after all.</summary>
    public void TakeFrom(FolderSwap other)
    {
        Prepare();
        Delete(Fresh);
        Directory.Move(other.Fresh, Fresh);
    }

    /// <param name="then">The last step. If it fails, the old content comes back as well.</param>
    public void Swap(Action then)
    {
        if (Directory.Exists(target))
            Directory.Move(target, _old);
        try
        {
            Directory.Move(Fresh, target);
            then();
        }
        catch
        {
            Delete(target);
            if (Directory.Exists(_old))
                Directory.Move(_old, target);
            throw;
        }
    }

    /// <summary>Removes whichever content has lost.</summary>
    public void CleanUp()
    {
        try
        {
            Delete(Fresh);
            if (Directory.Exists(target))
                Delete(_old);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Files of the installation beside {target} stay until the next one: {e.Message}");
        }
    }

    private static string Beside(string folder, string ending) => Path.Combine(Path.GetDirectoryName(folder)!, $".{Path.GetFileName(folder)}.{ending}");

    private static void Delete(string folder)
    {
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
    }
}
