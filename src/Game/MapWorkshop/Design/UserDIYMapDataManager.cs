namespace Vantrel.Core;

/// <summary>The maps that the player has built, a file each. They are read in the background when the game starts.</summary>
[LuaApi]
public sealed class UserDIYMapDataManager : IThreadManager<UserDIYMapDataManager>
{
    private const string SaveFormat = ".yaml";

    private readonly List<DIYMapUserDefined> _userDefines = [];
    private readonly Dictionary<DIYMapUserDefined, string> _files = [];

    /// <summary>A design has been saved.</summary>
    public StableEvent<DIYMapUserDefined> OnAddDIYUserDefined { get; } = new();

    /// <summary>The design of this name has gone.</summary>
    public StableEvent<string> OnRemoveDIYUserDefined { get; } = new();

    private static string Storage => Path.Combine(GamePaths.Saves, "maps");

    public IReadOnlyList<DIYMapUserDefined> GetDIYUserDefines()
    {
        lock (_userDefines)
            return [.. _userDefines];
    }

    public DIYMapUserDefined? GetUserDefine(string? definedName)
    {
        lock (_userDefines)
            return _userDefines.Find(design => design.definedName == definedName);
    }

    /// <summary>The one whose file a design of this name would replace.</summary>
    public DIYMapUserDefined? FindNamesake(string definedName)
    {
        string file = FileNameOf(definedName);
        lock (_userDefines)
            return _userDefines.Find(design => design.definedName == definedName)
                ?? _userDefines.Find(design => FileNameOf(design.definedName).Equals(file, StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Saves a design. One of its name is replaced only if the player agrees, and a script saves none without asking.</summary>
    public void SetDIYUserDefined(DIYMapUserDefined? design, bool overwriteWithoutConfirm, Action? onSaved = null)
    {
        if (design is null)
            return;

        DIYMapUserDefined? old = FindNamesake(design.definedName);
        if (LuaOwner.Current is not null)
            PlayersConsent.Ask(old is null ? LocalizationManager.Label(LocalizationManager.Get("Save"), design.definedName) : LocalizationManager.Format("OverrideSaveFile", old.definedName), Save);
        else if (overwriteWithoutConfirm || old is null)
            Save();
        else
            GameDialog.ShowConfirm(LocalizationManager.Format("OverrideSaveFile", old.definedName), SaveIf, hasCancel: true);

        void SaveIf(bool isConfirmed)
        {
            if (isConfirmed)
                Save();
        }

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
        DIYMapUserDefined? old = FindNamesake(design.definedName);
        string path = "";
        fault = MapDesignCheck.FindFault(design);
        try
        {
            if (fault is null)
            {
                Directory.CreateDirectory(Storage);
                path = old is null ? IOHelper.MakeRoom(Path.Combine(Storage, FileNameOf(design.definedName)), SaveFormat, IsInUse) : FileOf(old);
                SafeFile.Replace(path, System.Text.Encoding.UTF8.GetBytes(Yaml.Write(design)));
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            fault = e.Message;
        }

        if (fault is not null)
        {
            GameLog.Error(LogModule.DIY, $"The map '{design.definedName}' is not saved: {fault}");
            GameDialog.ShowConfirm(LocalizationManager.Format("MapNotSaved", design.definedName, fault), null, hasCancel: false);
            return false;
        }

        if (old is not null)
            Forget(old);
        lock (_userDefines)
        {
            _userDefines.Add(design);
            _files[design] = path;
        }

        // Another spelling of the same name has the same file.
        if (old is not null && old.definedName != design.definedName)
            OnRemoveDIYUserDefined.Invoke(old.definedName);
        OnAddDIYUserDefined.Invoke(design);
        return true;
    }

    /// <inheritdoc cref="UserDIYDataManager.MakeOwn"/>
    [NotForLua]
    public void MakeOwn(DIYMapUserDefined shared) =>
        shared.guid = FindNamesake(shared.definedName)?.guid is { Length: > 0 } own ? own : Guid.NewGuid().ToString();

    public void DeleteDIYUserDefined(string definedName)
    {
        if (GetUserDefine(definedName) is null)
            return;

        PlayersConsent.Ask(LocalizationManager.Format("DeleteMapQuestion", definedName), () =>
        {
            // It may have been saved again while the question stood.
            if (GetUserDefine(definedName) is not { } design)
                return;

            try
            {
                PatientFile.Delete(FileOf(design));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Gone from the list, it would be back after the next start.
                GameLog.Error(LogModule.DIY, $"The map '{definedName}' stays: {e.Message}");
                GameDialog.ShowConfirm(LocalizationManager.Format("DesignNotDeleted", definedName, e.Message), null, hasCancel: false);
                return;
            }

            Forget(design);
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

    private void Load(string path)
    {
        try
        {
            if (Yaml.Read<DIYMapUserDefined>(File.ReadAllText(path), knowsAll: true) is not { } design)
                return;

            lock (_userDefines)
            {
                if (IsInUse(path))
                    return;   // the player was faster, and what he has saved is newer

                // He may have copied a file. The one that is called like its map is the one he works on.
                if (GetUserDefine(design.definedName) is { } namesake)
                {
                    bool isOwn = Path.GetFileNameWithoutExtension(path).Equals(FileNameOf(design.definedName), StringComparison.OrdinalIgnoreCase);
                    GameLog.Error(LogModule.DIY, $"The maps {FileOf(namesake)} and {path} are both called '{design.definedName}'. The {(isOwn ? "second" : "first")} one counts");
                    if (!isOwn)
                        return;
                    Forget(namesake);
                }

                _userDefines.Add(design);
                _files[design] = path;
            }
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"Yaml Format error: {e.Message} ({path})");
        }
    }

    private string FileOf(DIYMapUserDefined design)
    {
        lock (_userDefines)
            return _files[design];
    }

    private bool IsInUse(string path)
    {
        lock (_userDefines)
            return _files.Values.Contains(path, StringComparer.OrdinalIgnoreCase);
    }

    private void Forget(DIYMapUserDefined design)
    {
        lock (_userDefines)
        {
            _userDefines.Remove(design);
            _files.Remove(design);
        }
    }
}
