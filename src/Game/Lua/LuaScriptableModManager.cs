namespace Vantrel.Core;

/// <summary>The mounted scripts: game modes to choose from, and common scripts, which run independently of them.</summary>
public sealed class LuaScriptableModManager : IManager<LuaScriptableModManager>
{
    private readonly Dictionary<string, LuaModInstance> _mounted = new(StringComparer.Ordinal);
    private readonly List<LuaCommonInstance> _commons = [];
    private readonly List<LuaGameModeInstance> _modes = [];

    /// <summary>Scripts that arrived before the interpreter was ready, or while scripts of mods were suspended.</summary>
    private readonly List<(string FileName, LuaScript Script)> _waiting = [];

    /// <summary>Scripts from bundles of packages. They are kept to be mounted again after a reload.</summary>
    private readonly Dictionary<string, LuaScript> _packaged = new(StringComparer.Ordinal);

    private bool _hasRunCommons;

    /// <summary>The mounted game modes, in the order in which they were mounted.</summary>
    public IReadOnlyList<ILuaGameMode> gameModeModList => _modes;

    /// <summary>The file names of all mounted scripts.</summary>
    internal IEnumerable<string> Mounted => _mounted.Keys;

    /// <summary>
    /// Mounts a game mode or common script: at once, or as soon as the interpreter is ready and the mod is not suspended. Replaces a script
    /// of the same file.
    /// </summary>
    public void TryMount(string fileName, LuaScript script)
    {
        if (!AssetBundleManager.IsMainLuaEnvLoaded || script.Mod.IsSuspended())
        {
            _waiting.Add((fileName, script));
            return;
        }

        try
        {
            // Libraries run when another script requires them, and behaviours on the objects that they are attached to.
            if (script.Kind == LuaScriptKind.GameMode)
                Mount(fileName, new LuaGameModeInstance(script), _modes);
            else if (script.Kind == LuaScriptKind.Common && !GameDataManager.isSupervisedVersion)
                Mount(fileName, new LuaCommonInstance(script), _commons);
        }
        catch (LuaException)
        {
            // The error has already been reported. The other scripts continue.
        }
        if (_hasRunCommons)
            RunCommons();
    }

    public void TryMount(string fileName, LuaCommonInstanceData common) => TryMount(fileName, LuaScriptKind.Common, common.script, common.GetLoadedBundleInfo());
    public void TryMount(string fileName, LuaGameModeInstanceData mode) => TryMount(fileName, LuaScriptKind.GameMode, mode.script, mode.GetLoadedBundleInfo());

    /// <summary>Drops the scripts of a removed package, so that they are not started again.</summary>
    public void Forget(LoadedBundleInfo? package)
    {
        _waiting.RemoveAll(one => one.Script.Mod.PackageGuid == package?.guid);
        foreach ((string fileName, LuaScript script) in _packaged)
        {
            if (script.Mod.PackageGuid == package?.guid)
                _packaged.Remove(fileName);
        }
    }

    /// <summary>Starts the common scripts that are not running yet.</summary>
    public void RunCommons()
    {
        _hasRunCommons = true;
        foreach (LuaCommonInstance common in _commons.ToArray())
            common.Start();
    }

    /// <summary>Ends all mounted scripts, and forgets those that wait.</summary>
    public void Clear()
    {
        foreach (LuaModInstance script in _mounted.Values)
            script.Unmount();
        _mounted.Clear();
        _commons.Clear();
        _modes.Clear();
        _waiting.Clear();
        _hasRunCommons = false;
    }

    /// <summary>Mounts the waiting scripts. Those of suspended mods go on waiting.</summary>
    internal void MountWaiting()
    {
        (string FileName, LuaScript Script)[] waiting = [.. _waiting];
        _waiting.Clear();
        foreach ((string fileName, LuaScript script) in waiting)
            TryMount(fileName, script);
    }

    /// <summary>Mounts the scripts from bundles again, after a reload.</summary>
    internal void MountPackagedAgain()
    {
        foreach ((string fileName, LuaScript script) in _packaged)
        {
            if (!AssetBundleManager.IsDisabled(script.Mod, folder: null))
                TryMount(fileName, script);
        }
    }

    protected override void OnFrame(float dt)
    {
        if (AssetBundleManager.IsMainLuaEnvLoaded && _waiting.Exists(static one => !one.Script.Mod.IsSuspended()))
            MountWaiting();

        // Do not use foreach, in case the list changes during the loop.
        for (int i = 0; i < _commons.Count; i++)
            _commons[i].Update(dt);
    }

    /// <summary>Ends the scripts before the profile is saved, since they may store data at their end.</summary>
    protected override void OnApplicationWillQuit()
    {
        Clear();
        base.OnApplicationWillQuit();
    }

    protected override void OnRemoved()
    {
        Clear();
        base.OnRemoved();
    }

    private void Mount<T>(string fileName, T script, List<T> into) where T : LuaModInstance
    {
        if (_mounted.Remove(fileName, out LuaModInstance? before))
        {
            before.Unmount();
            if (before is T same)
                into.Remove(same);
        }
        _mounted.Add(fileName, script);
        into.Add(script);
    }

    private void TryMount(string fileName, LuaScriptKind kind, FileAsset? file, LoadedBundleInfo? package)
    {
        if (file is null)
        {
            ResourceLog.Error($"{fileName} has no script");
            return;
        }
        LuaScript script = new(kind, file.Text, fileName) { Mod = LuaMod.Of(package, fileName) };
        _packaged[fileName] = script;
        TryMount(fileName, script);
    }
}
