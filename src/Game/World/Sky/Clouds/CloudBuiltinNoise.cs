namespace Vantrel.Core;

/// <summary>Noise textures for clouds whose weather has no variant, or whose variant cannot be loaded.</summary>
[StoredName("CloudBuiltinNoise")]
public sealed class CloudBuiltinNoise : RecordAsset
{
    public const string BundleName = "cloudbuiltin.asset";

    /// <summary>Two volume textures, and a flat one of curl noise.</summary>
    public Texture? baseNoise, detailNoise, curl;
}
