namespace Vantrel.Core.FPS;

/// <summary>Makes a soldier and his weapons transparent, as when the camera is too close behind him.</summary>
public sealed class ArmyBodyFade
{
    private static readonly ShaderProperty Alpha = ShaderProperty.Id("_Alpha");

    private readonly List<ShaderValues> _looks = [];

    public static ArmyBodyFade Of(SceneObject model)
    {
        List<SceneComponent> parts = model.Collect<SceneComponent>(inactive: true);
        var fade = new ArmyBodyFade();
        fade._looks.AddRange(parts.OfType<SkinnedMeshRenderer>().Select(static skin => skin.Overrides));
        fade._looks.AddRange(parts.OfType<MeshRenderer>().Select(static part => part.Overrides));
        return fade;
    }

    public void Set(float alpha)
    {
        // Set no value on a soldier who has never faded: without own values, he is drawn in one batch with other soldiers.
        foreach (ShaderValues look in _looks)
        {
            if (alpha < 1 || look.TryGet(Alpha, out Vector4 _))
                look.Set(Alpha, alpha);
        }
    }
}
