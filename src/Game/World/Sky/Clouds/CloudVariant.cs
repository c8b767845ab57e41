using System.Text.RegularExpressions;

namespace Vantrel.Core;

public enum ECloudNoiseType { Constant = 0, Value = 1, Perlin = 2, Worley = 3, InverseWorley = 4, PerlinWorley = 5, PerlinWorley2 = 6, Curl = 7 }

public enum ECloudFamily { Cumulus = 0, Stratus = 1, Cirrus = 2 }

/// <summary>One layer of noise, as the builder bakes it into a texture that repeats.</summary>
public struct CloudNoiseSpec
{
    public ECloudNoiseType type;

    /// <summary>Cells of the first octave in one repeat: along the ground, and upwards.</summary>
    public Vector2 scale;
    public int octaves;

    /// <summary>By how much each octave is finer than the one before, and its share of that one's strength.</summary>
    public float octaveScale, octaveMultiplier;

    /// <summary>The length of one repeat in the sky.</summary>
    public float featureKm;
    public Vector3 offset;

    public readonly bool IsConstant => type == ECloudNoiseType.Constant || octaves < 1;
}

/// <summary>One look of clouds. The textures of its noise lie in bundles of their own, which several looks may share.</summary>
[StoredName("CloudVariant")]
public sealed partial class CloudVariant : RecordAsset
{
    public const int CurvePoints = 16;
    public const string NoiseBundleVariant = "cloudnoise", BundlePrefix = "cloudvariant_", BundleSuffix = ".asset";

    public ECloudFamily family;

    /// <summary>Where clouds stand, their large forms, their billows, their frayed edges, and what bends the second and the last of these.</summary>
    public CloudNoiseSpec coverage, baseNoise, structure, detail, baseWarp, detailWarp;
    public AssetProp coverageTexture = new(), baseTexture = new(), structureTexture = new(), detailTexture = new();
    public AssetProp baseWarpTexture = new(), detailWarpTexture = new();

    /// <summary>The two curves below, as red and green.</summary>
    public Texture? gradientsTexture;

    /// <summary>How much each layer shapes the clouds, and how much it thins them out inside.</summary>
    public float coverageIntensity = 0.25f, structureIntensity = 0.25f, structureMultiply = 0.08f, detailIntensity = 0.1f, detailMultiply = 0.08f;
    public float baseWarpIntensity, detailWarpIntensity;

    /// <summary>How far their tops lean, in kilometres.</summary>
    public Vector2 windSkew;

    /// <summary>From the base of a cloud to its top: how dense it is, and how wide.</summary>
    public float[] densityCurve = new float[CurvePoints], coverageCurve = new float[CurvePoints];
    public bool useLayerGeometry = true;
    public float layerBottomM = 1000, layerThicknessM = 1500;
    public float extinctionPerKm = 800;

    /// <summary>From where on they fade, and over which distance.</summary>
    public float attenuationBiasKm = 30, attenuationDistanceKm = 16;
    public float anisotropy = 0.665f, silverSpread = 0.45f;

    /// <summary>Between these shares of their height, the light of the sky grows from the first strength to the second.</summary>
    public Vector2 ambientHeightRange = new(0.1f, 1), ambientStrengthRange = new(0.78f, 1);

    public string BundleName => BundleNameOf(Name);
    public bool HasBaseWarp => baseWarpIntensity > 0.0001f && !baseWarp.IsConstant;
    public bool HasDetailWarp => detailWarpIntensity > 0.0001f && !detailWarp.IsConstant;
    public bool IsBaked => NoiseProps.Take(4).All(HasTexture) && gradientsTexture is not null;

    /// <summary>In the order of the layers.</summary>
    internal AssetProp[] NoiseProps => [coverageTexture, baseTexture, structureTexture, detailTexture, baseWarpTexture, detailWarpTexture];

    public static bool HasTexture(AssetProp prop) => !string.IsNullOrEmpty(prop.assetGUID);
    public static string NoiseBundleOf(AssetProp prop) => $"{prop.assetGUID}.{NoiseBundleVariant}";
    public static string BundleNameOf(string variantName) => BundlePrefix + Gaps().Replace(variantName.ToLowerInvariant(), "_").Trim('_') + BundleSuffix;

    public void CollectNoiseProps(List<AssetProp> list) => list.AddRange(NoiseProps.Where(HasTexture));

    [GeneratedRegex(@"[^\p{L}\p{Nd}]+")]
    private static partial Regex Gaps();
}
