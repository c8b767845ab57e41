namespace Vantrel.Engine;

/// <summary>A material as glTF describes it. The factors count together with the maps.</summary>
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

/// <summary>What some other program has written into a GLB file, in this game's space. Whoever has it owns its meshes and textures.</summary>
/// <param name="Pixels">Of all pictures, and as many as take the memory of all else.</param>
public sealed record ImportedModel(IReadOnlyList<GlbNode> Roots, IReadOnlyList<ImportedMaterial> Materials, IReadOnlyList<Mesh> Meshes, IReadOnlyList<Texture> Textures, long Pixels);
