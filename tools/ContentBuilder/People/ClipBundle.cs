using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Puts clips of people into a bundle, and lets its records refer to them.</summary>
public static class ClipBundle
{
    private const string File = "clips.glb";

    public static void Add(BundleBuilder bundle, IEnumerable<AnimationClip> clips) =>
        bundle.Add(File, GlbWriter.Write(new GlbModel { Roots = [Skeleton.Nodes(1 / Skeleton.HipHeight)[0]], Clips = [.. clips] }));

    public static string ReferenceTo(AnimationClip clip) => $"#{File}/{clip.Name}";

    /// <summary>Packs a controller and all clips that it plays.</summary>
    public static byte[] Pack(AnimatorController controller)
    {
        var bundle = new BundleBuilder($"{controller.Name}.json");
        Add(bundle, controller.Layers.SelectMany(layer => layer.States)
            .SelectMany(state => state.Blend.Select(point => point.Clip).Append(state.Clip)).OfType<AnimationClip>().Distinct());
        bundle.Add($"{controller.Name}.json", RecordJson.WriteBytes(controller, referenceTo: static thing => ReferenceTo((AnimationClip)thing)));
        return bundle.ToBytes();
    }
}
