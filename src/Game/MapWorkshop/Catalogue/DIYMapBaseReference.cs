namespace Vantrel.Core.Data;

/// <summary>Sits on the model of a map item and says what is what in it.</summary>
public class DIYMapBaseReference : SceneComponent
{
    public MeshRenderer[] renderers = [];
    public Collider[] colliders = [];
    public LodGroup[] lods = [];
}

public sealed class DIYMapSkyBoxReference : DIYMapBaseReference
{
    public Material? skybox;
}

public sealed class DIYMapTerrainReference : DIYMapBaseReference
{
    public Texture? grassTex, grassNormalTex, sandTex, sandNormalTex, cliffTex, cliffNormalTex;

    /// <summary>What keeps wide ground from looking even. See <see cref="TerrainLook.Mottling"/>.</summary>
    public Texture? mottlingTex;
    public SceneObject? grassRenderer;
    public Material? grassMaterial;
}
