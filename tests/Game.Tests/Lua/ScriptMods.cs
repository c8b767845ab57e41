using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;

namespace Vantrel.Tests.Lua;

/// <summary>A home folder with scripted mods.</summary>
internal sealed class ScriptMods : IDisposable
{
    private readonly OwnHome _home = new();

    /// <summary>Puts a folder into "mods" as players do.</summary>
    /// <param name="files">Path below the mod's folder, and text.</param>
    public string Add(string name, params (string Path, string Text)[] files)
    {
        string folder = Path.Combine(_home.Mods.FullName, $"{name}-lua");
        var package = new ModPackageInfo { guid = $"guid-{name}", modName = name };
        foreach ((string path, string text) in files.Append((ModPackageInfo.FileName, System.Text.Encoding.UTF8.GetString(RecordJson.WriteBytes(package))))
            .Append(($"{name}.luaentry", """{"authorName": "Test", "baseName": "main"}""")))
        {
            string full = Path.Combine(folder, path);
            Directory.CreateDirectory(Path.GetDirectoryName(full)!);
            File.WriteAllText(full, text);
        }
        return folder;
    }

    public void Dispose() => _home.Dispose();
}
