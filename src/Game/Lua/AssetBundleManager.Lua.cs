namespace Vantrel.Core.AssetSystem;

/// <summary>The folders of scripts: the game's own project, and those of mods. All share one interpreter.</summary>
public sealed partial class AssetBundleManager
{
    private const string BuiltInTarget = "HotFix-Android", BuiltInProject = "LuaProject";

    /// <summary>The folders that are searched for scripts, in this order.</summary>
    private static readonly string[] UserFolders = ["user/mode", "user/common", "user/lib"];

    /// <summary>Minimum seconds between two reloads by a script, since each takes the game a moment.</summary>
    private const double BetweenReloads = 5;

    /// <summary>Disabled mods, and when they were disabled. A reload enables them only if their files have changed since that time.</summary>
    private static readonly Dictionary<LuaMod, DateTime> DisabledMods = [];

    private static LuaHost? _luaEnv;
    private static bool _isReloadWanted;
    private static double _nextReload;

    /// <summary>The interpreter for all scripts.</summary>
    [NotForLua]
    public static LuaHost LuaEnv => _luaEnv ??= LuaBridgeManager.CreateState();

    /// <summary>Whether the main files have run. Later scripts are mounted as they arrive.</summary>
    [NotForLua]
    public static bool IsMainLuaEnvLoaded { get; private set; }

    [NotForLua]
    public static Action? OnMainLuaEnvLoaded { get; set; }

    /// <summary>Scripts that have not run yet.</summary>
    [NotForLua]
    public static List<LuaEnvInfo> LuaEnvInfos { get; } = [];
    [NotForLua]
    public static List<LuaEnvInfo> ExecuteLuaEnvInfos { get; } = [];

    /// <summary>Reads the game's own scripts, which are listed in an index. Unreadable files are left out.</summary>
    [NotForLua]
    public static async Task<Dictionary<string, byte[]>> AsyncLoadPreloadedLuaFiles(string target, string luaRootFolder)
    {
        string root = $"{GamePaths.GameData}/{ResourceConsts.INDEXED_DIR}/{target}", uri = $"{root}/lua_files.json";
        if (await ReadStreamingAssetTextStatic(uri) is not { Length: > 0 } text)
        {
            ResourceLog.Error($"Preloaded Lua index missing at {uri}");
            return [];
        }

        LuaFilesIndex index;
        try
        {
            index = RecordJson.Read<LuaFilesIndex>(text) ?? new LuaFilesIndex();
        }
        catch (BadDataException e)
        {
            ResourceLog.Error($"Failed to parse {uri}: {e.Message}");
            return [];
        }

        string prefix = luaRootFolder.TrimEnd('/') + "/";
        var files = new Dictionary<string, byte[]>(index.files.Length, StringComparer.Ordinal);
        foreach (string path in index.files)
        {
            if (await ReadStreamingAssetBytesStatic($"{root}/{path}") is { } bytes)
                files[path.StartsWith(prefix, StringComparison.Ordinal) ? path[prefix.Length..] : path] = bytes;
        }
        return files;
    }

    /// <summary>Registers a folder of scripts, to run together with the others.</summary>
    [NotForLua]
    public static void CreateLuaEnv(DirectoryInfo luaPath, string mainLuaFile, int priority, LuaMod? mod = null)
    {
        ResourceLog.Log($"CreateLuaEnv {luaPath} Exec {mainLuaFile}");
        LuaEnvInfos.Add(new LuaEnvInfo { luaPath = luaPath, mainLuaFile = mainLuaFile, priority = priority, Mod = mod ?? new LuaMod(luaPath.Name) });
    }

    /// <summary>Registers scripts that have already been read, to run together with the others.</summary>
    [NotForLua]
    public static void CreateLuaEnv(IReadOnlyDictionary<string, byte[]> preloadedFiles, string mainLuaFile, int priority, string? label)
    {
        ResourceLog.Log($"CreateLuaEnv (preloaded) files={preloadedFiles.Count} main={mainLuaFile} label={label}");
        LuaEnvInfos.Add(new LuaEnvInfo { preloadedFiles = preloadedFiles, mainLuaFile = mainLuaFile, priority = priority, label = label, Mod = new LuaMod(label ?? "(preloaded)") });
    }

    /// <summary>Registers the packages in folders of scripts.</summary>
    [NotForLua]
    public static async Task LoadLuaEnvResources()
    {
        foreach (DirectoryInfo folder in LuaEnvInfos.Select(static env => env.luaPath).OfType<DirectoryInfo>().ToArray())
        {
            if (!Directory.Exists(folder.FullName))
            {
                ResourceLog.Error($"HotFixEnv is not created. Failed to load from {folder.FullName}");
                continue;
            }

            var resources = new DirectoryInfo(GetResFolder(folder) + "default");
            if (!resources.Exists)
                continue;

            ResourceLog.Log($"HotFixEnv is created. Load default hotfix assets from {resources.FullName}");
            DirectoryInfo[] packages = resources.GetDirectories();
            await RegisterNestedExternalPackagesAsync(packages);
            BuiltInBundles.AddRange(packages.Where(static package => package.EnumerateFiles().Any()).Select(static package => package.Name));
            if (ConfigManager.IsValid)
            {
                ConfigManager.Instance.AddFolder(resources);
                ConfigManager.Instance.Reload(isFullReload: false);
            }
        }
        RegisterBuiltInPackagesWithConfig();
    }

    /// <summary>Runs the waiting scripts once. If one fails, the others still run.</summary>
    [NotForLua]
    public static void RunLuaEnvs()
    {
        // Run each main file once, even if a reinstalled package has registered its folder twice.
        LuaEnvInfo[] waiting = [.. LuaEnvInfos.DistinctBy(static env => (env.Label, env.mainLuaFile)).OrderBy(static env => env.priority)];
        LuaEnvInfos.Clear();
        ExecuteLuaEnvInfos.AddRange(waiting);
        HashSet<string> mods = [.. waiting.Select(static env => env.Mod.Name), .. AssetSys.Packages?.GetResolvedViews().Select(LuaMod.NameOf) ?? []];
        CommonDataManager.Instance.ReleaseOrphans(mods.Contains);
        foreach (LuaEnvInfo env in waiting)
        {
            try
            {
                RunLuaEnv(env);
            }
            catch (LuaException)
            {
                // Any error has already been reported. The other scripts continue.
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                LuaBridgeManager.Report(env.Mod.Begin(), e.Message);
            }
        }

        IsMainLuaEnvLoaded = true;
        LuaScriptableModManager.Instance.MountWaiting();
        OnMainLuaEnvLoaded?.Invoke();
        LuaScriptableModManager.Instance.RunCommons();
    }

    /// <summary>Ends all scripts and starts them afresh: within some seconds, or after the game mode if one runs.</summary>
    public static void ReloadEnv() => _isReloadWanted = true;

    /// <summary>Notes that a script of the mod was switched off, so that a reload does not start the unchanged mod again.</summary>
    [NotForLua]
    public static void DisableMod(LuaMod? mod)
    {
        if (mod is not null)
            DisabledMods[mod] = DateTime.UtcNow;
    }

    /// <summary>Whether the mod stays disabled. If so, tells the player.</summary>
    /// <param name="mod">The mod whose scripts are about to run.</param>
    /// <param name="folder">The folder of the scripts; null for those in a package.</param>
    internal static bool IsDisabled(LuaMod mod, DirectoryInfo? folder)
    {
        if (!DisabledMods.TryGetValue(mod, out DateTime since))
            return false;
        if (folder is { Exists: true } && FileTree.Below(folder).Any(file => PackageFiles.Matches("*.lua", file.Name) && file.LastWriteTimeUtc > since))
        {
            DisabledMods.Remove(mod);
            return false;
        }

        LuaBridgeManager.Report(mod.Begin(), "It was switched off and has not been changed since, so it does not run again.");
        return true;
    }

    protected override void OnFrame(float dt)
    {
        _luaEnv?.Tick();
        if (!_isReloadWanted || GameModeManager.HasActiveGameMode || GameTime.RealNow < _nextReload)
            return;

        _nextReload = GameTime.RealNow + BetweenReloads;
        ReloadNow();
    }

    protected override void OnApplicationWillQuit()
    {
        EndScripts();
        DisabledMods.Clear();
        _nextReload = 0;
        base.OnApplicationWillQuit();
    }

    private static void ReloadNow()
    {
        EndScripts();
        LuaBridgeManager.ForgetErrors();
        LuaEnvInfos.AddRange(ExecuteLuaEnvInfos);
        ExecuteLuaEnvInfos.Clear();
        LuaScriptableModManager.Instance.MountPackagedAgain();
        RunLuaEnvs();
    }

    private static void EndScripts()
    {
        _isReloadWanted = false;
        IsMainLuaEnvLoaded = false;
        OnMainLuaEnvLoaded = null;
        if (LuaScriptableModManager.IsValid)
            LuaScriptableModManager.Instance.Clear();
        _luaEnv?.Dispose();
        _luaEnv = null;
    }

    private static void RunLuaEnv(LuaEnvInfo env)
    {
        ResourceLog.Log(env.preloadedFiles is { } files ? $"RunPreloadedLuaEnv {env.Label} files={files.Count} main={env.mainLuaFile}" : $"RunLuaEnvs {env.Label} Exec {env.mainLuaFile}");
        if (env.luaPath is { } folder && !Directory.Exists(folder.FullName))
        {
            ResourceLog.Error($"Lua path not found for {folder.FullName}");
            return;
        }

        // Never disable the game's own scripts: no others work without them.
        if (env.luaPath is not null && IsDisabled(env.Mod, env.luaPath))
            return;

        // The game's own project uses the global table, where all other scripts find its definitions.
        LuaGlobals? globals = env.preloadedFiles is null ? LuaEnv.CreateGlobals() : null;
        LuaEnv.AddLoader(name => env.Read(name.Replace('.', '/') + ".lua") is { } module
            ? new LuaSource(System.Text.Encoding.UTF8.GetBytes(module), name.Replace('.', '/') + ".lua", globals) : null);

        try
        {
            // An entry may name its main file without an extension.
            string? path = Array.Find([env.mainLuaFile, env.mainLuaFile + ".lua"], name => env.Read(name) is not null);
            if (path is not null)
                LuaEnv.Run(env.Read(path)!, path, globals, env.Mod.Begin());
            else
                LuaBridgeManager.Report(env.Mod.Begin(), $"Failed to exec {env.mainLuaFile}: there is no such file beside the entry");
        }
        finally
        {
            MountUserScripts(env, globals);
        }
    }

    private static void MountUserScripts(LuaEnvInfo env, LuaGlobals? globals)
    {
        foreach (string folder in UserFolders)
        {
            foreach (string path in env.ScriptsIn(folder))
            {
                if (env.Read(path) is not { } text)
                    continue;
                if (LuaScriptParser.TryParseFromText(text, path, out LuaScript? script))
                {
                    ResourceLog.Log($"Parse {path}");
                    LuaScriptableModManager.Instance.TryMount($"{env.Label}/{path}", script with { Mod = env.Mod, Globals = globals });
                }
                else
                    LuaBridgeManager.Report(env.Mod.Begin(), $"{path} Failed to parse definition. Please ensure Common() define or other define is in script");
            }
        }

        if (env.luaPath is not null)
            CreateUserFolders(env.luaPath);
    }

    /// <summary>Creates the folders in which modders put their scripts. Failures are ignored.</summary>
    private static void CreateUserFolders(DirectoryInfo project)
    {
        try
        {
            foreach (string folder in UserFolders)
                project.CreateSubdirectory(folder);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Log($"No folders for scripts in {project.FullName}: {e.Message}");
        }
    }

    /// <summary>Lists the files of the game's own project.</summary>
    public sealed class LuaFilesIndex
    {
        public string[] files = [];
    }
}
