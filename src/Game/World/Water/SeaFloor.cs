namespace Vantrel.Core;

/// <summary>
/// Provides the water's depth around its object for the sea's shader. The lowest tier does not read the scene's depth, so without
/// this it would have no shallows and no surf.
/// </summary>
public sealed class SeaFloor : SceneComponent
{
    /// <summary>In metres: depths are clamped to the first value; down to the second, they are stored more precisely.</summary>
    public const float MaxDepth = 24, Shallow = 4;

    private static readonly ShaderProperty Depths = ShaderProperty.Id("_SeaFloor"), Area = ShaderProperty.Id("_SeaFloorArea");

    /// <summary>Red is the depth down to <see cref="Shallow"/>, green down to <see cref="MaxDepth"/>.</summary>
    public Texture? depths;

    /// <summary>Side of the square for which the depths are known, in metres.</summary>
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
