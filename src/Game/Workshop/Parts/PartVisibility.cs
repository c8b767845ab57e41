namespace Vantrel.Core.Data;

/// <summary>Shows or hides the renderers of a part, except those of its armour plates and modules.</summary>
internal static class PartVisibility
{
    public static void Apply(IEnumerable<MeshRenderer> renderers, bool isVisible, bool isBindComponents)
    {
        foreach (MeshRenderer renderer in renderers.Where(static renderer => renderer.Exists() && renderer.Object.Layer is not (SceneLayers.HitBoxLayer or SceneLayers.InternalHitBoxLayer)).ToArray())
        {
            if (!isBindComponents)
                renderer.Enabled = isVisible;
            else if (!isVisible)
                renderer.Remove();
        }
    }
}
