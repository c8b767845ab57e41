/*
 * Chooses the noise textures for the main cloud deck and the upper clouds, and publishes them with
 * their parameters as shader globals. UpdateVariants passes the wanted variants to two slots,
 * whose handlers write the globals. A deck without a variant uses built-in noise instead, which is
 * loaded asynchronously and released once a variant is bound. A generation counter decides whether
 * a finished load is still wanted. ReleaseNoise gives everything back and clears the globals.
 */
using Vantrel.Core.AssetSystem;
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

// The noise textures of the clouds.
public sealed partial class SkyGpuBridgeComponent
{
    /// <summary>
    /// Every texture global that this code sets must be listed here, because ReleaseNoise clears
    /// only these.
    /// </summary>
    private static readonly ShaderProperty[] NoiseTextures =
    [
        Ids.VarCoverage, Ids.VarBase, Ids.VarStructure, Ids.VarDetail, Ids.VarBaseWarp, Ids.VarDetailWarp, Ids.VarGradients,
        Ids.UpperCoverage, Ids.UpperBase, Ids.UpperGradients, Ids.CloudBaseNoise, Ids.CloudDetailNoise, Ids.CloudCurl
    ];

    private readonly CloudVariantSlot _deckSlot, _upperSlot;
    private IAssetHandle<CloudBuiltinNoise>? _builtinHandle;
    /// <summary>
    /// Raised by each new load and each release; a load whose number is no longer current discards
    /// its result.
    /// </summary>
    private int _builtinLoadGeneration;

    /// <summary>
    /// The slots are created here and not in field initializers, which cannot refer to instance
    /// methods such as the handlers.
    /// </summary>
    public SkyGpuBridgeComponent() => (_deckSlot, _upperSlot) = (new CloudVariantSlot("deck", HandleDeckBound), new CloudVariantSlot("upper", HandleUpperBound));

    /// <summary>Incremented when the textures of the main deck change.</summary>
    public static int ActiveCloudVariantVersion { get; private set; }
    public static string ActiveCloudVariantName { get; private set; } = "-";

    private Texture Grey => field ??= new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8), [[128, 128, 128, 255]]) { Name = "grey", FromBundle = true, KeepsPixels = true };

    /// <summary>
    /// Turns the size of a feature into repeats per kilometre: 4 km gives 0.25. The lower limit
    /// avoids division by zero and caps the result at 100.
    /// </summary>
    private static float PerKm(in CloudNoiseSpec noise) => 1 / MathF.Max(noise.featureKm, 0.01f);

    private void UpdateVariants(in WeatherState state)
    {
        // An override takes precedence over the weather's own variant for as long as it is not
        // null.
        _deckSlot.Update(WeatherSystem.Instance.CloudVariantOverride ?? state.cloudVariant, Config.Catalog);
        _upperSlot.Update(WeatherSystem.Instance.UpperVariantOverride ?? state.upperVariant, Config.Catalog);
    }

    private void HandleDeckBound()
    {
        _pushAllPending = true;
        ActiveCloudVariantVersion++;
        ActiveCloudVariantName = _deckSlot.Bound is null ? "Tarnhold" : _deckSlot.Label;
        if (_deckSlot.Bound is not { } look)
        {
            LoadBuiltinAsync().Forget("Loading the noise of clouds");
            return;
        }

        BindDeck(look, _deckSlot.Noise);
        ReleaseBuiltin();
    }

    private static void BindDeck(CloudVariant look, CloudNoiseSet noise)
    {
        // A warp needs both the variant's flag and a loaded texture.
        bool warpsBase = look.HasBaseWarp && noise.BaseWarp is not null, warpsDetail = look.HasDetailWarp && noise.DetailWarp is not null;
        ShaderGlobals.SetTexture(Ids.VarCoverage, noise.Coverage);
        ShaderGlobals.SetTexture(Ids.VarBase, noise.Base);
        ShaderGlobals.SetTexture(Ids.VarStructure, noise.Structure);
        ShaderGlobals.SetTexture(Ids.VarDetail, noise.Detail);
        // Without a warp, the plain noise fills the texture's place and the intensity set below is
        // 0.
        ShaderGlobals.SetTexture(Ids.VarBaseWarp, warpsBase ? noise.BaseWarp : noise.Base);
        ShaderGlobals.SetTexture(Ids.VarDetailWarp, warpsDetail ? noise.DetailWarp : noise.Detail);
        ShaderGlobals.SetTexture(Ids.VarGradients, look.gradientsTexture);
        Set(Ids.VarFeature, PerKm(look.coverage), PerKm(look.baseNoise), PerKm(look.structure), PerKm(look.detail));
        Set(Ids.VarFeature2, PerKm(look.baseWarp), PerKm(look.detailWarp), look.windSkew.X, look.windSkew.Y);
        Set(Ids.VarIntensity, look.structureIntensity, look.structureMultiply, look.detailIntensity, look.detailMultiply);
        Set(Ids.VarWarp, warpsBase ? look.baseWarpIntensity : 0, warpsDetail ? look.detailWarpIntensity : 0, look.coverage.offset.X, look.coverage.offset.Z);
        Set(Ids.VarAtten, look.attenuationBiasKm, 1 / MathF.Max(look.attenuationDistanceKm, 0.5f));
        // Keeps the upper height at least 0.01 above the lower one, so the range never has zero
        // width: 0.3 to 0.3 becomes 0.3 to 0.31.
        Set(Ids.VarLight, look.ambientStrengthRange.X, look.ambientStrengthRange.Y,
            look.ambientHeightRange.X, MathF.Max(look.ambientHeightRange.Y, look.ambientHeightRange.X + 0.01f));
        // Kilometres per texel: 8 km across 512 texels gives about 0.016. These four textures must
        // be present, since their widths are read without a check.
        Set(Ids.VarTexel, look.coverage.featureKm / noise.Coverage!.Width, look.baseNoise.featureKm / noise.Base!.Width,
            look.structure.featureKm / noise.Structure!.Width, look.detail.featureKm / noise.Detail!.Width);
    }

    /// <summary>
    /// Unlike the deck, the upper clouds have no built-in noise to fall back on, and they do not
    /// change the version.
    /// </summary>
    private void HandleUpperBound()
    {
        _pushAllPending = true;
        if (_upperSlot.Bound is not { } look)
            return;

        ShaderGlobals.SetTexture(Ids.UpperCoverage, _upperSlot.Noise.Coverage);
        ShaderGlobals.SetTexture(Ids.UpperBase, _upperSlot.Noise.Base);
        ShaderGlobals.SetTexture(Ids.UpperGradients, look.gradientsTexture);
        Set(Ids.UpperFeature, PerKm(look.coverage), PerKm(look.baseNoise), look.coverage.offset.X, look.coverage.offset.Z);
    }

    private async Task LoadBuiltinAsync()
    {
        if (_builtinHandle is not null)
            return;

        // If a second call comes while the first still loads, the first finds 1 where 2 is current
        // and disposes its handle, so only one is kept.
        int generation = ++_builtinLoadGeneration;
        IAssetHandle<CloudBuiltinNoise>? handle = await WeatherAssets.LoadAsync<CloudBuiltinNoise>(
            CloudBuiltinNoise.BundleName, Retention.Immediate, static why => $"[Weather] built-in cloud noise bundle {CloudBuiltinNoise.BundleName} failed to load: {why}");
        if (handle is null || generation != _builtinLoadGeneration)
        {
            handle?.Dispose();
            return;
        }

        _builtinHandle = handle;
        ShaderGlobals.SetTexture(Ids.CloudBaseNoise, handle.Asset.baseNoise);
        ShaderGlobals.SetTexture(Ids.CloudDetailNoise, handle.Asset.detailNoise);
        ShaderGlobals.SetTexture(Ids.CloudCurl, handle.Asset.curl);
        // Counted again, since HandleDeckBound raised the version before these textures had
        // arrived.
        ActiveCloudVariantVersion++;
    }

    private void ReleaseBuiltin()
    {
        // Raised even without a handle, so that a load still under way cannot set its textures
        // after the release.
        _builtinLoadGeneration++;
        _builtinHandle?.Dispose();
        _builtinHandle = null;
    }

    private void ReleaseNoise()
    {
        _deckSlot.Release();
        _upperSlot.Release();
        ReleaseBuiltin();
        ActiveCloudVariantVersion++;

        // Clear the shader globals, so that the textures can be freed.
        foreach (ShaderProperty texture in NoiseTextures)
            ShaderGlobals.SetTexture(texture, null);
    }
}
