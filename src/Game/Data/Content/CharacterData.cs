namespace Vantrel.Core;

/// <summary>The model of a person, for crews and soldiers.</summary>
public abstract class BaseCharacterData : RecordAsset
{
    public string guid = "";
    public float height = 1.6f;
    public float radius = 0.25f;

    /// <summary>Metres from the hatch's reference point down to the person's feet.</summary>
    public float hatchStartPosition = 0.5f;

    /// <summary>How strongly motion sways hair and other spring bones.</summary>
    public float externalForceFactor = 1;

    /// <summary>File extension of the bundles that contain such records.</summary>
    public abstract string GetAbExtension();
}

[StoredName("AvatarCharacterData")]
public sealed class AvatarCharacterData : BaseCharacterData
{
    public AssetProp avatarPrefabPath = new();

    public override string GetAbExtension() => "avd";
}

public enum EVrmTextureMaxSize { None = 0, Size256 = 256, Size512 = 512, Size1024 = 1024, Size2048 = 2048, Size4096 = 4096 }

[StoredName("VrmCharacterData")]
public sealed class VrmCharacterData : BaseCharacterData
{
    public AssetProp vrmModelPath = new();
    public EVrmTextureMaxSize desktopTextureMaxSize = EVrmTextureMaxSize.Size1024;
    public EVrmTextureMaxSize mobileTextureMaxSize = EVrmTextureMaxSize.Size512;

    public override string GetAbExtension() => "vcd";

    public EVrmTextureMaxSize GetTextureMaxSize(bool isMobile) => isMobile ? mobileTextureMaxSize : desktopTextureMaxSize;
}
