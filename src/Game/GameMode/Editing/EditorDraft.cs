namespace Vantrel.Core;

/// <summary>What stood unsaved in a workshop when the game was ended from outside. The workshop begins with it the next time.</summary>
/// <param name="fileName">Each workshop has its own.</param>
internal sealed class EditorDraft(string fileName)
{
    private string FilePath => Path.Combine(GamePaths.Saves, "drafts", fileName);

    public void Keep(byte[] content)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(FilePath)!);
            SafeFile.Replace(FilePath, content);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"The draft {FilePath} cannot be written: {e.Message}");
        }
    }

    /// <summary>Null if there is none.</summary>
    public T? Read<T>(Func<byte[], T> read) where T : class
    {
        try
        {
            return File.Exists(FilePath) && SafeFile.TryRead(FilePath, read, out T? content) ? content : null;
        }
        catch (IOException e)
        {
            GameLog.Error(LogModule.DIY, $"The draft waits for the next time: {e.Message}");
            return null;
        }
    }

    /// <summary>It is open, and from now on the player's to save.</summary>
    public void Drop() => IOHelper.SafeDelete(FilePath);
}
