namespace Vantrel.Engine;

/// <summary>A glTF material. The factors are multiplied with the maps.</summary>
public sealed record ImportedMaterial(string Name)
{
    public Color BaseColor { get; init; } = Color.White;
    public Texture? BaseMap { get; init; }
    public Texture? NormalMap { get; init; }
    public Texture? MetallicRoughness { get; init; }
    public Texture? Occlusion { get; init; }
    public float Metallic { get; init; } = 1;
    public float Roughness { get; init; } = 1;
    public float OcclusionStrength { get; init; } = 1;
}

/// <summary>A model from a GLB file of another program, in this game's space. The caller owns its meshes and textures.</summary>
/// <param name="Pixels">Memory of the whole model, counted in pixels: those of all images, and as many as take the memory of all else.</param>
public sealed record ImportedModel(IReadOnlyList<GlbNode> Roots, IReadOnlyList<ImportedMaterial> Materials,
    IReadOnlyList<Mesh> Meshes, IReadOnlyList<Texture> Textures, long Pixels);
