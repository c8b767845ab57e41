namespace Vantrel.Core;

/// <summary>Base class of items that affect the whole map. In the workshop, their effect ends while they are hidden.</summary>
public abstract class DIYMapEnvironmentItem<T> : DIYMapItemComponent<T> where T : DIYMapItemComponentJson
{
    private bool _isPlaced;

    protected override void OnPlaced()
    {
        _isPlaced = true;
        Apply();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (_isPlaced)
            Apply();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        if (_isPlaced)
            OnHidden();
    }

    protected override void OnJsonChanged() => Apply();

    protected abstract void Apply();

    protected virtual void OnHidden() { }
}

/// <summary>Replaces the sky by another one, which has no weather.</summary>
public sealed class DIYMapSkyBoxItemComponent : DIYMapEnvironmentItem<DIYMapSkyBoxItemComponentJson>
{
    private Material? _defaultSkyBox;
    private bool _isShown;

    protected override void OnPlaced()
    {
        AddEditorPresence(baseData.icon);
        base.OnPlaced();

        // Warn the player: the map also has an item with weather, whose sky would cover this one.
        if (Workshop is { IsLoadingMap: false } workshop && workshop.RegisteredItems.OfType<DIYMapEnvironSkyItemComponent>().FirstOrDefault() is { } weather)
            GameDialog.ShowToast(LocalizationManager.Format("DIY_TypeConflict", GetDisplayName(), weather.GetDisplayName()));
    }

    protected override void Apply()
    {
        if (SceneAtmosphere.Find() is not { } air || Object.Get<DIYMapSkyBoxReference>()?.skybox is not { } sky)
            return;

        if (!_isShown)
            (_isShown, _defaultSkyBox) = (true, air.Sky);
        air.Sky = sky;
        SceneAtmosphere.Relight();
    }

    protected override void OnHidden()
    {
        _isShown = false;
        if (SceneAtmosphere.Find() is not { } air || air.Sky != Object.Get<DIYMapSkyBoxReference>()?.skybox)
            return;

        air.Sky = _defaultSkyBox;
        SceneAtmosphere.Relight();
    }
}

/// <summary>The dynamic sky with time of day and weather.</summary>
public sealed class DIYMapEnvironSkyItemComponent : DIYMapEnvironmentItem<DIYMapEnvironSkyItemComponentJson>
{
    private string _applied = "";

    /// <summary>The scene's own suns, which are off while the weather has one.</summary>
    private List<Light> _sceneLights = [];

    /// <summary>True if a value was changed since the last update.</summary>
    public bool HasPendingChange() => Describe() != _applied;

    public async Task AsyncApplyEnviro()
    {
        // Exclude the weather from the map's budget: it belongs to the game, and stays if the map is refused.
        using var own = new SceneBudget(long.MaxValue);
        await WeatherSystem.Instance.ActivateAsync();
        if (!Object.Exists() || !Object.ActiveInTree)
        {
            // The item was removed while the weather was still loading.
            if (Scene.Collect<DIYMapEnvironSkyItemComponent>().Count == 0)
                WeatherSystem.Instance.Deactivate();
            return;
        }

        ApplyEnviro();
        if (WeatherSystem.IsReady && _sceneLights.Count == 0 && SceneAtmosphere.FindWeatherSun() is { } sun)
        {
            sun.Enabled = true;
            _sceneLights = DynamicWeatherManager.HideSceneLighting(sun);
        }
    }

    public void ApplyEnviro()
    {
        _applied = Describe();
        if (!WeatherSystem.IsReady)
            return;

        WeatherSystem weather = WeatherSystem.Instance;
        weather.SetDateTime(Json.years, Json.days, Json.hours, Json.minutes, Json.seconds);

        // Set the progress mode after the item's time, since the mode may replace that time by the device's clock.
        weather.SetTimeProgressMode(Json.progressMode);
        weather.SetWeather(Json.weather, 0);
        weather.SetCloudLayer(Json.bottomCloudsHeight, Json.topCloudsHeight);
    }

    protected override void OnPlaced()
    {
        AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
        base.OnPlaced();
    }

    protected override void Apply() => AsyncApplyEnviro().Forget("The map's weather");

    /// <summary>Restores the sky in the workshop. In battle, the weather stays to the end.</summary>
    protected override void OnHidden()
    {
        if (runtimeMode || !WeatherSystem.IsValid)
            return;

        WeatherSystem.Instance.Deactivate();
        SceneAtmosphere.FindWeatherSun()?.Enabled = false;
        foreach (Light sun in _sceneLights.Where(static sun => sun.Exists()))
            sun.Object.Active = true;
        _sceneLights = [];
    }

    protected override void OnFrame(float dt)
    {
        if (isEdit && HasPendingChange())
            ApplyEnviro();
    }

    private string Describe() =>
        $"{Json.progressMode} {Json.weather} {Json.years} {Json.days} {Json.hours} {Json.minutes} {Json.seconds} {Json.bottomCloudsHeight} {Json.topCloudsHeight}";
}

/// <summary>Fog in one colour.</summary>
public sealed class DIYMapFogItemComponent : DIYMapEnvironmentItem<DIYMapFogItemComponentJson>
{
    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    private MeshRenderer? goRenderer;

    public void ApplyFog()
    {
        goRenderer?.Materials[0].Set(BaseColor, Json.fogColor);
        if (SceneAtmosphere.Find() is not { } air)
            return;

        air.HasFog = Json.isEnable;
        air.FogMode = FogMode.Exponential;
        air.FogColor = Json.fogColor.Linear.Rgb;
        air.FogDensity = Json.fogDensity;
    }

    protected override void OnPlaced()
    {
        goRenderer = AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
        base.OnPlaced();
    }

    protected override void Apply() => ApplyFog();

    /// <summary>Restores the fog in the workshop. In battle, it stays to the end.</summary>
    protected override void OnHidden()
    {
        if (!runtimeMode)
            SceneAtmosphere.Relight();
    }

    protected override void OnFrame(float dt)
    {
        if (isEdit)
            ApplyFog();
    }
}

/// <summary>The sun, in the direction of the item, and the ambient light.</summary>
public sealed class DIYMapLightItemComponent : DIYMapEnvironmentItem<DIYMapLightItemComponentJson>
{
    private Light? mainLight;

    public void ApplyLight()
    {
        if (mainLight.Exists())
        {
            mainLight.Color = Json.color;
            mainLight.Intensity = Json.intensity;
            mainLight.Transform.Rotation = Transform.Rotation;
        }

        if (SceneAtmosphere.Find() is { } air)
            air.Ambient = SceneAtmosphere.Blend(Json.ambientLight, Json.ambientSkyColor, Json.ambientEquatorColor, Json.ambientGroundColor);
    }

    protected override void BeforePlacing()
    {
        mainLight = SceneAtmosphere.FindSun();
        if (Json.isBindSceneLight || !mainLight.Exists())
            return;

        // A new item adopts the present light of the map.
        Json.isBindSceneLight = true;
        Json.eulerAngles = new SerializeVector3(Turn.Angles(mainLight.Transform.Rotation));
        (Json.color, Json.intensity) = (mainLight.Color, mainLight.Intensity);
        if (SceneAtmosphere.Find() is { } air)
            (Json.ambientSkyColor, Json.ambientEquatorColor, Json.ambientGroundColor) = SceneAtmosphere.ColorsOf(air);
    }

    protected override void OnPlaced()
    {
        AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
        base.OnPlaced();
    }

    public override void OnMoved() => ApplyLight();

    protected override void Apply() => ApplyLight();

    /// <summary>Restores the light in the workshop. In battle, it stays to the end.</summary>
    protected override void OnHidden()
    {
        if (!runtimeMode)
            SceneAtmosphere.Relight();
    }

    protected override void OnFrame(float dt)
    {
        if (isEdit)
            ApplyLight();
    }
}
