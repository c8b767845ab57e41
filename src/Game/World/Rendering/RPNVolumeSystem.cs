namespace Vantrel.Core;

/// <summary>
/// The look of every scene: a base that the game decides on, and over it what the player's graphics settings switch off or
/// change. Maps may lay volumes of their own between the two.
/// </summary>
public sealed class RPNVolumeSystem : IManager<RPNVolumeSystem>
{
    private const float SettingsVolumePriority = 10000;

    /// <summary>The measure of bloom in settings and packages is stronger than the renderer's.</summary>
    private const float BloomScale = 0.12f;

    private readonly PostProfile _settings = new();

    protected override void OnCreated()
    {
        base.OnCreated();
        var look = new PostProfile
        {
            ToneMapping = GameDataManager.IsDEGraphic ? ToneMapping.Filmic : ToneMapping.Neutral,
            Filter = GameDataManager.IsDEGraphic ? new Color(0.9103774f, 0.9439859f, 1) : Color.White,
            BloomThreshold = 0.8f,
            BloomIntensity = (GameDataManager.IsDEGraphic ? 1.1f : 1) * BloomScale
        };
        Object.Add<PostVolume>(volume => volume.Profile = look);
        Object.Add<PostVolume>(volume => (volume.Profile, volume.Priority) = (_settings, SettingsVolumePriority));
        ApplyGraphics(CommonDataManager.Instance.GetRPNGraphic());
        RPNGraphicSetting.OnGraphicChanged += ApplyGraphics;
    }

    protected override void OnRemoved()
    {
        RPNGraphicSetting.OnGraphicChanged -= ApplyGraphics;
        base.OnRemoved();
    }

    /// <summary>What is switched off is overridden; what is on shows as the base and the map have it.</summary>
    private void ApplyGraphics(RPNGraphicSetting settings)
    {
        bool isGraded = settings.GetColorAdjustment.ToBool();
        _settings.Saturation = isGraded ? settings.saturation : 0;
        _settings.Contrast = isGraded ? settings.contrast : 0;
        _settings.Exposure = isGraded ? settings.exposure : 0;
        _settings.Hue = isGraded ? null : 0;
        _settings.Filter = isGraded ? null : Color.White;
        _settings.LookUpShare = isGraded ? null : 0;
        _settings.ToneMapping = settings.GetTonemapping.ToBool() ? null : ToneMapping.None;
        _settings.BloomIntensity = settings.GetBloom.ToBool() ? null : 0;
    }
}
