namespace Vantrel.Core;

/// <summary>
/// Brings each map in line with the graphics settings: how detailed things are, haze, grass and shadows. It does so when a map has
/// been loaded and when the settings are applied.
/// </summary>
public sealed class SceneQualityManager : IManager<SceneQualityManager>
{
    /// <summary>View distance of single blades of grass, in metres.</summary>
    private const float GrassDistance = 35;

    /// <summary>Delay before the shadows of lights are set: lamps may appear a little later than their map.</summary>
    private const float SecondsToLights = 1;

    public void RefreshGraphic()
    {
        BaseGraphicSetting basics = CommonDataManager.Instance.GetBaseGraphic();
        RenderPipeline pipeline = SceneHost.Current.Service<RenderPipeline>();
        pipeline.Quality = pipeline.Quality with { LodBias = BaseGraphicSetting.GetLodBias(MapDataManager.Instance.currentMap, basics.lod, GameDataManager.isMobile) };

        RPNGraphicSetting setting = CommonDataManager.Instance.GetRPNGraphic();
        MuteFog(setting.isFog == EToggleDefaultOption.closed);
        ForEach<TerrainRenderer>(ground => ground.GrassDistance = setting.isFoliage == EToggleDefaultOption.opened ? GrassDistance : 0);
        SetLights().Forget("Shadows of lamps");
    }

    protected override void OnFirstFrame()
    {
        Listen(BaseGraphicSetting.OnGraphicChanged, _ => RefreshGraphic());
        Listen(RPNGraphicSetting.OnGraphicChanged, _ => RefreshGraphic());
        Listen(() => Scene.Loaded += HandleSceneLoaded, () => Scene.Loaded -= HandleSceneLoaded);
    }

    private static void ForEach<T>(Action<T> change) where T : SceneComponent => Scene.Collect<T>(inactive: true).ForEach(change);

    private void HandleSceneLoaded(string scene) => RefreshGraphic();

    /// <summary>Switches off the haze of a map, if the player does not want it. Weather has fog of its own, which stays.</summary>
    private static void MuteFog(bool isMuted) => ForEach<Atmosphere>(sky => sky.IsFogMuted = isMuted && sky.Object.Get<WeatherRigBootstrap>() is null);

    private async Task SetLights()
    {
        await Frame.DelayReal(SecondsToLights, Object.Token);
        bool hasShadows = CommonDataManager.Instance.GetRPNGraphic().isShadowMask == EToggleDefaultOption.opened;
        ForEach<Light>(light => light.Shadows = hasShadows);
    }
}
