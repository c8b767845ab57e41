/*
 * Gives callers one array of materials whichever of five renderer types holds them, choosing by
 * type test. Particle systems and ribbons hold a single material, so reading them yields at most
 * one entry and writing uses only the first.
 */
namespace Vantrel.Engine;

/// <summary>Reads and replaces the materials of most kinds of renderers.</summary>
public static class MaterialSlots
{
    /// <summary>Returns a copy of the renderer's materials; empty for other components.</summary>
    public static Material[] Of(SceneComponent renderer) => renderer switch
    {
        MeshRenderer mesh => [.. mesh.Materials],
        SkinnedMeshRenderer skin => [.. skin.Materials],
        ChainRenderer chain => [.. chain.Materials],
        ParticleSystem { Look.Material: { } material } => [material],
        RibbonRenderer { Material: { } material } => [material],
        _ => []
    };

    /// <summary>
    /// Other components stay unchanged. Particle systems and ribbons need at least one entry.
    /// </summary>
    public static void Set(SceneComponent renderer, Material[] materials)
    {
        // A mesh renderer copies the array, but a skinned one keeps the caller's own.
        if (renderer is MeshRenderer mesh)
            mesh.Materials = materials;
        else if (renderer is SkinnedMeshRenderer skin)
            skin.Materials = materials;
        else if (renderer is ChainRenderer chain)
            chain.Materials = [.. materials];
        else if (renderer is ParticleSystem particles)
            particles.Look.Material = materials[0];
        else if (renderer is RibbonRenderer ribbon)
            ribbon.Material = materials[0];
    }
}
