namespace Vantrel.Core;

/// <summary>What clouds are made of when the weather names no look, or its look cannot be loaded.</summary>
[StoredName("CloudBuiltinNoise")]
public sealed class CloudBuiltinNoise : RecordAsset
{
    public const string BundleName = "cloudbuiltin.asset";

    /// <summary>Two volumes, and a flat texture of eddies.</summary>
    public Texture? baseNoise, detailNoise, curl;
}
