using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Connects scripts with the game: what they can reach, and where their output and mistakes go.</summary>
public sealed class LuaBridgeManager : IManager<LuaBridgeManager>
{
    private static readonly HashSet<string> Told = [];

    /// <summary>An interpreter that knows all classes opened to scripts.</summary>
    public static LuaHost CreateState()
    {
        var host = new LuaHost();
        host.OpenTypes(typeof(LuaHost).Assembly);
        host.OpenTypes(typeof(LuaBridgeManager).Assembly);
        host.Failed += Report;
        host.Printed += static line => GameLog.Info(LogModule.System, line);
        return host;
    }

    /// <summary>Tells the log and the mod hub, once, however often a script makes the same mistake.</summary>
    public static void Report(LuaOwner owner, string message)
    {
        LuaMod mod = (owner as LuaModRun)?.From ?? new LuaMod(owner.Mod);
        string[] lines = message.Split('\n', 2);
        if (!Told.Add($"{mod.Name}: {lines[0]}"))
            return;

        ModErrors.Report(new LuaScriptError(mod, lines[0]));
        if (lines.Length > 1)
            GameLog.Info(LogModule.System, $"{mod.Name}: {message}");
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Told.Clear();
    }
}
