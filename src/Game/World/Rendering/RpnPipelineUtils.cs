namespace Vantrel.Core;

/// <summary>Finds renderer features by type or name, and switches them. Missing features are ignored.</summary>
public static class RpnPipelineUtils
{
    /// <summary>The renderer of the running game; null before it has started and after it has ended.</summary>
    public static RenderPipeline? Current { get; internal set; }

    public static IReadOnlyList<RenderFeature> Features => Current?.Features ?? [];

    /// <param name="typeName">A part of the name of the feature's class.</param>
    public static RenderFeature? GetRendererFeature(string typeName) =>
        Features.FirstOrDefault(feature => feature.GetType().Name.Contains(typeName, StringComparison.Ordinal));

    public static T? GetRendererFeature<T>() where T : RenderFeature => Current?.Find<T>();

    public static bool IsRendererFeatureActive(string typeName, bool defaultValue = false) => GetRendererFeature(typeName)?.Active ?? defaultValue;
    public static bool IsRendererFeatureActive<T>(bool defaultValue = false) where T : RenderFeature => GetRendererFeature<T>()?.Active ?? defaultValue;

    public static void SetRendererFeatureActive(string typeName, bool active) => GetRendererFeature(typeName)?.Active = active;
    public static void SetRendererFeatureActive<T>(bool active) where T : RenderFeature => GetRendererFeature<T>()?.Active = active;

    /// <summary>Switches every feature that has exactly this name.</summary>
    public static void SetRendererFeatureActiveByName(string featureName, bool active)
    {
        foreach (RenderFeature feature in Features)
        {
            if (feature.Name == featureName)
                feature.Active = active;
        }
    }
}
