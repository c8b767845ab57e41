namespace Vantrel.Core;

/// <summary>Raised when the sea has been activated or removed.</summary>
public sealed class WaterReadyEvent : IVtrEvent
{
    public bool activated;
    public float seaLevel;
}

/// <param name="isOcean">Whether the height includes waves.</param>
public readonly record struct WaterSample(float height, Vector3 normal, bool isOcean);

/// <summary>
/// Rendering of the sea: waves, wakes, the view under water. Wave heights depend on the camera and the settings, so the
/// rules of a battle must never read them.
/// </summary>
public sealed partial class WaterSystem : IManager<WaterSystem>
{
    private WaterRigBootstrap? _rig;
    private GameEntity? _entity;
    private WaterStateComponent? _stateComponent;
    private WaterSurfaceComponent? _surface;
    private WaterGpuBridgeComponent? _gpuBridge;
    private WaterUnderwaterVfxComponent? _underwaterVfx;
    private bool _activating;
    private float _seaLevel;
    private long _fxVoteFrame = -2;

    public static bool IsReady => IsValid && Instance.IsActive;
    public static WaterInteractionComponent? ActiveInteraction => IsReady ? Instance.Interaction : null;

    public bool IsActive => _entity is { State: EntityState.Active };
    public WaterQualityTier Tier { get; private set; }

    /// <summary>Assets and tuning of the sea. Loaded with the first sea, and then kept.</summary>
    public WaterCatalog? Catalog { get; private set; }
    public WaterInteractionComponent? Interaction { get; private set; }
    public IWaterStateSource? StateSource => _stateComponent;
    public float SeaLevel => IsActive ? _stateComponent!.State.seaLevel : _seaLevel;
    public bool TessellationActive => _surface is { TessellationActive: true };

    /// <summary>Whether any ship asked for the foam to be drawn in this frame or the last.</summary>
    public bool FxWanted => _fxVoteFrame >= GameTime.Frame - 1;

    public void AttachRig(WaterRigBootstrap rig) => _rig = rig;

    public void DetachRig(WaterRigBootstrap rig)
    {
        if (_rig != rig)
            return;

        Deactivate();
        _rig = null;
    }

    /// <summary>Builds the sea below the attached rig. If the catalogue cannot be loaded, the next call tries again.</summary>
    public async Task ActivateAsync()
    {
        if (IsActive || _activating)
            return;

        _activating = true;
        try
        {
            Catalog ??= await LoadCatalogAsync();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.ErrorWithCause(LogModule.Resource, $"Water catalog load failed: {WaterCatalog.BundleName} ({e.Message})", e);
            return;
        }
        finally
        {
            _activating = false;
        }

        if (_rig is not null && !IsActive)
            BuildEntity(_rig.Transform, Catalog);
    }

    public void Deactivate()
    {
        if (_entity is not { } entity)
            return;

        (_entity, _stateComponent, _surface, _gpuBridge, Interaction, _underwaterVfx) = (null, null, null, null, null, null);
        GameWorldRunner.World?.DestroyEntity(entity);
        SceneDepth.Request(ESceneDepthReader.WaterSurface, false);
        Announce(activated: false);
    }

    public void SetSeaLevel(float seaLevel)
    {
        _seaLevel = seaLevel;
        _stateComponent?.SetSeaLevel(seaLevel);
    }

    /// <summary>Samples the drawn surface at a position. Returns false and the flat level while there are no waves.</summary>
    /// <param name="minWavelength">Shorter waves are left out.</param>
    public bool TrySampleWater(Vector3 position, out WaterSample sample, float minWavelength = 0)
    {
        if (!IsActive)
        {
            sample = new WaterSample(_seaLevel, Vector3.UnitY, isOcean: false);
            return false;
        }

        ref readonly WaterState state = ref _stateComponent!.State;
        float height = _stateComponent.SampleHeight(position.X - state.origin.X, position.Z - state.origin.Y, minWavelength, out Vector3 normal);
        sample = new WaterSample(state.seaLevel + height, normal, isOcean: true);
        return true;
    }

    public float SampleWaterHeight(Vector3 position, float minWavelength = 0)
    {
        TrySampleWater(position, out WaterSample sample, minWavelength);
        return sample.height;
    }

    public void AddDisturb(Vector3 position, float strength, float radius) => Interaction?.AddDisturb(position, strength, radius);
    public void AddFoam(Vector3 position, float radius, float amount) => Interaction?.AddFoam(position, radius, amount);
    public void VoteFx() => _fxVoteFrame = GameTime.Frame;

    public void OverrideWind(Vector2 direction, float speed) => _stateComponent?.OverrideWind(direction, speed);
    public void ClearWindOverride() => _stateComponent?.ClearWindOverride();

    /// <summary>Applies the tier of the player's settings.</summary>
    public void RefreshTier()
    {
        CommonDataManager settings = CommonDataManager.Instance;
        WaterQualityTier tier = WaterQualityTable.Get(GameDataManager.IsDEGraphic ? (int)settings.GetBaseGraphic().oceanQuality_v3 : 0, GameDataManager.isMobile);
        OverrideTier(settings.GetRPNGraphic().EffectiveOpaqueTexture == EToggleOption.opened ? tier : tier.WithoutRefraction());
    }

    /// <summary>Replaces the tier until it is refreshed.</summary>
    public void OverrideTier(WaterQualityTier tier)
    {
        Tier = tier;
        if (IsActive)
            ApplyTier();
    }

    public void OverrideInteraction(EWaterInteraction mode) => OverrideTier(Tier.WithInteraction(mode));
    public void OverrideTessellation(bool enabled) => OverrideTier(Tier.WithTessellation(enabled));
    public void ClearTierOverride() => RefreshTier();

    /// <summary>Shows 1 heights, 2 normals, 3 foam, 4 rings, 5 disturbances by hulls and shells; 0 for the normal view.</summary>
    public void SetDebugView(int view)
    {
        if (!IsActive)
            return;

        _gpuBridge!.DebugView = view;
        _surface!.SetDebugViews(view != 0);
    }

    /// <summary>Listens to both records of the settings on which the tier depends: they change one after the other.</summary>
    protected override void OnCreated()
    {
        base.OnCreated();
        Listen(BaseGraphicSetting.OnGraphicChanged, _ => RefreshTier());
        Listen(RPNGraphicSetting.OnGraphicChanged, _ => RefreshTier());
    }

    protected override void OnFirstFrame()
    {
        RefreshTier();
        AddCommands();
    }

    private static async Task<WaterCatalog> LoadCatalogAsync() => !SimpleResourceManager.Instance.TryGetAssetPath(WaterCatalog.BundleName, out _)
        ? throw new BadDataException("no package has it")
        : await SimpleResourceManager.Instance.LoadPersistentAssetAsync<WaterCatalog>(WaterCatalog.BundleName) ?? throw new BadDataException("it holds no catalogue that can be read");

    private void BuildEntity(Transform root, WaterCatalog catalog)
    {
        GameEntity entity = _entity = GameWorldRunner.World!.CreateEntity(root);
        WaterTuning tuning = catalog.tuning;
        WaterStateComponent state = _stateComponent = entity.Add<WaterStateComponent, WaterStateComponentConfig>(new(tuning, _seaLevel));
        _surface = entity.Add<WaterSurfaceComponent, WaterSurfaceComponentConfig>(new(state, catalog, tuning, root));
        _gpuBridge = entity.Add<WaterGpuBridgeComponent, WaterGpuBridgeComponentConfig>(new(state, catalog, tuning));
        Interaction = entity.Add<WaterInteractionComponent, WaterInteractionComponentConfig>(new(state, tuning, catalog));
        _underwaterVfx = entity.Add<WaterUnderwaterVfxComponent, WaterUnderwaterVfxComponentConfig>(new(state, tuning, catalog));
        entity.Activate();
        ApplyTier();
        LogDiagnostics("activated");
        Announce(activated: true);
    }

    private void ApplyTier()
    {
        _stateComponent!.ApplyTier(Tier);
        _surface!.ApplyTier(Tier);
        _gpuBridge!.ApplyTier(Tier);
        Interaction!.ApplyTier(Tier);
        _underwaterVfx!.ApplyTier(Tier);
        SceneDepth.Request(ESceneDepthReader.WaterSurface, Tier.ReadsSceneDepth);
    }

    private void Announce(bool activated) => VtrEventManager.DispatchEvent(new WaterReadyEvent { activated = activated, seaLevel = _seaLevel });
}
