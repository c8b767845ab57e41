using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Connects scripts with the game: creates the interpreter, and reports the scripts' output and errors.</summary>
public sealed class LuaBridgeManager : IManager<LuaBridgeManager>
{
    /// <summary>Limit of reported errors: enough to repair a mod, while a mod that fails in ever new ways cannot fill the log.</summary>
    private const int MaxErrorsPerMod = 100;

    /// <summary>Limit of printed lines, since a script may print in every frame.</summary>
    private const int MaxPrintedLines = 1000;

    private static readonly Dictionary<string, List<LuaScriptError>> ReportedErrors = [];

    /// <summary>If true, no script of a mod runs until the game ends.</summary>
    public bool AreModsSuspended { get; set; }

    /// <summary>Creates an interpreter with all classes of the scripting API.</summary>
    public static LuaHost CreateState()
    {
        var host = new LuaHost { SecondsPerWindow = SceneHost.OnThisThread is { IsStepped: false } ? LuaHost.TimeQuotaWindow * 0.6 : double.PositiveInfinity };
        host.OpenTypes(typeof(LuaHost).Assembly);
        host.OpenTypes(typeof(LuaBridgeManager).Assembly);
        host.Failed += Report;
        host.Proposed += static (what, change) => PlayerConfirmation.Ask(LocalizationManager.Format("ChangeNamed", LocalizationManager.Get(what)), change);
        host.SwitchedOff += static owner => AssetBundleManager.DisableMod((owner as LuaModOwner)?.From);

        // Use the engine's log, which is always recorded, so that modders find the output.
        int printed = 0;
        host.Printed += line =>
        {
            if (printed < MaxPrintedLines)
                EngineLog.Info(++printed < MaxPrintedLines ? line : "Scripts have printed too much. The rest stays out of the log");
        };
        return host;
    }

    /// <summary>Reports an error to the log and the mod hub, unless this mod has already had the same one, or too many.</summary>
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

    /// <summary>Forgets all reported errors, so that those which still occur after a restart of the scripts are reported again.</summary>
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
