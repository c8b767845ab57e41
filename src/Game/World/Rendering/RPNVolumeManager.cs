/*
 * Keeps the camera's temporal upscaler in step with the graphics settings. The first frame
 * subscribes ApplyFsr to setting changes and runs it once by hand, since the event only reports
 * later changes; removal unsubscribes and disables the upscaler.
 */
namespace Vantrel.Core;

/// <summary>Component of the game's camera. Enables the temporal upscaler while the player wants it.</summary>
public sealed class RPNVolumeManager : SceneComponent
{
    private TemporalUpscaler? _upscaler;

    protected override void OnFirstFrame()
    {
        RPNVolumeSystem.Ensure();
        _upscaler = Object.Get<TemporalUpscaler>();
        RPNGraphicSetting.OnGraphicChanged.AddListener(ApplyFsr);
        ApplyFsr(CommonDataManager.Instance.GetRPNGraphic());
    }

    protected override void OnRemoved()
    {
        RPNGraphicSetting.OnGraphicChanged.RemoveListener(ApplyFsr);
        if (_upscaler.Exists())
            _upscaler.Enabled = false;
        if (CommonDataManager.IsValid)
            CommonDataManager.Instance.GetRPNGraphic().SetRenderScale();
    }

    private void ApplyFsr(RPNGraphicSetting settings)
    {
        bool isOn = settings.fsr == EFsrOption.FSR22;
        // Switches the renderer feature and its request for scene depth together, even if this
        // object has no upscaler.
        RPNQualityManager.Instance.SetFsr2(isOn);
        // Adds the component on first need, and only beside a camera; afterwards it is kept and
        // merely enabled or disabled.
        if (isOn && _upscaler is null && Object.Get<Camera>() is not null)
            _upscaler = Object.Add<TemporalUpscaler>();
        if (_upscaler is null)
            return;

        _upscaler.Enabled = isOn;
        if (!isOn)
        {
            settings.SetRenderScale();
            return;
        }

        _upscaler.Sharpness = settings.fsrSharpen;
        // Any level other than these three gets the Quality mode.
        _upscaler.Quality = settings.fsrQuality switch
        {
            ELevelMoreOption.low => UpscalerQuality.UltraPerformance,
            ELevelMoreOption.middle => UpscalerQuality.Performance,
            ELevelMoreOption.high => UpscalerQuality.Balanced,
            _ => UpscalerQuality.Quality
        };
    }
}
