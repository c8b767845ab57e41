using System.Text.RegularExpressions;

namespace Vantrel.Core;

public enum ECloudNoiseType { Constant = 0, Value = 1, Perlin = 2, Worley = 3, InverseWorley = 4, PerlinWorley = 5, PerlinWorley2 = 6, Curl = 7 }

public enum ECloudFamily { Cumulus = 0, Stratus = 1, Cirrus = 2 }

/// <summary>Parameters of one noise layer, which the builder bakes into a tiling texture.</summary>
public struct CloudNoiseSpec
{
    public ECloudNoiseType type;

    /// <summary>Cells of the first octave per tile: horizontally and vertically.</summary>
    public Vector2 scale;
    public int octaves;

    /// <summary>Frequency and amplitude of each octave, relative to the one before.</summary>
    public float octaveScale, octaveMultiplier;

    /// <summary>Size of one tile in the sky.</summary>
    public float featureKm;
    public Vector3 offset;

    public readonly bool IsConstant => type == ECloudNoiseType.Constant || octaves < 1;
}

/// <summary>A cloud variant: one look of clouds. Its noise textures are in separate bundles, which several variants may share.</summary>
[StoredName("CloudVariant")]
public sealed partial class CloudVariant : RecordAsset
{
    public const int CurvePoints = 16;
    public const string NoiseBundleVariant = "cloudnoise", BundlePrefix = "cloudvariant_", BundleSuffix = ".asset";

    public ECloudFamily family;

    /// <summary>
    /// Noise of the coverage, the large shapes, the billows and the frayed edges, and the warps of
    /// the large shapes and of the frayed edges.
    /// </summary>
    public CloudNoiseSpec coverage, baseNoise, structure, detail, baseWarp, detailWarp;
    public AssetProp coverageTexture = new(), baseTexture = new(), structureTexture = new(), detailTexture = new();
    public AssetProp baseWarpTexture = new(), detailWarpTexture = new();

    /// <summary>The density curve in the red channel, the coverage curve in the green one.</summary>
    public Texture? gradientsTexture;

    /// <summary>Influence of noise layers on the shape of the clouds, and on the density inside.</summary>
    public float coverageIntensity = 0.25f, structureIntensity = 0.25f, structureMultiply = 0.08f, detailIntensity = 0.1f, detailMultiply = 0.08f;
    public float baseWarpIntensity, detailWarpIntensity;

    /// <summary>Horizontal offset of the clouds' tops, in kilometres.</summary>
    public Vector2 windSkew;

    /// <summary>Density and width of a cloud over its height, from base to top.</summary>
    public float[] densityCurve = new float[CurvePoints], coverageCurve = new float[CurvePoints];
    public bool useLayerGeometry = true;
    public float layerBottomM = 1000, layerThicknessM = 1500;
    public float extinctionPerKm = 800;

    /// <summary>Distance at which an additional fade of the clouds begins, and distance in which it takes them to 37 %.</summary>
    public float attenuationBiasKm = 30, attenuationDistanceKm = 16;
    public float anisotropy = 0.665f, silverSpread = 0.45f;

    /// <summary>Heights in the cloud, as fractions, between which the ambient light grows, and its strength at each of them.</summary>
    public Vector2 ambientHeightRange = new(0.1f, 1), ambientStrengthRange = new(0.78f, 1);

    public string BundleName => BundleNameOf(Name);
    public bool HasBaseWarp => baseWarpIntensity > 0.0001f && !baseWarp.IsConstant;
    public bool HasDetailWarp => detailWarpIntensity > 0.0001f && !detailWarp.IsConstant;
    public bool IsBaked => NoiseProps.Take(4).All(HasTexture) && gradientsTexture is not null;

    /// <summary>The noise textures, in the order of the layers.</summary>
    internal AssetProp[] NoiseProps => [coverageTexture, baseTexture, structureTexture, detailTexture, baseWarpTexture, detailWarpTexture];

    public static bool HasTexture(AssetProp prop) => !string.IsNullOrEmpty(prop.assetGUID);
    public static string NoiseBundleOf(AssetProp prop) => $"{prop.assetGUID}.{NoiseBundleVariant}";
    public static string BundleNameOf(string variantName) => BundlePrefix + Gaps().Replace(variantName.ToLowerInvariant(), "_").Trim('_') + BundleSuffix;

    public void CollectNoiseProps(List<AssetProp> list) => list.AddRange(NoiseProps.Where(HasTexture));

    [GeneratedRegex(@"[^\p{L}\p{Nd}]+")]
    private static partial Regex Gaps();
}
