namespace Vantrel.Core;

/// <summary>The look that the player sets for a free camera. It overrides the graphics settings until it is reset or disposed.</summary>
public sealed class FreeCameraPostFx : IDisposable
{
    private FreeCameraLutCatalog? _catalog;
    private bool _catalogRequested;
    private bool _disposed;

    public bool IsSupported => true;
    public bool IsEngaged => RPNVolumeSystem.HasSessionOverrides;

    /// <summary>How many filters there are; none until they have been loaded. Filter 1 is the first; 0 means no filter.</summary>
    public int LutCount => _catalog?.luts.Count ?? 0;

    /// <summary>Begins to load the filters.</summary>
    public void Preload()
    {
        if (!_catalogRequested)
            LoadCatalog().Forget("The filters of the photo camera");
        _catalogRequested = true;
    }

    public string GetLutDisplay(int index) => LocalizationManager.Get(_catalog!.luts[index - 1].display);

    /// <summary>Reads the present settings at the camera's position, as initial values of the sliders.</summary>
    public void ReadBaseline(out float bloom, out float exposure, out float saturation, out float contrast)
    {
        PostProfile look = SceneHost.Current.Service<RenderPipeline>().GetPostProfileAt(CamManager.Instance.GetGameCamera()?.Transform.Position ?? default);
        (bloom, exposure, saturation, contrast) = (look.BloomIntensity!.Value / RPNVolumeSystem.BloomScale, look.Exposure!.Value, look.Saturation!.Value, look.Contrast!.Value);
    }

    public void SetBloom(float value) => RPNVolumeSystem.SetBloomOverride(value);
    public void SetExposure(float value) => RPNVolumeSystem.SetExposureOverride(value);
    public void SetSaturation(float value) => RPNVolumeSystem.SetSaturationOverride(value);
    public void SetContrast(float value) => RPNVolumeSystem.SetContrastOverride(value);
    public void SetLutIndex(int index) => RPNVolumeSystem.SetLutOverride(_catalog?.luts.ElementAtOrDefault(index - 1)?.texture);

    /// <param name="focusDistance">Distance that stays sharp, in metres.</param>
    /// <param name="strength">From 0 to 1.</param>
    public void SetDepthOfField(float focusDistance, float strength) => RPNVolumeSystem.SetDepthOfFieldOverride(focusDistance, strength);
    public void ClearDepthOfField() => RPNVolumeSystem.ClearDepthOfFieldOverride();
    public void Reset() => RPNVolumeSystem.ClearSessionOverrides();

    public void Dispose()
    {
        (_catalog, _disposed) = (null, true);
        Reset();
    }

    private async Task LoadCatalog()
    {
        FreeCameraLutCatalog? catalog = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<FreeCameraLutCatalog>(FreeCameraLutCatalog.BundleName);
        if (catalog is null)
            GameLog.Error(LogModule.Resource, $"Free camera LUT catalog load failed: {FreeCameraLutCatalog.BundleName} (no package has it, or it cannot be read)");
        else if (!_disposed)
            _catalog = catalog;
    }
}
