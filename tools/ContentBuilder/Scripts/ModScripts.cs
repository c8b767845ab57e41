using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A behaviour on a vehicle.</summary>
/// <param name="Script">"beacon" for the file scripts/beacon.lua beside the folder of the vehicles.</param>
/// <param name="On">"hull", "gun" or "turret".</param>
/// <param name="Values">Fields that this use of the script gets.</param>
public sealed record ScriptFile(string Script, string On = "hull", Dictionary<string, string>? Values = null);

/// <summary>The behaviour scripts that the vehicles of a folder can name.</summary>
public sealed class ModScripts(string vehicle)
{
    private readonly string _folder = Path.GetFullPath(Path.Combine(Path.GetDirectoryName(vehicle)!, "..", "scripts"));
    private readonly Dictionary<string, LuaBehaviorScript> _known = [];

    public IReadOnlyList<string> Files => Directory.Exists(_folder) ? [.. Directory.EnumerateFiles(_folder, "*.lua").Order(StringComparer.Ordinal)] : [];

    /// <summary>The records of all scripts on a part of the vehicle.</summary>
    public InstanceLuaBehaviorConfig[] On(string part, IEnumerable<ScriptFile> uses) =>
    [
        .. uses.Where(use => use.On == part).Select(use => new InstanceLuaBehaviorConfig { luaBehavior = Find(use.Script), instanceLuaProperty = PropertyOf(use.Values) })
    ];

    /// <summary>The component that runs a script on a node of a model.</summary>
    public JsonObject Component(string script, BundleBuilder bundle)
    {
        JsonObject text = bundle.Add($"{script}.lua", Find(script).script!.Content);
        JsonObject record = bundle.Add($"{script}.json", new JsonObject { ["$type"] = nameof(LuaBehaviorScript), ["script"] = text });
        return new JsonObject { ["luaBehavior"] = record };
    }

    /// <summary>The game's own drive for hovercraft. Each hovercraft has a copy, since packages share no bundles.</summary>
    public static LuaControllableVehicleScript HoverDrive()
    {
        using Stream text = typeof(ModScripts).Assembly.GetManifestResourceStream("hover.lua")!;
        var bytes = new byte[text.Length];
        text.ReadExactly(bytes);
        return new LuaControllableVehicleScript { Name = "hover", script = new FileAsset(bytes) { Name = "hover" } };
    }

    private static LuaProperty PropertyOf(Dictionary<string, string>? values) =>
        new() { values = [.. (values ?? []).Select(static value => new LuaProperty.Value { name = value.Key, value = value.Value })] };

    private LuaBehaviorScript Find(string name)
    {
        if (_known.TryGetValue(name, out LuaBehaviorScript? known))
            return known;

        string file = Path.Combine(_folder, $"{name}.lua");
        if (!File.Exists(file))
            throw new ContentException($"The vehicle has the script '{name}', but there is no file {file}.");
        byte[] text = File.ReadAllBytes(file);
        PackedScriptJob.Check(text, file);
        return _known[name] = new LuaBehaviorScript { Name = name, script = new FileAsset(text) { Name = name } };
    }
}
