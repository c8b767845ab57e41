using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Lets the game load a screen like all other content. The markup is compiled into the program, so the bundle only says which
/// screen it is; the bundle of a canvas screen holds the object that carries the screen.
/// </summary>
/// <param name="key">As in "garage_ui.udoc" or "tankuisystem.ui".</param>
/// <param name="isCanvas">Whether it is a canvas screen.</param>
public sealed class ScreenJob(string key, bool isCanvas) : ContentJob
{
    public override string Name => $"screens/{key}";
    public override int Version => 1;
    public override float TypicalSeconds => 0.01f;

    /// <summary>One job for each screen that the game has a controller for.</summary>
    public static IEnumerable<ScreenJob> All()
    {
        foreach (Type type in GameStart.Assemblies.SelectMany(static assembly => assembly.GetTypes())
            .Where(static type => !type.IsAbstract && type.IsSubclassOf(typeof(GameComponent))))
        {
            if (type.IsSubclassOf(typeof(UIGameComponent)))
                yield return new ScreenJob(((UIGameComponent)Activator.CreateInstance(type)!).GetLoadPath(), isCanvas: false);
            else if (type.IsSubclassOf(typeof(CanvasGameComponent)))
                yield return new ScreenJob(((CanvasGameComponent)Activator.CreateInstance(type)!).GetLoadPath(), isCanvas: true);
        }
    }

    public override void Build(JobOutput output)
    {
        string name = Path.GetFileNameWithoutExtension(key);
        var bundle = new BundleBuilder(isCanvas ? $"{name}.node.json" : $"{name}.json");
        JsonObject markup = bundle.Add($"{name}.json", new JsonObject
        {
            ["$type"] = nameof(UiMarkup),
            ["address"] = $"avares://Vantrel.Game/UI/{(isCanvas ? "Canvas" : "Documents")}/{name}.axaml"
        });
        if (isCanvas)
        {
            var canvas = new JsonObject { ["$type"] = nameof(UiCanvas), [nameof(UiCanvas.Markup)] = markup };
            bundle.Add($"{name}.node.json", new JsonObject { ["name"] = name, ["components"] = new JsonArray(canvas) });
        }

        output.Write($"BuiltInRes/core/{key}", bundle.ToBytes());
    }
}
