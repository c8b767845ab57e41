namespace Vantrel.Core;

/// <summary>
/// What stands unsaved in a workshop, on the disk until it is saved or given up: nobody knows how the game will end. The workshop begins
/// with it the next time.
/// </summary>
/// <param name="name">Each workshop has its own.</param>
internal sealed class EditorDraft(string name)
{
    private const string Ending = ".yaml";

    private bool _isOpening;

    /// <summary>What this workshop has opened or written. The others wait, for a package that is missing today, say.</summary>
    private string? _path;

    private static string Folder => Path.Combine(GamePaths.Saves, "drafts");
    private static SaveLock Saves => SceneHost.Current.Service<SaveLock>();

    /// <summary>Begins with the latest draft that can be opened. After a crash the player is asked first: the draft may have been the reason.</summary>
    /// <param name="read">Throws if the file is damaged.</param>
    /// <param name="findLack">Says what it waits for, and asks whether to delete it. Null if nothing is missing.</param>
    /// <param name="open">False if it has to wait.</param>
    public async Task Open<T>(Func<byte[], T> read, Func<T, string?> findLack, Func<T, Task<bool>> open) where T : class
    {
        if (!Saves.CanWrite || !Directory.Exists(Folder))
            return;

        _isOpening = true;
        try
        {
            BaseGameMode? workshop = GameModeManager.Instance.GetGameMode();
            foreach (string path in Directory.GetFiles(Folder, $"{name}*{Ending}").OrderByDescending(File.GetLastWriteTimeUtc))
            {
                if (!TryRead(path, read, out T? content))
                    continue;

                if (findLack(content) is { } question)
                {
                    OfferToDelete(path, question);
                    continue;
                }

                bool isWanted = !Saves.HasCrashed || await AskAsync();
                if (GameModeManager.Instance.GetGameMode() != workshop)
                    return;   // that was no answer

                if (!isWanted)
                {
                    IOHelper.SafeDelete(path);
                }
                else if (await open(content))
                {
                    _path = path;
                    return;
                }
            }
        }
        finally
        {
            _isOpening = false;
        }
    }

    public void Save(byte[] content)
    {
        if (_isOpening || !Saves.CanWrite)
            return;

        try
        {
            Directory.CreateDirectory(Folder);
            _path ??= IOHelper.GetFreePath(Path.Combine(Folder, name), Ending, static _ => false);
            SafeFile.Replace(_path, content);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"What is unsaved in the workshop cannot be kept: {e.Message}");
        }
    }

    /// <summary>It is saved or given up.</summary>
    public void Delete()
    {
        if (_path is null || _isOpening)
            return;

        IOHelper.SafeDelete(_path);
        _path = null;
    }

    /// <summary>The workshop goes on meanwhile, and may have given its name to other work.</summary>
    private void OfferToDelete(string path, string question) => GameDialog.Ask(question, () =>
    {
        if (path != _path)
            IOHelper.SafeDelete(path);
    });

    private static bool TryRead<T>(string path, Func<byte[], T> read, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? content) where T : class
    {
        try
        {
            return SafeFile.TryRead(path, read, out content);
        }
        catch (IOException e)
        {
            GameLog.Error(LogModule.DIY, $"The draft waits for the next time: {e.Message}");
            content = null;
            return false;
        }
    }

    private static Task<bool> AskAsync()
    {
        var answer = new TaskCompletionSource<bool>();
        GameDialog.ShowConfirm(LocalizationManager.Get("DraftOfBrokenGame"), answer.SetResult, hasCancel: true, needsButton: true);
        return answer.Task;
    }
}
