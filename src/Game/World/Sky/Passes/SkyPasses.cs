namespace Vantrel.Core;

/// <summary>
/// The passes of the sky. A pass is null if its shader, or one that it relies on, is missing or does not compile. All are null without
/// <see cref="Lut"/>; otherwise the sky is drawn without the missing ones.
/// </summary>
internal sealed class SkyPasses
{
    public SkyPasses(WeatherCatalog catalog, GraphicsDevice device)
    {
        LutShader = Shaders.Find(catalog.skyLutShader);
        if (MaterialOf(catalog.skyLutShader) is not { } tables)
            return;

        Lut = new SkyLutPass(tables);
        if (MaterialOf(catalog.cloudFieldShader) is { } field)
        {
            Field = new CloudFieldPass(field);
            Direct = MaterialOf(catalog.cloudsDirectShader) is { } direct ? new CloudDirectPass(direct, field) : null;
        }

        if (MaterialOf(catalog.cloudPanoramaShader) is { } panorama)
            (Panorama, Near) = (new CloudPanoramaPass(panorama), new CloudNearPass(panorama));
        if (MaterialOf(catalog.cloudShadowApplyShader) is { } shadow)
            ShadowApply = new OrvelScreenPass(shadow, SkyPassNames.Shadow, PassOrder.AfterSky);
        if (MaterialOf(catalog.cloudApplyShader) is { } apply)
            CloudApply = new OrvelScreenPass(apply, SkyPassNames.Apply, PassOrder.AfterTransparent + 3);
        Volumetrics = MaterialOf(catalog.volumetricsShader) is { } shafts ? new VolumetricsPass(shafts) : null;
        Atmosphere = MaterialOf(catalog.atmosphereShader) is { } air ? new AtmospherePass(air) : null;
        Lens = MaterialOf(catalog.lensEffectsShader) is { } lens ? new LensEffectsPass(lens) : null;

        // Compiles the first pass only: compiling all would stall the frame for passes that most tiers never draw.
        Material? MaterialOf(string name) => Shaders.Find(name) is { } shader && new Material(shader) is var material && device.Compiles(material) ? material : null;
    }

    /// <summary>The shader from which <see cref="Lut"/> was to be created. After a failure, another shader is tried at once.</summary>
    public Shader? LutShader { get; }
    public SkyLutPass? Lut { get; }
    public CloudFieldPass? Field { get; }
    public CloudPanoramaPass? Panorama { get; }
    public CloudNearPass? Near { get; }
    public CloudDirectPass? Direct { get; }
    public OrvelScreenPass? ShadowApply { get; }
    public OrvelScreenPass? CloudApply { get; }
    public VolumetricsPass? Volumetrics { get; }
    public AtmospherePass? Atmosphere { get; }
    public LensEffectsPass? Lens { get; }

    public void Release()
    {
        foreach (OrvelSkyPass? pass in (ReadOnlySpan<OrvelSkyPass?>)[Lut, Field, Panorama, Near, Direct, Volumetrics, Lens])
            pass?.Release();
    }
}
