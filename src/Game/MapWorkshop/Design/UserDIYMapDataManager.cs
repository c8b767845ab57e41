namespace Vantrel.Core;

/// <summary>The player's saved maps, a file each. They are read in the background when the game starts.</summary>
[LuaApi]
public sealed class UserDIYMapDataManager : IThreadManager<UserDIYMapDataManager>
{
    private const string SaveFormat = ".yaml";

    private readonly List<SavedMap> _maps = [];
    private readonly SaveLock _saves = SceneHost.Current.Service<SaveLock>();

    /// <summary>Raised when a design was saved.</summary>
    public StableEvent<DIYMapUserDefined> OnAddDIYUserDefined { get; } = new();

    /// <summary>Raised with the name of a design that was removed.</summary>
    public StableEvent<string> OnRemoveDIYUserDefined { get; } = new();

    private static string Storage => Path.Combine(GamePaths.Saves, "maps");

    /// <summary>The saved maps as lists show them.</summary>
    [NotForLua]
    public IReadOnlyList<SavedMap> Saved
    {
        get
        {
            lock (_maps)
                return [.. _maps];
        }
    }

    /// <summary>True if both names lead to the same file, such as two spellings of one name.</summary>
    [NotForLua]
    public static bool AreNamesakes(string a, string b) => FileNameOf(a).Equals(FileNameOf(b), StringComparison.OrdinalIgnoreCase);

    /// <summary>Reads them all, which takes a while if there are many.</summary>
    public IReadOnlyList<DIYMapUserDefined> GetDIYUserDefines() => [.. Saved.Select(static map => map.Read()).OfType<DIYMapUserDefined>()];

    public DIYMapUserDefined? GetUserDefine(string? definedName) => Find(definedName)?.Read();

    /// <summary>The map whose file a design of this name would replace.</summary>
    public DIYMapUserDefined? FindNamesake(string definedName) => FindSaved(definedName)?.Read();

    /// <inheritdoc cref="FindNamesake"/>
    [NotForLua]
    public SavedMap? FindSaved(string definedName) => Find(definedName) ?? Saved.FirstOrDefault(map => AreNamesakes(map.Name, definedName));

    /// <summary>
    /// Saves a design. The player is asked first if a script calls this, or if a map of the same name would be replaced. The game's own
    /// code can skip the second question with overwriteWithoutConfirm, unless the file was written outside the game.
    /// </summary>
    public void SetDIYUserDefined(DIYMapUserDefined? design, bool overwriteWithoutConfirm, Action? onSaved = null)
    {
        if (design is null)
            return;

        SavedMap? old = FindSaved(design.definedName);
        string? question = old is null
            ? DIYFileUtil.GetOverwriteQuestion(design.definedName, StemOf(design.definedName) + SaveFormat, IsInUse)
            : DIYFileUtil.GetOverwriteQuestion(old.Name, old.FilePath, old.FileHash, overwriteWithoutConfirm && LuaOwner.Current is null);
        if (LuaOwner.Current is not null)
            PlayerConfirmation.Ask(question ?? LocalizationManager.Label(LocalizationManager.Get("Save"), design.definedName), Save);
        else if (question is null)
            Save();
        else
            GameDialog.Ask(question, Save);

        void Save()
        {
            if (TrySave(design, out _))
                onSaved?.Invoke();
        }
    }

    /// <summary>Writes the file, and then replaces the old design. If it cannot be written, the player is told and all stays as it was.</summary>
    [NotForLua]
    public bool TrySave(DIYMapUserDefined design, out string? fault)
    {
        SavedMap? old = FindSaved(design.definedName), saved = null;
        fault = MapDesignValidator.FindFault(design);
        try
        {
            if (fault is null)
            {
                Directory.CreateDirectory(Storage);
                string path = old?.FilePath ?? IOHelper.GetFreePath(StemOf(design.definedName), SaveFormat, IsInUse);
                byte[] content = System.Text.Encoding.UTF8.GetBytes(Yaml.Write(design));
                DIYFileUtil.Write(path, content);
                saved = new SavedMap(path, content, design);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            fault = e.Message;
        }

        if (saved is null)
        {
            GameLog.Error(LogModule.DIY, $"The map '{design.definedName}' is not saved: {fault}");
            GameDialog.Tell(LocalizationManager.Format("MapNotSaved", design.definedName, fault!));
            return false;
        }

        lock (_maps)
        {
            if (old is not null)
                _maps.Remove(old);
            _maps.Add(saved);
        }

        // Another spelling of the name has the same file, so the old map is replaced.
        if (old is not null && old.Name != design.definedName)
            OnRemoveDIYUserDefined.Invoke(old.Name);
        OnAddDIYUserDefined.Invoke(design);
        return true;
    }

    /// <inheritdoc cref="UserDIYDataManager.AssignOwnGuid"/>
    [NotForLua]
    public void AssignOwnGuid(DIYMapUserDefined shared) =>
        shared.guid = FindSaved(shared.definedName)?.Head.guid is { Length: > 0 } own ? own : Guid.NewGuid().ToString();

    /// <inheritdoc cref="UserDIYDataManager.AssignFreeName"/>
    [NotForLua]
    public void AssignFreeName(DIYMapUserDefined design, DateTime written = default)
    {
        design.definedName = DIYFileUtil.FindFreeName(design.definedName, name => FindSaved(name)?.FilePath, written);
        AssignOwnGuid(design);
    }

    /// <summary>If a script calls this, the player is asked first.</summary>
    public void DeleteDIYUserDefined(string definedName)
    {
        if (Find(definedName) is null)
            return;

        PlayerConfirmation.Ask(LocalizationManager.Format("DeleteMapQuestion", definedName), () =>
        {
            // The map may have been saved again while the question was open.
            if (Find(definedName) is not { } map)
                return;

            try
            {
                RetryingFile.Delete(map.FilePath);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Keep the map in the list: the file is still there, and the next start would load it again.
                GameLog.Error(LogModule.DIY, $"The map '{definedName}' stays: {e.Message}");
                GameDialog.Tell(LocalizationManager.Format("DesignNotDeleted", definedName, e.Message));
                return;
            }

            map.DeleteSummary();
            lock (_maps)
                _maps.Remove(map);
            OnRemoveDIYUserDefined.Invoke(definedName);
        });
    }

    protected override void ThreadTask()
    {
        try
        {
            GameLog.Info(LogModule.DIY, Storage);
            foreach (string path in Directory.Exists(Storage) ? Directory.GetFiles(Storage, "*" + SaveFormat).Order(StringComparer.Ordinal) : Enumerable.Empty<string>())
                Load(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"The player's maps cannot be read: {e.Message}");
        }

        GameLog.Info(LogModule.DIY, "UserDIYMapDataManager Initialized On Thread");
    }

    private static string FileNameOf(string definedName) => IOHelper.GetStringWithoutEmpty(definedName);
    private static string StemOf(string definedName) => Path.Combine(Storage, FileNameOf(definedName));

    private void Load(string path)
    {
        try
        {
            SavedMap map = SavedMap.Open(path);
            lock (_maps)
            {
                if (IsInUse(path))
                    return;   // the player has saved a newer version meanwhile

                // The player may have copied a file. Prefer the one that is named after its map, since that is the one being edited.
                if (Find(map.Name) is { } namesake)
                {
                    bool isOwn = Path.GetFileNameWithoutExtension(path).Equals(FileNameOf(map.Name), StringComparison.OrdinalIgnoreCase);
                    GameLog.Error(LogModule.DIY, $"The maps {namesake.FilePath} and {path} are both called '{map.Name}'. The {(isOwn ? "second" : "first")} one counts");
                    if (!isOwn)
                        return;
                    _maps.Remove(namesake);
                }

                _maps.Add(map);
            }
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"Yaml Format error: {e.Message} ({path})");
            _saves.AddSkippedFile(path, e);
        }
    }

    private SavedMap? Find(string? definedName) => Saved.FirstOrDefault(map => map.Name == definedName);
    private bool IsInUse(string path) => Saved.Any(map => map.FilePath.Equals(path, StringComparison.OrdinalIgnoreCase));
}
