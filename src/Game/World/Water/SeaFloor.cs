namespace Vantrel.Core;

/// <summary>
/// Tells the sea's shader how deep the water is around its object. Without it the lowest tier, which does not look at what lies
/// behind the surface, would know of no shallows and no surf.
/// </summary>
public sealed class SeaFloor : SceneComponent
{
    /// <summary>All below this looks alike. Down to the second, depths are known more exactly.</summary>
    public const float MaxDepth = 24, Shallow = 4;

    private static readonly ShaderProperty Depths = ShaderProperty.Id("_SeaFloor"), Area = ShaderProperty.Id("_SeaFloorArea");

    /// <summary>Red is the depth down to <see cref="Shallow"/>, green down to <see cref="MaxDepth"/>.</summary>
    public Texture? depths;

    /// <summary>The side of the square that it covers.</summary>
    public float size = 1000;

    protected override void OnEnabled()
    {
        ShaderGlobals.SetTexture(Depths, depths);
        ShaderGlobals.Set(Area, new Vector4(Transform.Position.X, Transform.Position.Z, 1 / size, MaxDepth));
    }

    protected override void OnDisabled()
    {
        ShaderGlobals.SetTexture(Depths, null);
        ShaderGlobals.Set(Area, Vector4.Zero);
    }
}
