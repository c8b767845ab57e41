using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Bakes one look of clouds: a bundle for each layer of its noise, and one for the look itself.</summary>
public sealed class CloudVariantJob(string file) : ContentJob
{
    private const int CoverageSize = 512, BaseSize = 64, DetailSize = 32;

    private readonly string _name = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"weather/{_name}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file];

    /// <summary>The catalogue's entry for this look.</summary>
    public CloudVariantEntry Describe()
    {
        CloudVariant look = Read();
        return new CloudVariantEntry
        {
            name = look.Name,
            bundle = look.BundleName,
            useLayerGeometry = look.useLayerGeometry,
            layerBottomM = look.layerBottomM,
            layerThicknessM = look.layerThicknessM
        };
    }

    public override void Build(JobOutput output)
    {
        CloudVariant look = Read();
        if (look.densityCurve.Length != CloudVariant.CurvePoints || look.coverageCurve.Length != CloudVariant.CurvePoints)
            throw new ContentException($"'densityCurve' and 'coverageCurve' need {CloudVariant.CurvePoints} numbers each, from the base of a cloud to its top.");

        look.coverageTexture = Write(CloudNoise.Coverage("coverage", look.coverage, CoverageSize));
        look.baseTexture = Write(CloudNoise.Shape("base", look.baseNoise, BaseSize, BaseSize));
        look.structureTexture = Write(CloudNoise.Shape("structure", look.structure, DetailSize, DetailSize));
        look.detailTexture = Write(CloudNoise.Shape("detail", look.detail, DetailSize, DetailSize));
        if (look.HasBaseWarp)
            look.baseWarpTexture = Write(CloudNoise.Shape("basewarp", look.baseWarp, DetailSize, DetailSize));
        if (look.HasDetailWarp)
            look.detailWarpTexture = Write(CloudNoise.Shape("detailwarp", look.detailWarp, DetailSize, DetailSize));
        look.gradientsTexture = RawTexture.Flat("gradients", new TextureInfo(CloudVariant.CurvePoints, 1, PixelFormat.Rg8) { Wrap = TextureWrap.Clamp },
            (x, _) => new Vector4(look.densityCurve[x], look.coverageCurve[x], 0, 0));
        output.Write($"BuiltInRes/core/{look.BundleName}", RecordBundle.Pack(look));

        AssetProp Write(Texture noise)
        {
            var prop = new AssetProp { assetGUID = $"{_name}-{noise.Name}", extra = noise.Name };
            var bundle = new BundleBuilder("noise.dds");
            bundle.Add("noise.dds", noise);
            output.Write($"BuiltInRes/core/{CloudVariant.NoiseBundleOf(prop)}", bundle.ToBytes());
            return prop;
        }
    }

    private CloudVariant Read()
    {
        CloudVariant look = WeatherJob.Read<CloudVariant>(file);
        look.Name = _name;
        return look;
    }
}
