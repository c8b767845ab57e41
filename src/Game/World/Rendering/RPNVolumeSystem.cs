using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>
/// The post-processing of every scene, in four volumes: at the bottom the sight's vignette and the game's own look, above them
/// the player's settings, and on top the overrides of the photo camera. Maps may lay volumes of their own in between.
/// </summary>
public static class RPNVolumeSystem
{
    public const float SettingsVolumePriority = 10000, SessionVolumePriority = 20000;

    /// <summary>Factor from the photo camera's strength of bloom to that of the renderer.</summary>
    public const float BloomScale = 0.12f;

    private const float BaseLutShare = 0.85f;

    private static VolumeStack? _stack;

    /// <summary>Dark corners; off until the gun's sight enables it and tunes its profile.</summary>
    public static PostVolume Vignette => Volumes.Vignette;

    /// <summary>The strength of bloom in the game's own look, in the measure of <see cref="SetBloomOverride"/>.</summary>
    public static float BaseBloom => GameDataManager.IsDEGraphic ? 1.1f : 1;

    public static bool HasSessionOverrides => Existing?.Session.Profile is not
        (null or { BloomIntensity: null, Exposure: null, Saturation: null, Contrast: null, LookUp: null, DepthOfField: null });

    private static VolumeStack? Existing => _stack.Exists() ? _stack : null;
    private static VolumeStack Volumes => Existing ?? Build();
    private static PostProfile Session => Volumes.Session.Profile!;

    /// <summary>Builds the volumes unless they are there. They stay until the game ends.</summary>
    public static void Ensure() => _ = Volumes;

    public static void SetBloomOverride(float intensity) => Session.BloomIntensity = intensity * BloomScale;
    public static void SetExposureOverride(float value) => Session.Exposure = value;
    public static void SetSaturationOverride(float value) => Session.Saturation = value;
    public static void SetContrastOverride(float value) => Session.Contrast = value;

    /// <param name="texture">Null shows the look beneath again.</param>
    public static void SetLutOverride(Texture? texture) => (Session.LookUp, Session.LookUpShare) = (texture, texture is null ? null : 1);

    /// <param name="strength">From 0 to 1.</param>
    public static void SetDepthOfFieldOverride(float focusDistance, float strength)
    {
        strength = Math.Clamp(strength, 0, 1);
        DepthOfField field = Session.DepthOfField ??= new DepthOfField();
        field.Mode = GameDataManager.isMobile ? DepthOfFieldMode.Gaussian : DepthOfFieldMode.Bokeh;
        (field.Start, field.End, field.MaxRadius) = (focusDistance, focusDistance + 300 - 285 * strength, 0.5f + strength);
        (field.FocusDistance, field.FocalLength, field.Aperture) = (focusDistance, 50 + 100 * strength, 11 - 9.6f * strength);
    }

    public static void ClearDepthOfFieldOverride() => Existing?.Session.Profile!.DepthOfField = null;
    public static void ClearSessionOverrides() => Existing?.Session.Profile = new PostProfile();

    /// <summary>Finds all volumes, including those of the loaded map.</summary>
    public static void RefreshSceneVolumes()
    {
        Volumes.OfScene.Clear();
        Scene.Collect(Volumes.OfScene);
    }

    /// <summary>Applies the player's values, and overrides the effects that are switched off. The rest looks as the base and the map define it.</summary>
    public static void ApplyGraphics(RPNGraphicSetting settings)
    {
        if (RPNQualityManager.IsValid)
            RPNQualityManager.Instance.SetOpaque(settings.EffectiveOpaqueTexture.ToBool());

        PostProfile profile = Volumes.Settings;
        bool isGraded = settings.GetColorAdjustment.ToBool();
        profile.Saturation = isGraded ? settings.saturation : 0;
        profile.Contrast = isGraded ? settings.contrast : 0;
        profile.Exposure = isGraded ? settings.exposure : 0;
        profile.Hue = isGraded ? null : 0;
        profile.Filter = isGraded ? null : Color.White;
        profile.LookUpShare = isGraded ? null : 0;
        profile.ToneMapping = settings.GetTonemapping.ToBool() ? null : ToneMapping.None;
        profile.BloomIntensity = settings.GetBloom.ToBool() ? null : 0;

        foreach (PostVolume volume in Volumes.OfScene.Where(static volume => volume.Exists()))
        {
            if (volume.Profile?.MotionBlur is { } blur)
                (blur.Active, blur.Intensity) = (settings.GetMotionBlur.ToBool(), settings.motionBlurIntensity);
            if (volume.Profile?.IndirectLight is { } light)
            {
                light.Active = settings.GetGlobalIllumination.ToBool();
                (light.Intensity, light.OccluderDistance) = (settings.globalIlluminationIntensity, settings.globalIlluminationOccluderDistance);
            }
        }
    }

    private static VolumeStack Build()
    {
        SceneObject root = Scene.Create("RPNVolumes");
        root.KeepAcrossScenes();
        _stack = root.Add<VolumeStack>();
        HandleSceneLoaded("");
        return _stack;
    }

    private static void HandleSceneLoaded(string scene)
    {
        RefreshSceneVolumes();
        ApplyGraphics(CommonDataManager.Instance.GetRPNGraphic());
    }

    /// <summary>Holds the volumes, and listens as long as they live.</summary>
    private sealed class VolumeStack : SceneListener
    {
        public PostVolume Vignette { get; private set; } = null!;
        public PostVolume Session { get; private set; } = null!;
        public PostProfile Settings { get; } = new();
        public List<PostVolume> OfScene { get; } = [];

        protected override void OnCreated()
        {
            bool isRich = GameDataManager.IsDEGraphic;
            var look = new PostProfile
            {
                BloomThreshold = 0.8f,
                BloomIntensity = BaseBloom * BloomScale,
                ToneMapping = isRich ? ToneMapping.Filmic : ToneMapping.Neutral,
                Filter = isRich ? new Color(0.9103774f, 0.9439859f, 1) : null,
                LookUpShare = isRich ? null : BaseLutShare
            };
            Vignette = Add("BaseVolume", 0, new PostProfile
            {
                VignetteColor = Color.Black,
                VignetteCenter = new Vector2(0.5f),
                VignetteIntensity = 0.315f,
                VignetteSoftness = 1,
                VignetteIsRound = false
            });
            Vignette.Enabled = false;
            Add("BaseLookVolume", 0, look);
            Add("SettingsVolume", SettingsVolumePriority, Settings);
            Session = Add("SessionOverrideVolume", SessionVolumePriority, new PostProfile());

            if (!isRich)
                ApplyBaseLutAsync(look).Forget("Loading the base look");
            Listen(() => Scene.Loaded += HandleSceneLoaded, () => Scene.Loaded -= HandleSceneLoaded);
            Listen(RPNGraphicSetting.OnGraphicChanged, ApplyGraphics);
        }

        private PostVolume Add(string name, float priority, PostProfile profile) =>
            Scene.Create(name, Transform).Add<PostVolume>(volume => (volume.Priority, volume.Profile) = (priority, profile));

        private async Task ApplyBaseLutAsync(PostProfile look)
        {
            FreeCameraLutCatalog? catalog = await SimpleResourceManager.Instance.LoadAssetAsync<FreeCameraLutCatalog>(FreeCameraLutCatalog.BundleName);
            if (!this.Exists())
                return;

            if (catalog is null)
                GameLog.Error(LogModule.Resource, $"Lut catalog load failed: {FreeCameraLutCatalog.BundleName} (no package has it, or it cannot be read)");
            else if (catalog.baseLut is null)
                GameLog.Error(LogModule.Resource, "Lut catalog has no baseLut (stale bundle?)");
            else
                look.LookUp = catalog.baseLut;
        }
    }
}
