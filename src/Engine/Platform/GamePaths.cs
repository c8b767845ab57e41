namespace Vantrel.Engine;

/// <summary>
/// Where files live. Nobody else asks the environment. Every folder but the game's own is made when it is asked for.
/// </summary>
public static class GamePaths
{
    private static Folders? _places;

    /// <summary>What comes with the game, read-only: <c>data/</c> and <c>BuiltInRes/</c>.</summary>
    public static string GameData { get; } =
        Path.GetFullPath(AppContext.GetData("Tarnhold.GameData") as string ?? AppContext.BaseDirectory);

    /// <summary>The shaders that every picture needs. In a working copy these are the sources, so that edits show at once.</summary>
    public static string Shaders { get; } =
        Path.GetFullPath(AppContext.GetData("Tarnhold.Shaders") as string ?? Path.Combine(AppContext.BaseDirectory, "shaders"));

    /// <summary>The player's progress, settings, designs and maps.</summary>
    public static string Saves => EnsureFolder(Chosen.Saves);

    /// <summary>Packages that the player installed.</summary>
    public static string Mods => EnsureFolder(Chosen.Mods);

    /// <summary>What the game keeps for this player on this machine: replays, caches, logs, the key-value store.</summary>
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
    /// Chooses the folders. <c>--home DIR</c> among the arguments, or else TARNHOLD_HOME in the
    /// environment, puts everything that is ever written below one folder.
    /// </summary>
    public static void Configure(IReadOnlyList<string> arguments) =>
        _places = HomeIn(arguments) is { Length: > 0 } home ? Below(Path.GetFullPath(home)) : OfThisMachine();

    /// <summary>Saves beside the game that the player had and that cannot be written any more, so that he now has others. Null if there are none.</summary>
    /// <param name="notes">Keep which saves he had last: of those who share a copy of the game, some have always had their own.</param>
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

    /// <summary>The choice, for the log.</summary>
    public static string Describe() =>
        $"Game data: {GameData}. Saves: {Chosen.Saves}. Mods: {Chosen.Mods}. User folder: {Chosen.User}. Screenshots: {Chosen.Screenshots}";

    private static string? HomeIn(IReadOnlyList<string> arguments)
    {
        for (int i = 0; i < arguments.Count; i++)
        {
            if (arguments[i] != "--home")
                continue;

            // Windows takes the end of "D:\My games\" for a quotation mark, and what follows for more of the name.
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

        // Players of a portable folder expect saves and mods in it. Installed for everybody, it cannot be written, except by an
        // administrator: whoever is one for once keeps what he has, and what he begins is there for his next ordinary start. And a game that
        // is started from within an archive lies in a temporary folder, which goes when the game closes. The data of a working copy is built,
        // and goes when that is cleaned; mods that lie there already are still found.
        bool isNewClone = AppContext.GetData("Tarnhold.GameData") is not null && !Directory.Exists(ModsIn(GameData));
        bool canWrite = CanWrite(GameData), isTemporary = isNewClone || OperatingSystem.IsWindows() && GameData.StartsWith(Path.GetTempPath(), StringComparison.OrdinalIgnoreCase);
        string shared = canWrite && (HasSaves(GameData) || !HasSaves(user) && !Environment.IsPrivilegedProcess && !isTemporary) ? GameData : user;

        // Beside a game for everybody may lie what somebody has begun as administrator. The player misses only what is newer than his own.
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
            // One can play without it. Whoever wants to write there fails and says what is lost.
        }

        return folder;
    }

    private sealed record Folders(string Saves, string Mods, string User, string Screenshots, string? LockedSaves = null, bool AreLockedNewer = false);
}
