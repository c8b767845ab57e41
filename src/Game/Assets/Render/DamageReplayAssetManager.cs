namespace Vantrel.Core.AssetSystem;

/// <summary>Materials of the damage replay, loaded soon after the start, and a pool of objects that show modules, plates and shells.</summary>
public sealed class DamageReplayAssetManager : IManager<DamageReplayAssetManager>
{
    private const int MeshPoolPrewarm = 200;

    private readonly Dictionary<Material, Material> _xrayViewVariants = [], _projectileViewVariants = [];
    private readonly SceneNodePool _meshPool = new(dontDestroyOnLoad: true);
    private readonly Stack<SceneObject> _rootPool = [];

    public Material? hitBoxMat { get; private set; }
    public Material? hitBoxFadeMat { get; private set; }
    public Material? internalModuleMat { get; private set; }
    public Material? internalModuleOutlineMat { get; private set; }
    public Material? topSchematicMat { get; private set; }

    // Copies of the materials above, without a depth test. The schematic's material has no such copy.
    public Material? hitBoxXRayMat { get; private set; }
    public Material? hitBoxFadeXRayMat { get; private set; }
    public Material? internalModuleXRayMat { get; private set; }
    public Material? internalModuleOutlineXRayMat { get; private set; }

    /// <summary>A copy of the material without a depth test. There is one for each material, with the render queue of the first request.</summary>
    public Material GetXRayViewVariant(Material source, int renderQueue)
    {
        if (!_xrayViewVariants.TryGetValue(source, out Material? variant))
            _xrayViewVariants.Add(source, variant = ShowingThrough(source, renderQueue));
        return variant;
    }

    /// <summary>A copy of the material for the shell and its trail, which are drawn last.</summary>
    public Material GetProjectileViewVariant(Material source)
    {
        if (!_projectileViewVariants.TryGetValue(source, out Material? variant))
            _projectileViewVariants.Add(source, variant = new Material(source) { Queue = DamageReplayRenderOrder.Projectile });
        return variant;
    }

    /// <summary>Takes an object from the pool and gives it this mesh. It becomes visible when it is given a material.</summary>
    /// <param name="layer">The object's layer; if below 0, that of the replays.</param>
    public DamageReplayInternalModule GetPooledMesh(Mesh? mesh, int layer)
    {
        SceneObject taken = _meshPool.InstantiateObject();
        if (layer >= 0)
            taken.Layer = layer;
        DamageReplayInternalModule shape = taken.Get<DamageReplayInternalModule>()!;
        shape.meshRenderer.Mesh = mesh;
        return shape;
    }

    public DamageReplayInternalModule GetDamageReplayInternalModule(InternalModule module)
    {
        DamageReplayInternalModule shape = GetPooledMesh(module.Object.Get<MeshRenderer>()?.Mesh, layer: -1);
        shape.SetIndex(module.GetIndex());
        return shape;
    }

    public void ReleasePooledMesh(DamageReplayInternalModule? shape)
    {
        if (!shape.Exists())
            return;

        shape.meshRenderer.Material = null;
        shape.meshRenderer.Mesh = null;
        shape.meshRenderer.Overrides.Clear();
        shape.Object.Layer = SceneLayers.InternalReplay;
        _meshPool.DestroyObject(shape.Object);
    }

    /// <summary>An empty object, as a parent for meshes.</summary>
    public SceneObject GetRoot()
    {
        if (!_rootPool.TryPop(out SceneObject? root))
        {
            root = Scene.Create("PooledRoot");
            root.KeepAcrossScenes();
        }

        root.Active = true;
        return root;
    }

    public void ReleaseRoot(SceneObject? root)
    {
        if (!root.Exists())
            return;

        root.Active = false;
        _rootPool.Push(root);
    }

    /// <summary>Drops the copies of materials that were made for the old map, and surplus objects of the pool.</summary>
    public void Clear()
    {
        _xrayViewVariants.Clear();
        _projectileViewVariants.Clear();
        _meshPool.TrimInactive(MeshPoolPrewarm);
    }

    protected override void OnFirstFrame()
    {
        SceneObject template = Scene.Create("ReplayMesh");
        template.Layer = SceneLayers.InternalReplay;
        template.Add<MeshRenderer>(static renderer => renderer.Shadows = ShadowMode.Off);
        template.Add<DamageReplayInternalModule>();
        template.KeepAcrossScenes();
        _meshPool.Init(template, MeshPoolPrewarm);
        LoadAsync().Forget("Loading the materials of damage replays");
    }

    private async Task LoadAsync()
    {
        hitBoxMat = await Load("replayhitbox.mat", DamageReplayRenderOrder.HitBox, 0, DepthTest.LessEqual);
        hitBoxFadeMat = await Load("replayfadehitbox.mat", DamageReplayRenderOrder.HitBoxFade, 0, DepthTest.LessEqual);
        internalModuleMat = await Load("replayinternalmodule.mat", DamageReplayRenderOrder.InternalModule, 1, DepthTest.LessEqual);
        internalModuleOutlineMat = await Load("replayoutlineinternalmodule.mat", DamageReplayRenderOrder.DamagedModule, 1, DepthTest.Always);
        topSchematicMat = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Material>("topschematic.mat");
        hitBoxXRayMat = XRayOf(hitBoxMat);
        hitBoxFadeXRayMat = XRayOf(hitBoxFadeMat);
        internalModuleXRayMat = XRayOf(internalModuleMat);
        internalModuleOutlineXRayMat = XRayOf(internalModuleOutlineMat);

        static Material? XRayOf(Material? source) => source is null ? null : ShowingThrough(source, source.Queue);
    }

    private static Material ShowingThrough(Material source, int queue)
    {
        var variant = new Material(source) { Queue = queue };
        variant.Set(DamageReplayRenderOrder.ZWrite, 0);
        variant.Set(DamageReplayRenderOrder.ZTest, (int)DepthTest.Always);
        return variant;
    }

    private static async Task<Material?> Load(string name, int queue, int zWrite, DepthTest zTest)
    {
        Material? material = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Material>(name);
        DamageReplayRenderOrder.Validate(material, queue, zWrite, zTest);
        return material;
    }
}
