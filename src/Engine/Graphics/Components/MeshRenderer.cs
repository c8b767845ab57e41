namespace Vantrel.Engine;

/// <summary>Draws a mesh at its object's position, with a material for each sub-mesh.</summary>
public sealed class MeshRenderer : SceneComponent, ILodRenderer, IVisibleRenderer
{
    private static readonly List<RenderItem> NoItems = [];

    // In battle, most armour plates and modules are disabled renderers, so this list is made only when needed.
    private List<RenderItem> _items = NoItems;
    private ShaderValues? _overrides;
    [Stored] private Material[] _materials = [];
    private RenderWorld? _world;

    [Stored]
    public Mesh? Mesh
    {
        get;
        set
        {
            if (field == value)
                return;
            CountMesh(value);
            field = value;
            Rebuild();
        }
    }

    /// <summary>One material for each sub-mesh. If there are fewer, the last one is used for the rest.</summary>
    public IReadOnlyList<Material> Materials
    {
        get => _materials;
        set
        {
            _materials = [.. value];
            Rebuild();
        }
    }

    /// <summary>The material of the first sub-mesh. Setting it replaces all materials.</summary>
    public Material? Material
    {
        get => Materials.Count > 0 ? Materials[0] : null;
        set => Materials = value is null ? [] : [value];
    }

    [Stored] public ShadowMode Shadows { get; set { field = value; Update(); } } = ShadowMode.On;

    /// <summary>Eight bits that the shader gets with the mesh.</summary>
    [Stored] public byte RenderingLayers { get; set { field = value; Update(); } } = 1;

    /// <summary>Moves a transparent mesh nearer (negative) or further in the sorting order, in metres.</summary>
    [Stored] public float SortingOffset { get; set { field = value; Update(); } }

    /// <summary>Whether the mesh is hidden although the component is enabled.</summary>
    [Stored] public bool ForceOff { get; set { field = value; Update(); } }

    /// <summary>Values that differ from the material's, for this renderer alone. Numbers may change every frame.</summary>
    public ShaderValues Overrides
    {
        get
        {
            if (_overrides is null)
            {
                _overrides = new ShaderValues();
                foreach (RenderItem item in _items)
                    item.Overrides = _overrides;
            }

            return _overrides;
        }
    }

    /// <summary>Bounds of the mesh in the world; also where nothing is drawn.</summary>
    public Bounds Bounds => Mesh is { } mesh ? mesh.Bounds.Transformed(Transform.Matrix) : new Bounds(Transform.Position, Transform.Position);

    /// <summary>True if a camera drew the mesh in the last frame.</summary>
    public bool IsVisible
    {
        get
        {
            foreach (RenderItem item in _items)
            {
                if (_world is not null && item.LastSeen == _world.FrameNumber)
                    return true;
            }

            return false;
        }
    }

    internal override long Cost => base.Cost + (Mesh?.Cost ?? 0);

    /// <summary>Chooses the LOD; null without any. Set by the LodGroup.</summary>
    internal LodSelector? Detail { get; private set; }
    internal byte DetailLevels { get; private set; } = byte.MaxValue;

    void ILodRenderer.SetLod(LodSelector? detail, byte levels)
    {
        Detail = detail;
        DetailLevels = levels;
        Rebuild();
    }

    protected override void OnEnabled()
    {
        _world = Object.Host.Service<RenderPipeline>().World;
        Rebuild();
    }

    protected override void OnDisabled()
    {
        RemoveItems();
        _world = null;
    }

    private void Rebuild()
    {
        if (_world is null or { IsDrawn: false })
            return;

        RemoveItems();
        if (Mesh is not { } mesh || Materials.Count == 0)
            return;

        if (_items == NoItems)
            _items = new List<RenderItem>(mesh.SubMeshes.Length);
        for (int part = 0; part < mesh.SubMeshes.Length; part++)
        {
            // Skip missing materials: a file may name one that no package has.
            if (_materials[Math.Min(part, _materials.Length - 1)] is not { } material)
                continue;

            var item = new RenderItem(mesh, material, part)
            {
                Transform = Transform,
                Overrides = _overrides,
                Lod = Detail,
                LodMask = DetailLevels
            };
            _items.Add(item);
            _world.Add(item);
        }

        if (mesh is DynamicMesh changing)
            changing.Reshaped += Update;
        Update();
    }

    private void Update()
    {
        foreach (RenderItem item in _items)
        {
            item.Shadows = Shadows;
            item.RenderingLayers = RenderingLayers;
            item.SortingOffset = SortingOffset;
            item.IsHidden = ForceOff;
            item.Changed();
        }
    }

    private void RemoveItems()
    {
        if (_items.Count > 0 && _items[0].Mesh is DynamicMesh changing)
            changing.Reshaped -= Update;
        foreach (RenderItem item in _items)
            _world!.Remove(item);
        if (_items.Count > 0)
            _items.Clear();
    }
}
