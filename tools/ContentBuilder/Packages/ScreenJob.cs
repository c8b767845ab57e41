using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Builds the bundle through which the game loads a screen. The markup is compiled into the program, so the bundle only holds its address.
/// For a canvas screen, it also holds a scene object with a <c>UiCanvas</c> that shows the markup.
/// </summary>
/// <param name="key">As in "garage_ui.udoc" or "tankuisystem.ui".</param>
/// <param name="isCanvas">Whether the screen belongs to a <c>CanvasGameComponent</c>, and not to a <c>UIGameComponent</c>.</param>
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
