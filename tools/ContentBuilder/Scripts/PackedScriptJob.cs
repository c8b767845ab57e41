using System.Text;
using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes a bundle of a script that runs by itself: "*.luacommon" or "*.luagamemode", depending on its marker.</summary>
public sealed class PackedScriptJob(string file) : ContentJob
{
    public const string Common = ".luacommon", GameMode = ".luagamemode";

    private readonly string _name = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"scripts/{Path.GetFileName(Path.GetDirectoryName(file))}/{_name}";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.1f;

    /// <summary>Compiles a script, so that no player has to find a mistake in its text.</summary>
    public static void Check(byte[] text, string file)
    {
        using var host = new LuaHost();
        if (host.Check(text, Path.GetFileName(file)) is { } problem)
            throw new ContentException(problem, file);
    }

    public override void Build(JobOutput output)
    {
        byte[] text = File.ReadAllBytes(file);
        Check(text, file);
        (string Ending, string Type) kind = LuaScriptParser.TryParseFromText(Encoding.UTF8.GetString(text), file, out LuaScript? script) ? script.Kind switch
        {
            LuaScriptKind.Common => (Common, nameof(LuaCommonInstanceData)),
            LuaScriptKind.GameMode => (GameMode, nameof(LuaGameModeInstanceData)),
            _ => default
        } : default;
        if (kind.Ending is null)
            throw new ContentException("Only scripts with Common() or GameMode() run by themselves.", file);

        const string main = "script.json";
        var bundle = new BundleBuilder(main);
        bundle.Add(main, new JsonObject { ["$type"] = kind.Type, ["script"] = bundle.Add($"{_name}.lua", text) });
        output.Write($"{Name}{kind.Ending}", bundle.ToBytes());
    }
}
