namespace Vantrel.Core;

/// <summary>Lines around things that the player has chosen or is to notice.</summary>
public static class OutlineHelper
{
    private const float ThinLine = 1.25f;

    public static Outline CreateOutlineWithDefaultParams(SceneObject sceneObject, SceneComponent? renderer, Color color) => sceneObject.Add<Outline>(outline =>
    {
        (outline.Color, outline.Width) = (color, ThinLine);
        if (renderer is not null)
            outline.Targets.Add(renderer.Transform);
    });

    /// <summary>Adds renderers, up to a total of <paramref name="max"/>, and returns the total.</summary>
    /// <param name="added">Number added before.</param>
    public static int AddTargets(Outline outline, IEnumerable<SceneComponent?> renderers, int added = 0, int max = int.MaxValue)
    {
        foreach (SceneComponent? renderer in renderers)
        {
            if (added < max && renderer.Exists() && outline.Targets.Add(renderer.Transform))
                added++;
        }

        return added;
    }

    public static void ClearTargets(Outline outline) => outline.Targets.Clear();
}
