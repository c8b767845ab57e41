namespace Vantrel.Core.Data;

/// <summary>References to the nodes of a map item's model.</summary>
public class DIYMapBaseReference : SceneComponent
{
    public MeshRenderer[] renderers = [];
    public Collider[] colliders = [];
    public LodGroup[] lods = [];
}

public sealed class DIYMapSkyBoxReference : DIYMapBaseReference
{
    public Material? skybox;

    /// <summary>Sunlight and haze colour of this sky, if it defines them. Light and fog items on the map have priority.</summary>
    public SkyGradientKeyframe light;
    public Vector3 towardsSun;

    public bool HasLight => light.lightIntensity > 0;
}

public sealed class DIYMapTerrainReference : DIYMapBaseReference
{
    public Texture? grassTex, grassNormalTex, sandTex, sandNormalTex, cliffTex, cliffNormalTex;

    /// <summary>Texture against visible repetition on wide terrain. See <see cref="TerrainLook.Mottling"/>.</summary>
    public Texture? mottlingTex;
    public SceneObject? grassRenderer;
    public Material? grassMaterial;
}
