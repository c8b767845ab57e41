/*
 * Creates the materials of a model once, then builds a new tree of scene objects from its nodes at
 * each request; these copies share the materials, which live until the import is disposed of.
 */
namespace Vantrel.Core.AssetSystem;

/// <summary>An imported model that can be instantiated any number of times. The <see cref="GltfManager"/> owns it.</summary>
public sealed class GltfImport(ImportedModel model, GltfVehicleMaterialGenerator generator) : IDisposable
{
    /// <summary>
    /// Keeps the order of the model's materials, since nodes refer to them by index.
    /// </summary>
    private readonly List<Material> _materials = [.. model.Materials.Select(generator.GenerateMaterial)];

    public IReadOnlyList<Material> Materials => _materials;

    /// <inheritdoc cref="ImportedModel.Pixels"/>
    public long Pixels => model.Pixels;

    public void InstantiateMainScene(Transform parent)
    {
        foreach (GlbNode root in model.Roots)
            Place(root, parent);
    }

    /// <summary>
    /// Masks merged for the materials stay: GltfManager.AsyncClear disposes of them once their
    /// source textures are gone.
    /// </summary>
    public void Dispose()
    {
        AssetShaderManager.DestroyOwnedMaterials(_materials);
        foreach (IDisposable part in model.Textures.Concat<IDisposable>(model.Meshes))
            part.Dispose();
    }

    private void Place(GlbNode node, Transform parent)
    {
        SceneObject placed = Scene.Create(node.Name, parent);
        placed.Transform.SetLocalPose(node.Position, node.Rotation);
        placed.Transform.LocalScale = node.Scale;
        if (node.Mesh is { } mesh)
        {
            // An index outside the list gives the default material: with two materials, 1 takes
            // the second, while -1 or 2 falls back.
            Material[] materials = Array.ConvertAll(node.Materials, number => _materials.ElementAtOrDefault(number) ?? generator.DefaultMaterial);
            placed.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Materials) = (mesh, materials));
        }

        foreach (GlbNode child in node.Children)
            Place(child, placed.Transform);
    }
}
