using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Stores the player's choice of weather and presets, and replaces the map's sun by that weather.</summary>
public sealed class DynamicWeatherManager : IManager<DynamicWeatherManager>
{
    internal const string RigName = "weatherrig.prefab";

    private bool _applying;

    /// <summary>Root of the weather's objects, and the suns that it has replaced. Both are removed with their scene.</summary>
    private SceneObject? _home;
    private List<Light> _hidden = [];

    public bool IsSupported => GameDataManager.isRPN && GameDataManager.IsDEGraphic;
    public bool CanApply => IsSupported && !_applying && !WeatherSystem.IsReady;
    public DynamicWeatherConfig Config => CommonDataManager.Instance.GetDynamicWeatherConfig();
    public List<DynamicWeatherConfig> Presets => CommonDataManager.Instance.GetDynamicWeatherPresets();

    public void SaveConfig() => CommonDataManager.Instance.SaveStorage();

    /// <summary>Copies time and weather from a preset. Does not switch the weather on or off.</summary>
    public void ApplyPreset(DynamicWeatherConfig preset)
    {
        CopyChoices(preset, Config);
        SaveConfig();
    }

    public void SaveAsPreset(string name)
    {
        var preset = new DynamicWeatherConfig { presetName = name, enabled = Config.enabled };
        CopyChoices(Config, preset);
        Presets.Add(preset);
        SaveConfig();
    }

    public void RemovePreset(DynamicWeatherConfig preset)
    {
        Presets.Remove(preset);
        SaveConfig();
    }

    /// <summary>Starts the weather in the scene that is loaded. If that fails, the scene keeps its own light.</summary>
    public async Task Apply()
    {
        if (_applying || WeatherSystem.IsReady)
            return;

        // This object is removed with the scene: if the player leaves during the loading, the next scene must not get the rig.
        SceneObject home = _home = Scene.Create("Weather");
        _applying = true;
        try
        {
            SceneObject? template = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(RigName);
            if (template is null || !home.Exists())
                return;

            SceneObject rig = Scene.Instantiate(template, home.Transform);
            _hidden = HideSceneLighting(rig.Get<WeatherRigBootstrap>()?.celestialLight);
            await WeatherSystem.Instance.ActivateAsync();
            if (WeatherSystem.IsReady)
                WeatherSystem.Instance.Apply(Config);
        }
        finally
        {
            _applying = false;
            if (!WeatherSystem.IsReady)
                Withdraw();
        }
    }

    /// <summary>Removes the weather that <see cref="Apply"/> has added, even if it is still loading, and restores the scene's own light.</summary>
    public void Withdraw()
    {
        if (!_home.Exists())
            return;

        _home.DestroyNow();
        foreach (Light sun in _hidden.Where(static sun => sun.Exists()))
            sun.Object.Active = true;
        _hidden = [];
    }

    /// <summary>Switches off the scene's own suns. The weather's sun takes over their shadows.</summary>
    internal static List<Light> HideSceneLighting(Light? heir)
    {
        List<Light> suns = Scene.Collect<Light>(inactive: true);
        suns.RemoveAll(light => light == heir || light.Kind != LightKind.Directional || !light.Object.Active);
        foreach (Light sun in suns)
        {
            if (heir is not null && sun.FarShadows is not null)
                (heir.FarShadows, heir.Shadows) = (sun.FarShadows, sun.Shadows);
            sun.Object.Active = false;
        }

        return suns;
    }

    private static void CopyChoices(DynamicWeatherConfig from, DynamicWeatherConfig to)
    {
        (to.timeMode, to.timePreset, to.randomTimePreset, to.allowedTimePresets) = (from.timeMode, from.timePreset, from.randomTimePreset, [.. from.allowedTimePresets]);
        (to.exactHour, to.exactMinute, to.dynamicTime) = (from.exactHour, from.exactMinute, from.dynamicTime);
        (to.weatherMode, to.specificWeather, to.allowedWeathers) = (from.weatherMode, from.specificWeather, [.. from.allowedWeathers]);
        to.dynamicWeather = from.dynamicWeather;
    }
}
