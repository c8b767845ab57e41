namespace Vantrel.Core.AssetSystem;

/// <summary>The materials of the views into a hit tank. They are there soon after the start.</summary>
public sealed class DamageReplayAssetManager : IManager<DamageReplayAssetManager>
{
    private readonly Dictionary<Material, Material> _xrayViewVariants = [], _projectileViewVariants = [];

    public Material? hitBoxMat { get; private set; }
    public Material? hitBoxFadeMat { get; private set; }
    public Material? internalModuleMat { get; private set; }
    public Material? internalModuleOutlineMat { get; private set; }

    /// <summary>A copy that shows through everything. Of several queues the first one asked for holds.</summary>
    public Material GetXRayViewVariant(Material source, int renderQueue)
    {
        if (!_xrayViewVariants.TryGetValue(source, out Material? variant))
        {
            _xrayViewVariants.Add(source, variant = new Material(source) { Queue = renderQueue });
            variant.Set(DamageReplayRenderOrder.ZWrite, 0);
            variant.Set(DamageReplayRenderOrder.ZTest, (int)DepthTest.Always);
        }

        return variant;
    }

    /// <summary>A copy for the shell and its trail, which are drawn last.</summary>
    public Material GetProjectileViewVariant(Material source)
    {
        if (!_projectileViewVariants.TryGetValue(source, out Material? variant))
            _projectileViewVariants.Add(source, variant = new Material(source) { Queue = DamageReplayRenderOrder.Projectile });
        return variant;
    }

    /// <summary>Forgets the copies made for one map.</summary>
    public void Clear()
    {
        _xrayViewVariants.Clear();
        _projectileViewVariants.Clear();
    }

    protected override void OnFirstFrame() => LoadAsync().Forget("Loading the materials of damage replays");

    private async Task LoadAsync()
    {
        hitBoxMat = await Load("replayhitbox.mat", DamageReplayRenderOrder.HitBox, 0, DepthTest.LessEqual);
        hitBoxFadeMat = await Load("replayfadehitbox.mat", DamageReplayRenderOrder.HitBoxFade, 0, DepthTest.LessEqual);
        internalModuleMat = await Load("replayinternalmodule.mat", DamageReplayRenderOrder.InternalModule, 1, DepthTest.LessEqual);
        internalModuleOutlineMat = await Load("replayoutlineinternalmodule.mat", DamageReplayRenderOrder.DamagedModule, 1, DepthTest.Always);
    }

    private static async Task<Material?> Load(string name, int queue, int zWrite, DepthTest zTest)
    {
        Material? material = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Material>(name);
        DamageReplayRenderOrder.Validate(material, queue, zWrite, zTest);
        return material;
    }
}
