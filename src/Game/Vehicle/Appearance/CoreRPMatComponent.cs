namespace Vantrel.Core;

/// <summary>How one material of a model is to be converted to one of the game's own.</summary>
public class CoreRPMatParam
{
    public eCoreRPShaderType coreRPShaderType;
    public VehicleCamouflageMatParam vehicleCamoflageMatParam = new();
    public CustomNatParam customNatParam = new();
    public TransparencyMatParam transparencyMatParam = new();
}

/// <summary>For a material, wherever the model uses it.</summary>
public sealed class ArrayCoreRPMatParam : CoreRPMatParam
{
    public Material? linkedMaterial;
}

/// <summary>For the material of one part of the renderer beside it.</summary>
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

/// <summary>For a shader that a package brings along.</summary>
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

/// <summary>Tells how the materials of a model are converted, where the usual way will not do.</summary>
public sealed class CoreRPMatComponent : SceneComponent
{
    /// <summary>Its own list counts, and not <see cref="matData"/>.</summary>
    public bool isComponentBased;

    public CoreRPMatData? matData;
    public List<IndexCoreRPMatParam> indexCoreRPMatParams = [];

    public List<ArrayCoreRPMatParam>? arrayCoreRPMatParams => matData?.coreRPMatParams;
}

/// <summary>Gives a model the game's own materials by itself, when it enters the scene.</summary>
public sealed class SRPCompatibleComponent : SceneComponent
{
    public eCoreRPShaderType defaultShaderType = eCoreRPShaderType.Lit;
    public bool isSmoothness = true;
    public List<SceneComponent> m_renderers = [];
    public List<CoreRPMatComponent> m_components = [];

    protected override void OnFirstFrame() =>
        AssetShaderManager.AsyncApplySharedSrpMat(m_components, m_renderers, defaultShaderType, isSmoothness, enableForParticles: false).Forget("Converting materials");
}
