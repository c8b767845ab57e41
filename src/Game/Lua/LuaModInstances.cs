namespace Vantrel.Core;

/// <summary>The information that common scripts and game modes provide.</summary>
public interface ILuaBase
{
    string modName { get; }
    string author { get; }
    string description { get; }

    /// <summary>Whether the script is not ready for players. The menu does not list it then.</summary>
    bool isPreview { get; }

    /// <summary>The table that the script returns.</summary>
    LuaTable luaClass { get; }
}

/// <summary>A game mode that a script defines.</summary>
public interface ILuaGameMode : ILuaBase
{
    /// <summary>The run that owns the current battle; null outside a battle. It has ended if the script was disabled.</summary>
    LuaOwner? Run { get; }

    /// <returns>False if the script has failed or is suspended.</returns>
    bool OnStartMode();
    void OnUpdated();
    void OnExitMode();
    bool IsEnableMinimap();

    /// <param name="language">Code of the language, as in "DE".</param>
    string GetGameModeName(string language);
}

public abstract class LuaModInstance : ILuaBase
{
    /// <exception cref="LuaException">The script has failed, which has been reported.</exception>
    protected LuaModInstance(LuaScript script)
    {
        Script = script;
        Mounted = script.Mod.Begin();
        try
        {
            luaClass = script.Run(Mounted);
        }
        catch (LuaException)
        {
            Mounted.End();   // also removes everything that the script has registered so far
            throw;
        }
        luaClass.Owner = Mounted;
        modName = Text(nameof(modName)) is { Length: > 0 } name ? name : Path.GetFileNameWithoutExtension(script.Path);
        author = Text(nameof(author));
        description = Text(nameof(description));
        isPreview = luaClass.Get<object>(nameof(isPreview)) is true;
    }

    public string modName { get; }
    public string author { get; }
    public string description { get; }
    public bool isPreview { get; }
    public LuaTable luaClass { get; }

    protected LuaScript Script { get; }

    /// <summary>The script's run from its mounting until it is unmounted.</summary>
    protected LuaModOwner Mounted { get; }

    /// <summary>Ends the script.</summary>
    internal virtual void Unmount() => Mounted.End();

    private string Text(string field) => luaClass.Get<object>(field) as string ?? "";
}

/// <summary>A common script, which runs independently of game modes.</summary>
public sealed class LuaCommonInstance(LuaScript script) : LuaModInstance(script)
{
    private bool _isStarted;

    /// <summary>Starts the script. Does nothing the second time.</summary>
    internal void Start()
    {
        if (_isStarted)
            return;
        _isStarted = true;
        luaClass.Call("OnStarted");
    }

    internal void Update(float dt)
    {
        if (_isStarted)
            luaClass.Call("OnUpdated", dt);
    }

    internal override void Unmount()
    {
        if (_isStarted)
            luaClass.Call("OnDispose");
        base.Unmount();
    }
}

/// <summary>A game mode. Its table is kept from one battle to the next.</summary>
public sealed class LuaGameModeInstance(LuaScript script) : LuaModInstance(script), ILuaGameMode
{
    public LuaOwner? Run { get; private set; }

    public bool OnStartMode()
    {
        AssetBundleManager.LuaEnv.Seed(Rand.Game.Next());
        luaClass.Owner = Run = Script.Mod.Begin();
        return luaClass.Call(nameof(OnStartMode));
    }

    public void OnUpdated() => luaClass.Call(nameof(OnUpdated));

    public void OnExitMode()
    {
        luaClass.Call(nameof(OnExitMode));
        Run?.End();
        Run = null;
        luaClass.Owner = Mounted;

        // Collect garbage now: scripts may hold the last references to vehicles and maps.
        if (luaClass.IsAlive)
            AssetBundleManager.LuaEnv.CollectGarbage();
    }

    public bool IsEnableMinimap() => luaClass.Ask(nameof(IsEnableMinimap), otherwise: false);

    public string GetGameModeName(string language) => luaClass.Ask(nameof(GetGameModeName), language, modName);

    internal override void Unmount()
    {
        Run?.End();
        base.Unmount();
    }
}
