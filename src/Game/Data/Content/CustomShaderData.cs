namespace Vantrel.Core;

public enum ECustomShaderType { Default = 0, VehicleOption = 1 }

/// <summary>A custom material from a package, for vehicles or other objects.</summary>
[StoredName("CustomShaderData")]
public sealed class CustomShaderData : ToolBarScriptableObject
{
    public string guid = "";
    public LocalizedName displayName = new();
    public int renderVersion;

    /// <summary>The numbers of the supported <see cref="GraphicsApi"/>s.</summary>
    public List<int> graphicsDeviceTypes = [];
    public ECustomShaderType customShaderType;
    public string overrideMaterialPath = "";
    public CustomKeyword[] customKeywords = [];

    /// <summary>The names of the shader's properties.</summary>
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

    /// <summary>Whether the material's texture <see cref="textureChannel"/> switches the keyword.</summary>
    public bool isTextureChannelCondition = true;
    public string textureChannel = "";
}
