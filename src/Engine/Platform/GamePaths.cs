namespace Vantrel.Engine;

/// <summary>
/// The game's folders. Only this class reads them from the environment. Every folder except the game's own is created when it is
/// first used.
/// </summary>
public static class GamePaths
{
    private static Folders? _places;

    /// <summary>Read-only data that comes with the game: <c>data/</c> and <c>BuiltInRes/</c>.</summary>
    public static string GameData { get; } =
        Path.GetFullPath(AppContext.GetData("Tarnhold.GameData") as string ?? AppContext.BaseDirectory);

    /// <summary>The built-in shaders. In a working copy these are the sources, so that edits take effect without a build.</summary>
    public static string Shaders { get; } =
        Path.GetFullPath(AppContext.GetData("Tarnhold.Shaders") as string ?? Path.Combine(AppContext.BaseDirectory, "shaders"));

    /// <summary>The player's progress, settings, designs and maps.</summary>
    public static string Saves => EnsureFolder(Chosen.Saves);

    /// <summary>The installed packages.</summary>
    public static string Mods => EnsureFolder(Chosen.Mods);

    /// <summary>Data of this player on this machine, such as replays, logs and the key-value store.</summary>
    public static string User => EnsureFolder(Chosen.User);

    public static string Screenshots => EnsureFolder(Chosen.Screenshots);

    private static Folders Chosen
    {
        get
        {
            if (_places is null)
                Configure([]);
            return _places!;
        }
    }

    /// <summary>
    /// Chooses the folders. With <c>--home DIR</c> among the arguments, or TARNHOLD_HOME in the environment, everything is
    /// written below that folder.
    /// </summary>
    public static void Configure(IReadOnlyList<string> arguments) =>
        _places = HomeIn(arguments) is { Length: > 0 } home ? Below(Path.GetFullPath(home)) : OfThisMachine();

    /// <summary>
    /// Finds saves beside the game that the player seems to have used before, but that are now read-only, so that other saves are
    /// used. Null if there are none.
    /// </summary>
    /// <param name="notes">
    /// Remembers which saves the player used last: of those who share a copy of the game, some have always had their own.
    /// </param>
    public static string? FindLockedSaves(KeyValueStore notes)
    {
        const string own = "own", games = "game";
        string key = $"SAVES_WITH {GameData}", noted = notes.GetString(key);
        if (Chosen.LockedSaves is { } locked && noted == games)
            return locked;

        string present = Chosen.Saves == SavesIn(GameData) ? games : own;
        if (noted != present)
            notes.Set(key, present);
        return noted.Length == 0 && Chosen.AreLockedNewer ? Chosen.LockedSaves : null;
    }

    /// <summary>A description of the chosen folders, for the log.</summary>
    public static string Describe() =>
        $"Game data: {GameData}. Saves: {Chosen.Saves}. Mods: {Chosen.Mods}. User folder: {Chosen.User}. Screenshots: {Chosen.Screenshots}";

    private static string? HomeIn(IReadOnlyList<string> arguments)
    {
        for (int i = 0; i < arguments.Count; i++)
        {
            if (arguments[i] != "--home")
                continue;

            // Windows parses the end of "D:\My games\" as a quotation mark, and what follows as part of the name.
            string home = i + 1 < arguments.Count ? arguments[i + 1] : throw new ArgumentException("--home needs a folder behind it.");
            return OperatingSystem.IsWindows() && home.IndexOf('"') is >= 0 and int end ? home[..end] + '\\' : home;
        }

        return Environment.GetEnvironmentVariable("TARNHOLD_HOME");
    }

    private static Folders Below(string home) =>
        new(SavesIn(home), ModsIn(home), home, Path.Combine(home, "screenshots"));

    private static Folders OfThisMachine()
    {
        string user = Path.Combine(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
            OperatingSystem.IsWindows() ? "Tarnhold" : "tarnhold");

        // New saves and mods go beside the game if that folder is writable, as players of a portable folder expect. If the game is
        // installed for all users, only an administrator can write there: saves in the user folder then stay in use, and new ones
        // are created there, where the next ordinary start finds them. A game started from within an archive is in a temporary
        // folder, which is deleted when the game closes. The data of a working copy is built, and deleted when that is cleaned;
        // mods that are there already are still found.
        bool isNewClone = AppContext.GetData("Tarnhold.GameData") is not null && !Directory.Exists(ModsIn(GameData));
        bool canWrite = CanWrite(GameData), isTemporary = isNewClone || OperatingSystem.IsWindows() && GameData.StartsWith(Path.GetTempPath(), StringComparison.OrdinalIgnoreCase);
        string shared = canWrite && (HasSaves(GameData) || !HasSaves(user) && !Environment.IsPrivilegedProcess && !isTemporary) ? GameData : user;

        // There may be saves beside a game that is installed for all users, begun by an administrator. If they are newer than the
        // player's own, they may be the ones that the player used last.
        string? locked = !canWrite && HasSaves(GameData) ? SavesIn(GameData) : null;
        bool isNewer = locked is not null && Directory.GetLastWriteTimeUtc(locked) > Directory.GetLastWriteTimeUtc(SavesIn(user));

        string pictures = Environment.GetFolderPath(Environment.SpecialFolder.MyPictures);
        string screenshots = pictures.Length > 0 ? Path.Combine(pictures, "Tarnhold") : Path.Combine(user, "screenshots");
        return new Folders(SavesIn(shared), ModsIn(shared), user, screenshots, locked, isNewer);
    }

    private static string SavesIn(string folder) => Path.Combine(folder, "saves");
    private static string ModsIn(string folder) => Path.Combine(folder, "mods");
    private static bool HasSaves(string folder) => Directory.Exists(SavesIn(folder));

    private static bool CanWrite(string folder)
    {
        try
        {
            string probe = Path.Combine(folder, $".probe-{Environment.ProcessId}");
            using (new FileStream(probe, FileMode.Create, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose))
                return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private static string EnsureFolder(string folder)
    {
        try
        {
            Directory.CreateDirectory(folder);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // The game can run without this folder.
        }

        return folder;
    }

    private sealed record Folders(string Saves, string Mods, string User, string Screenshots, string? LockedSaves = null, bool AreLockedNewer = false);
}
