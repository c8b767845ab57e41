/*
 * Builds the visible sea from clipmap rings and a far disc, and moves it with the origin that the
 * state source gives. OnActivate creates the root, which must exist before ApplyTier builds blocks
 * under it. Update then moves the root and tells each material how many waves to add up. The index
 * in the list of materials is the ring's number, with the far disc last, and Update relies on that
 * order. Clear frees blocks, meshes and materials together, before a rebuild and on deactivation.
 */
namespace Vantrel.Core;

public readonly record struct WaterSurfaceComponentConfig(IWaterStateSource Source, WaterCatalog Catalog, WaterTuning Tuning, Transform Root);

/// <summary>Keeps the rings of the sea under the camera. Each has its own material, and adds up only those waves that its grid can show.</summary>
public sealed class WaterSurfaceComponent : GameComponent<WaterSurfaceComponentConfig>, INotPooled, IUpdatable
{
    /// <summary>The materials of the rings, then that of the far disc.</summary>
    private readonly List<Material> _materials = [];
    /// <summary>
    /// Owned here: Clear disposes of them, so nothing else may hold on to a mesh.
    /// </summary>
    private readonly List<Mesh> _meshes = [];
    private SceneObject? _root;
    private WaterQualityTier _tier;
    private bool _debugViews;

    /// <summary>
    /// False where no graphics API runs, as on a server without a display.
    /// </summary>
    public static bool TessellationSupported => SceneHost.Current.Service<RenderPipeline>().Device.Api != GraphicsApi.None;

    public override int UpdateOrder => 200;
    public bool TessellationActive => _tier.tessellation && TessellationSupported;
    public Shader? SurfaceShader => Config.Catalog.surfaceMaterial?.Shader;
    public int ShaderMaximumLod => SurfaceShader?.MaximumLod ?? 0;

    public override void OnActivate() => _root = Scene.Create("OrvelWaterSurface", Config.Root);

    public void Update(float dt)
    {
        IWaterStateSource source = Config.Source;
        var middle = new Vector3(source.State.origin.X, source.State.seaLevel, source.State.origin.Y);
        // The origin is a 2D vector whose Y is the world's Z. The pose is written only if it
        // differs, which spares the blocks below needless transform updates.
        if (_root!.Transform.Position != middle || _root.Transform.Rotation != Quaternion.Identity)
            _root.Transform.SetPose(middle, Quaternion.Identity);

        for (int ring = 0; ring < _materials.Count; ring++)
        {
            // The index past the last ring is the far disc, which is flat and adds no waves. A
            // ring with a spacing of 4 m takes waves longer than 4 * 1.5 = 6 m. The count selects
            // the first entries of the buffer, so this relies on the longest waves coming first.
            int count = ring == source.Layout.ringCount ? 0
                : Math.Min(source.VisibleWaveCount, source.Waves.CountWithWavelengthAbove(source.Layout.Spacing(ring) * WaterClipmapLayout.MinCellsPerWavelength));
            _materials[ring].Set(WaterShaderIds.MatWaveCount, count);
            // The waves that the grid leaves out still reach the shader as slope variance; for the
            // far disc, with a count of 0, that covers all waves.
            _materials[ring].Set(WaterShaderIds.MatWaveVarianceTail, source.Waves.SlopeVarianceFrom(count));
        }
    }

    public override void OnDeactivate()
    {
        // The limit sits on the shared shader and outlives this component, so it is put back.
        SurfaceShader?.MaximumLod = WaterShaderIds.ShaderLodTessellated;
        // Must precede the destruction of the root, through whose children Clear finds the blocks.
        Clear();
        SceneNodeManager.ObjectDestroy(_root);
        base.OnDeactivate();
    }

    public void ApplyTier(in WaterQualityTier tier)
    {
        // Must be evaluated before _tier is overwritten, as it compares the old tier with the new.
        // Without materials there is nothing to reuse, so the rings are built.
        bool fits = _materials.Count > 0 && Shape(_tier) == Shape(tier);
        _tier = tier;
        SurfaceShader?.MaximumLod = TessellationActive ? WaterShaderIds.ShaderLodTessellated : WaterShaderIds.ShaderLodPlain;
        if (!fits)
            Rebuild();

        // The tier's values that are baked into meshes and materials. A further one used by
        // Rebuild or AddMaterial must be added here, or changing it would leave the old rings in
        // place.
        static (int, int, int, bool, bool) Shape(in WaterQualityTier tier) => (tier.ringCount, tier.ringCells, tier.farRingStart, tier.refraction, tier.lite);
    }

    public void Rebuild()
    {
        Clear();
        if (Config.Catalog.surfaceMaterial is not { } template)
            return;

        WaterClipmapLayout layout = Config.Source.Layout;
        for (int ring = 0; ring < layout.ringCount; ring++)
        {
            Material material = AddMaterial(template, $"OrvelWater ring {ring}", layout.Spacing(ring), fades: ring == layout.ringCount - 1, isFar: ring >= _tier.farRingStart);
            foreach (Mesh block in WaterClipmapMesh.BuildRing(layout, ring))
                AddBlock(block, material);
        }

        // The disc starts at the last ring's outer radius with the same number of cells per side,
        // so that their vertices coincide. With a base spacing of 0.5 m, 6 rings and 64 cells,
        // that radius is 32 * 16 = 512 m.
        AddBlock(WaterClipmapMesh.BuildFarDisc(layout.Radius, Config.Tuning.farDiscRadius, layout.ringCells), AddMaterial(template, "OrvelWater far", layout.Radius, fades: true, isFar: true));
    }

    public void SetDebugViews(bool enabled)
    {
        // Remembered so that materials made by a later rebuild get the same keyword.
        _debugViews = enabled;
        foreach (Material material in _materials)
            material.SetKeyword(WaterShaderIds.KeywordDebug, enabled);
    }

    private Material AddMaterial(Material template, string name, float spacing, bool fades, bool isFar)
    {
        var material = new Material(template) { Name = name };
        material.Set(WaterShaderIds.MatRingSpacing, spacing);
        material.Set(WaterShaderIds.MatRingOuterFade, fades ? 1 : 0);
        material.SetKeyword(WaterShaderIds.KeywordFar, isFar);
        material.SetKeyword(WaterShaderIds.KeywordLite, _tier.lite);
        material.SetKeyword(WaterShaderIds.KeywordRefraction, _tier.refraction && !isFar);
        material.SetKeyword(WaterShaderIds.KeywordDebug, _debugViews);
        _materials.Add(material);
        return material;
    }

    private void AddBlock(Mesh mesh, Material material)
    {
        SceneObject block = Scene.Create(mesh.Name, _root!.Transform);
        block.Layer = SceneLayers.WaterLayer;
        block.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Material, renderer.Shadows) = (mesh, material, ShadowMode.Off));
        _meshes.Add(mesh);

        // Queue the upload now, not when the block is first seen.
        SceneHost.Current.Service<RenderPipeline>().Device.Uploads.Add(mesh);
    }

    private void Clear()
    {
        // The meshes are freed now, so the blocks must not keep them until the end of the frame.
        foreach (Transform block in _root.Exists() ? _root.Transform.Children.ToArray() : [])
        {
            block.Object.Get<MeshRenderer>()?.Mesh = null;
            // The loop runs over a copy of the children, so removing a block cannot disturb it.
            block.Object.Destroy();
        }

        _meshes.ForEach(static mesh => mesh.Dispose());
        _meshes.Clear();
        _materials.Clear();
    }
}
