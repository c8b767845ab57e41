namespace Vantrel.Core;

public enum ECustomShaderType { Default = 0, VehicleOption = 1 }

/// <summary>A material that a package brings along, for vehicles or other things.</summary>
[StoredName("CustomShaderData")]
public sealed class CustomShaderData : ToolBarScriptableObject
{
    public string guid = "";
    public LocalizedName displayName = new();
    public int renderVersion;

    /// <summary>The numbers of the <see cref="GraphicsApi"/>s that it works with.</summary>
    public List<int> graphicsDeviceTypes = [];
    public ECustomShaderType customShaderType;
    public string overrideMaterialPath = "";
    public CustomKeyword[] customKeywords = [];

    /// <summary>What its properties are called.</summary>
    public string customMainTexName = "_BaseMap";
    public string customNormalTexName = "_BumpMap";
    public string customMaskTexName = "_MaskMap";
    public string customBaseColor = "_BaseColor";

    public string ABLoadUri => guid + ".csd";
    public string MatABLoadUri => guid + "_mat.mat";
    public bool isDefaultMaterial => customShaderType == ECustomShaderType.Default;
    public bool isShowCustomChannel => customShaderType == ECustomShaderType.VehicleOption;
}

public sealed class CustomKeyword
{
    public string keyword = "";

    /// <summary>Only where there is such a texture.</summary>
    public bool isTextureChannelCondition = true;
    public string textureChannel = "";
}
