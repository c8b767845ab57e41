using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>A proxy of a module, or of an armour plate if it has no module.</summary>
/// <param name="isOutlined">Whether the proxy shows a plate of a turret or gun.</param>
public readonly record struct ModuleDrawEntry(MeshRenderer filter, Transform transform, InternalModule? module, bool isOutlined)
{
    public bool isHitBox => module is null;
}

/// <summary>
/// Proxies of a unit's modules, in the colours of their states. The x-ray view
/// shows them through the armour, and the module picture is rendered from them.
/// </summary>
public abstract class BaseModuleDisplayManager : GameComponent, IUpdatable
{
    protected static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    private static readonly Dictionary<BaseInitSystem, BaseModuleDisplayManager> ActiveByVehicle = [];

    private readonly Dictionary<InternalModule, MeshRenderer> _map = [];
    private readonly List<DamageReplayInternalModule> _displayModules = [];
    private readonly List<(Transform Proxy, Transform Real)> _proxyRoots = [];
    private readonly List<ModuleDrawEntry> _drawEntries = [];
    private BaseInitSystem? _vehicle;
    private bool _proxyVisible = true;
    private bool _alwaysVisible;

    public IReadOnlyList<ModuleDrawEntry> DrawEntries => _drawEntries;

    /// <summary>The roots of the proxies, each with the object that it follows.</summary>
    public IReadOnlyList<(Transform Proxy, Transform Real)> ProxyRoots => _proxyRoots;

    /// <summary>Increases with every change, other than movement, that needs a new picture.</summary>
    [field: KeepOnRecycle("Whoever has drawn the last life must see that this is another.")]
    public int DrawVersion { get; private set; }

    public static BaseModuleDisplayManager? GetFor(BaseInitSystem? vehicle) => vehicle is null ? null : ActiveByVehicle.GetValueOrDefault(vehicle);

    /// <summary>Creates the proxies. Call once, before the component joins an entity.</summary>
    public virtual void Init(BaseInitSystem vehicle)
    {
        _vehicle = vehicle;
        ActiveByVehicle[vehicle] = this;
        foreach (InternalModule module in VehicleModuleUtil.GetModules(vehicle))
        {
            if (AddProxy(module.Object, module, isOutlined: false) is { } proxy)
                _map.Add(module, proxy);
        }

        ApplyVisibility();
        LoadMaterial(vehicle).Forget("The material of modules");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach (InternalModule module in _map.Keys)
        {
            Listen(module.Component?.OnStateChanged, Recolor);
            Listen(module.Component?.OnSubstituted, Recolor);
            Listen(module.Component?.OnAmmunitionUpdated, Reshape);
        }
    }

    public void Update(float dt)
    {
        ApplyVisibility();
        if (_proxyVisible)
            SyncProxyRoots();
    }

    public void SyncProxyRoots()
    {
        foreach ((Transform proxy, Transform real) in _proxyRoots)
        {
            if (real.Object.Exists())
                proxy.SetPose(real.Position, real.Rotation);
        }
    }

    /// <summary>Shows the proxies to every camera that renders their layer, even without the x-ray view.</summary>
    public void SetAlwaysVisible(bool alwaysVisible)
    {
        _alwaysVisible = alwaysVisible;
        ApplyVisibility();
    }

    /// <summary>Updates the colours of all modules. Call after hit points were set without an event.</summary>
    public void RefreshModuleColor()
    {
        foreach (InternalModule module in _map.Keys)
        {
            module.Component?.RefreshModuleState();
            Recolor(module);
        }
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (GetFor(_vehicle) == this)
            ActiveByVehicle.Remove(_vehicle!);
        if (!DamageReplayAssetManager.IsValid)
            return;

        _displayModules.ForEach(DamageReplayAssetManager.Instance.ReleasePooledMesh);
        foreach ((Transform proxy, _) in _proxyRoots)
            DamageReplayAssetManager.Instance.ReleaseRoot(proxy.Object);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _map.Clear();
        _displayModules.Clear();
        _proxyRoots.Clear();
        _drawEntries.Clear();
        _vehicle = null;
        _proxyVisible = true;
        _alwaysVisible = false;
    }

    /// <summary>Creates a proxy with the mesh and pose of an object. Null if the object has no renderer.</summary>
    protected MeshRenderer? AddProxy(SceneObject source, InternalModule? module, bool isOutlined)
    {
        if (source.Get<MeshRenderer>() is not { } shape)
            return null;

        DamageReplayInternalModule proxy = DamageReplayAssetManager.Instance.GetPooledMesh(shape.Mesh, SceneLayers.XRay);
        proxy.Transform.SetParent(ProxyRootFor(source.Transform.Parent ?? source.Transform));
        proxy.Transform.SetPose(source.Transform.Position, source.Transform.Rotation);
        proxy.Transform.LocalScale = source.Transform.Scale;
        _displayModules.Add(proxy);
        _drawEntries.Add(new ModuleDrawEntry(proxy.meshRenderer, proxy.Transform, module, isOutlined));
        DrawVersion++;
        return proxy.meshRenderer;
    }

    private Transform ProxyRootFor(Transform parent)
    {
        if (_proxyRoots.Find(pair => pair.Real == parent).Proxy is { } known)
            return known;

        SceneObject root = DamageReplayAssetManager.Instance.GetRoot();
        root.Transform.SetPose(parent.Position, parent.Rotation);
        root.Active = _proxyVisible;
        _proxyRoots.Add((root.Transform, parent));
        return root.Transform;
    }

    private void ApplyVisibility()
    {
        bool isVisible = _alwaysVisible || XRayLayerVisibility.IsXRayLayerVisible;
        if (isVisible == _proxyVisible)
            return;

        _proxyVisible = isVisible;
        foreach ((Transform proxy, _) in _proxyRoots)
            proxy.Object.Active = isVisible;
    }

    private async Task LoadMaterial(BaseInitSystem vehicle)
    {
        Material? material = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<Material>("topcameramodule.mat");
        if (_vehicle != vehicle)
            return;

        DamageReplayRenderOrder.Validate(material, DamageReplayRenderOrder.GarageXRayModule, zWrite: 1, DepthTest.LessEqual);
        if (material is null)
            return;

        material = DamageReplayAssetManager.Instance.GetXRayViewVariant(material, DamageReplayRenderOrder.InternalModule);
        foreach ((InternalModule module, MeshRenderer proxy) in _map)
        {
            proxy.Material = material;
            Recolor(module);
        }
    }

    private void Recolor(InternalModule module)
    {
        if (module.Component is { } state)
            _map[module].Overrides.Set(BaseColor, state.GetModuleColor());
        DrawVersion++;
    }

    private void Reshape(InternalModule rack)
    {
        _map[rack].Mesh = rack.Object.Get<MeshRenderer>()?.Mesh;
        DrawVersion++;
    }
}
