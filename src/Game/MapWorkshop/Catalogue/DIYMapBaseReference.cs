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

    /// <summary>How this sky lights the land and colours its haze, if it says so. A light that the player has set goes before it.</summary>
    public SkyGradientKeyframe light;
    public Vector3 towardsSun;

    public bool HasLight => light.lightIntensity > 0;
}

public sealed class DIYMapTerrainReference : DIYMapBaseReference
{
    public Texture? grassTex, grassNormalTex, sandTex, sandNormalTex, cliffTex, cliffNormalTex;

    /// <summary>What keeps wide ground from looking even. See <see cref="TerrainLook.Mottling"/>.</summary>
    public Texture? mottlingTex;
    public SceneObject? grassRenderer;
    public Material? grassMaterial;
}
