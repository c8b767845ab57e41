using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Connects scripts with the game: what they can reach, and where their output and mistakes go.</summary>
public sealed class LuaBridgeManager : IManager<LuaBridgeManager>
{
    /// <summary>Enough to mend a mod. One that makes up ever new mistakes fills no log.</summary>
    private const int MaxErrorsPerMod = 100;

    /// <summary>A script may print in every frame.</summary>
    private const int MaxPrintedLines = 1000;

    private static readonly Dictionary<string, List<LuaScriptError>> ReportedErrors = [];

    /// <summary>Until the game ends, no script of a mod runs.</summary>
    public bool AreModsSuspended { get; set; }

    /// <summary>An interpreter that knows all classes opened to scripts.</summary>
    public static LuaHost CreateState()
    {
        var host = new LuaHost { SecondsPerWindow = SceneHost.OnThisThread is { IsStepped: false } ? LuaHost.TimeQuotaWindow * 0.6 : double.PositiveInfinity };
        host.OpenTypes(typeof(LuaHost).Assembly);
        host.OpenTypes(typeof(LuaBridgeManager).Assembly);
        host.Failed += Report;
        host.Proposed += static (what, change) => PlayerConfirmation.Ask(LocalizationManager.Format("ChangeNamed", LocalizationManager.Get(what)), change);
        host.SwitchedOff += static owner => AssetBundleManager.DisableMod((owner as LuaModOwner)?.From);

        // Whoever writes a mod finds it in the log without having to ask for more of it.
        int printed = 0;
        host.Printed += line =>
        {
            if (printed < MaxPrintedLines)
                EngineLog.Info(++printed < MaxPrintedLines ? line : "Scripts have printed too much. The rest stays out of the log");
        };
        return host;
    }

    /// <summary>Tells the log and the mod hub, once, however often a script makes the same mistake.</summary>
    public static void Report(LuaOwner owner, string message)
    {
        LuaMod mod = (owner as LuaModOwner)?.From ?? new LuaMod(owner.Mod);
        string[] lines = message.Split('\n', 2);
        if (!ReportedErrors.TryGetValue(mod.Name, out List<LuaScriptError>? told))
            ReportedErrors.Add(mod.Name, told = []);
        if (told.Count >= MaxErrorsPerMod || told.Exists(error => error.Message == lines[0]))
            return;

        told.Add(new LuaScriptError(mod, lines[0]));
        ModErrors.Report(told[^1]);
        if (lines.Length > 1)
            GameLog.Info(LogModule.System, $"{mod.Name}: {message}");
    }

    /// <summary>All scripts begin anew. Whoever has mended one sees what is left.</summary>
    internal static void ForgetErrors()
    {
        ModErrorMgr.Instance.Forget(ReportedErrors.Values.SelectMany(static errors => errors));
        ReportedErrors.Clear();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        ReportedErrors.Clear();
    }
}
