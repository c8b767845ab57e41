namespace Vantrel.Core;

/// <summary>Conversion of one material of a model to a material of the game.</summary>
public class CoreRPMatParam
{
    public eCoreRPShaderType coreRPShaderType;
    public VehicleCamouflageMatParam vehicleCamoflageMatParam = new();
    public CustomNatParam customNatParam = new();
    public TransparencyMatParam transparencyMatParam = new();
}

/// <summary>Conversion of a material wherever the model uses it.</summary>
public sealed class ArrayCoreRPMatParam : CoreRPMatParam
{
    public Material? linkedMaterial;
}

/// <summary>Conversion of the material of one submesh of the renderer beside the component.</summary>
public sealed class IndexCoreRPMatParam : CoreRPMatParam
{
    public int index;
}

public sealed class VehicleCamouflageMatParam
{
    public bool hasMask;
    public Texture? maskTex;
}

public sealed class TransparencyMatParam
{
    public Color color = Color.White;
    public float smoothness;
}

/// <summary>Parameters for a shader from a package.</summary>
public sealed class CustomNatParam
{
    public List<CustomTextureChannel> customTextureChannels = [];
    public List<CustomColorChannel> customColorChannel = [];
    public string rpnMaterialGuid = "", lumexMaterialGuid = "";
}

public sealed class CustomTextureChannel
{
    public string channelName = "";
    public Texture? channelTex;
}

public sealed class CustomColorChannel
{
    public string channelName = "";
    public bool isHDRColor;
    public Color hdrColor = Color.White, color = Color.White;
}

/// <summary>Conversions that several models share.</summary>
[StoredName("CoreRPMatData")]
public sealed class CoreRPMatData : RecordAsset
{
    public List<ArrayCoreRPMatParam> coreRPMatParams = [];
}

/// <summary>Overrides the default conversion of a model's materials.</summary>
public sealed class CoreRPMatComponent : SceneComponent
{
    /// <summary>Whether to use the component's own list instead of <see cref="matData"/>.</summary>
    public bool isComponentBased;

    public CoreRPMatData? matData;
    public List<IndexCoreRPMatParam> indexCoreRPMatParams = [];

    public List<ArrayCoreRPMatParam>? arrayCoreRPMatParams => matData?.coreRPMatParams;
}

/// <summary>Converts a model's materials to those of the game when the model enters the scene.</summary>
public sealed class SRPCompatibleComponent : SceneComponent
{
    public eCoreRPShaderType defaultShaderType = eCoreRPShaderType.Lit;
    public bool isSmoothness = true;
    public List<SceneComponent> m_renderers = [];
    public List<CoreRPMatComponent> m_components = [];

    protected override void OnFirstFrame() =>
        AssetShaderManager.AsyncApplySharedSrpMat(m_components, m_renderers, defaultShaderType, isSmoothness, enableForParticles: false).Forget("Converting materials");
}
