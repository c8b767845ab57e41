namespace Vantrel.Core;

public enum LuaScriptKind { Behavior, Common, Lib, GameMode, Vehicle }

/// <summary>A script that has not run yet.</summary>
/// <param name="Path">What errors call it.</param>
public sealed record LuaScript(LuaScriptKind Kind, string Text, string Path)
{
    public LuaMod Mod { get; init; } = new("");

    /// <summary>Null gives it names of its own.</summary>
    public LuaGlobals? Globals { get; init; }

    /// <summary>Runs it once, for the table that it returns.</summary>
    /// <exception cref="LuaException">It fails, which has been reported, or returns something else.</exception>
    public LuaTable Run(LuaOwner owner)
    {
        LuaHost host = AssetBundleManager.LuaEnv;
        if (host.Run(Text, Path, Globals ?? host.CreateGlobals(), owner) is LuaTable table)
            return table;

        string problem = $"{Path}: the script returns no table; end it with 'return M'";
        LuaBridgeManager.Report(owner, problem);
        throw new LuaException(problem);
    }
}

/// <summary>Tells what a script is for by the marker that it calls.</summary>
public static class LuaScriptParser
{
    // A marker counts wherever it stands, even in a comment, and the first of these decides.
    private static readonly (string Marker, LuaScriptKind Kind)[] Markers =
    [
        ("Behavior()", LuaScriptKind.Behavior), ("Common()", LuaScriptKind.Common), ("Lib()", LuaScriptKind.Lib),
        ("GameMode()", LuaScriptKind.GameMode), ("Vehicle()", LuaScriptKind.Vehicle)
    ];

    public static bool TryParse(string filePath, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out LuaScript? script)
    {
        script = null;
        try
        {
            return TryParseFromText(File.ReadAllText(filePath), filePath, out script);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"{filePath} cannot be read: {e.Message}");
            return false;
        }
    }

    /// <returns>False if the text has no marker.</returns>
    public static bool TryParseFromText(string text, string displayPath, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out LuaScript? script)
    {
        int found = Array.FindIndex(Markers, entry => text.Contains(entry.Marker, StringComparison.Ordinal));
        script = found < 0 ? null : new LuaScript(Markers[found].Kind, text, displayPath);
        return script is not null;
    }
}
