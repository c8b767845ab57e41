namespace Vantrel.Core;

public enum LuaScriptKind { Behavior, Common, Lib, GameMode, Vehicle }

/// <summary>The text of a script, and what is needed to run it.</summary>
/// <param name="Path">Its path in error messages.</param>
public sealed record LuaScript(LuaScriptKind Kind, string Text, string Path)
{
    public LuaMod Mod { get; init; } = new("");

    /// <summary>The script's global table. Null creates a separate one.</summary>
    public LuaGlobals? Globals { get; init; }

    /// <summary>Runs the script once, and returns its table.</summary>
    /// <exception cref="LuaException">The script has not returned a table.</exception>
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

/// <summary>Determines the kind of a script by a marker in its text.</summary>
public static class LuaScriptParser
{
    // A marker counts anywhere in the text, even in a comment. If there are several, the first one in this list decides.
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
