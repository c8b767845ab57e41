using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the reference of the script API, for the developers' tools in the game.</summary>
public sealed class LuaApiJob : ContentJob
{
    public override string Name => "data/lua-api";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => LuaApiReader.CommentFiles;
    public override float TypicalSeconds => 0.5f;

    public override void Build(JobOutput output) => output.Write("data/LuaApiDoc.json", RecordJson.WriteBytes(LuaApiReader.Read()));
}

/// <summary>"lua-api": writes the page for modders.</summary>
public static class LuaApiCommand
{
    public static int Run(CommandLine line)
    {
        string page = line.Word(0, "docs/lua-api.md");
        File.WriteAllText(page, LuaApiPage.Write(LuaApiReader.Read()));
        Console.WriteLine(Path.GetFullPath(page));
        return 0;
    }
}
