/*
 * Checks each Lua script, copies it below the target folder and finally writes an index of all
 * their paths. The first script with a problem stops the job before the index is written.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.ContentBuilder;

/// <summary>The game's own scripts, with the index by which the game finds them.</summary>
public sealed class LuaProjectJob(string folder) : ContentJob
{
    private const string Target = "builtin/HotFix-Android", Project = "LuaProject";

    public override string Name => "data/scripts";
    public override int Version => 1;
    /// <summary>
    /// The folder is listed anew at each access. Build pairs two such listings by position, so the
    /// fixed order matters.
    /// </summary>
    public override IReadOnlyList<string> Inputs => [.. Directory.EnumerateFiles(folder, "*.lua", SearchOption.AllDirectories).Order(StringComparer.Ordinal)];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        // Forward slashes keep the index the same on Windows and elsewhere. These paths leave out
        // the target folder.
        string[] paths = [.. Inputs.Select(file => $"{Project}/{Path.GetRelativePath(folder, file).Replace('\\', '/')}")];
        using var host = new LuaHost();
        foreach ((string file, string path) in Inputs.Zip(paths))
        {
            byte[] text = File.ReadAllBytes(file);
            if (host.Check(text, Path.GetFileName(file)) is { } problem)
                throw new ContentException(problem, file);
            output.Write($"{Target}/{path}", text);
        }
        output.Write($"{Target}/lua_files.json", RecordJson.WriteBytes(new AssetBundleManager.LuaFilesIndex { files = paths }, indented: true));
    }
}
