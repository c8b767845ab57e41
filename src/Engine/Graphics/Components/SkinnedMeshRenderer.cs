namespace Vantrel.Engine;

/// <summary>
/// Draws a mesh that is deformed by bones and blend shapes. A mesh without bones follows its own object. Far away, and in all shadows, a
/// coarser LOD is drawn if there is one.
/// </summary>
public sealed class SkinnedMeshRenderer : SceneComponent, IBlendShapes, IVisibleRenderer, IInstanceSource
{
    /// <summary>At an LOD bias of 1, an object of 1 m uses the next LOD below these fractions of the image's height.</summary>
    private static readonly float[] DetailHeights = [0.11f, 0.03f];

    /// <summary>The nodes that move the mesh, in the order of <see cref="Mesh.Bones"/>.</summary>
    public Transform?[] Bones = [];

    /// <summary>LODs on the same bones with fewer triangles, the coarsest last. Up to two are used.</summary>
    public Mesh[] CoarseMeshes = [];

    private readonly List<RenderItem> _items = [];
    private float[] _weights = [];
    private InstanceRecord[] _records = [];
    private Bounds _bounds;
    private BlendShapeMesh? _shaped;
    private RenderWorld? _world;
    private int _preparedAt = -1;

    [Stored]
    public Mesh? Mesh
    {
        get;
        set
        {
            CountMesh(value);
            (field, _shaped) = (value, null);
            Rebuild();
        }
    }

    /// <summary>One material for each sub-mesh. If there are fewer, the last one is used for the rest.</summary>
    [Stored] public Material[] Materials { get; set { field = value; Rebuild(); } } = [];

    [Stored] public ShadowMode Shadows { get; set { field = value; Rebuild(); } } = ShadowMode.On;

    /// <inheritdoc cref="MeshRenderer.RenderingLayers"/>
    [Stored] public byte RenderingLayers { get; set { field = value; Rebuild(); } } = 1;

    /// <inheritdoc cref="MeshRenderer.Overrides"/>
    public ShaderValues Overrides { get; } = new();

    internal override long Cost => SceneBudget.Watched + (Mesh?.Cost ?? 0);

    public bool IsVisible
    {
        get
        {
            foreach (RenderItem item in _items)
            {
                if (item.LastSeen == _world!.FrameNumber)
                    return true;
            }

            return false;
        }
    }

    Bounds IInstanceSource.InstanceBounds => _bounds;

    public float GetShapeWeight(int shape) => (uint)shape < _weights.Length ? _weights[shape] : 0;

    public void SetShapeWeight(int shape, float weight)
    {
        int shapes = Mesh?.BlendShapes.Length ?? 0;
        if (_weights.Length != shapes)
            _weights = new float[shapes];
        if ((uint)shape < shapes)
            _weights[shape] = weight;
    }

    int IInstanceSource.PrepareInstances()
    {
        if (_preparedAt == _world!.FrameNumber)
            return _records.Length;

        _preparedAt = _world.FrameNumber;
        _bounds = UpdateBoneMatrices(Mesh!);

        // Only the finest LOD has blend shapes, so they are applied only while that LOD is visible.
        if (_items[0].LastSeen >= _preparedAt - 1)
            _shaped?.Take(_weights);
        return _records.Length;
    }

    bool IInstanceSource.IsMirrored => _records[0].IsMirrored;

    void IInstanceSource.Write(Span<InstanceRecord> records, in InstanceLook look)
    {
        _records[0].Look = look;
        _records.CopyTo(records);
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

    protected override void OnRemoved() => _shaped?.Mesh.Dispose();

    /// <summary>Computes the skinning matrices, and returns the bounds of the posed mesh.</summary>
    private Bounds UpdateBoneMatrices(Mesh mesh)
    {
        if (_records.Length != Math.Max(1, mesh.Bones.Length))
            _records = new InstanceRecord[Math.Max(1, mesh.Bones.Length)];
        if (mesh.Bones.Length == 0)
        {
            _records[0] = new InstanceRecord(Transform.Matrix, default);
            return mesh.Bounds.Transformed(Transform.Matrix);
        }

        Bounds[] boxes = mesh.BoneBounds;
        Bounds all = Bounds.Empty;
        for (int i = 0; i < _records.Length; i++)
        {
            Matrix4x4 matrix = i < Bones.Length && Bones[i] is { } bone ? mesh.Bones[i].InverseBindPose * bone.Matrix : Transform.Matrix;
            _records[i] = new InstanceRecord(matrix, default);
            all = all.Union(boxes[i].Transformed(matrix));
        }

        return all;
    }

    private void Rebuild()
    {
        if (_world is null or { IsDrawn: false })
            return;

        RemoveItems();
        if (Mesh is not { } mesh || Materials.Length == 0)
            return;

        if (mesh.BlendShapes.Length > 0)
            _shaped ??= new BlendShapeMesh(mesh);
        Mesh[] forms = [_shaped?.Mesh ?? mesh, .. CoarseMeshes.Where(coarse => coarse?.Bones.Length == mesh.Bones.Length).Take(DetailHeights.Length)];
        _preparedAt = -1;
        if (forms.Length == 1)
        {
            Add(forms[0], Shadows, null, byte.MaxValue);
            return;
        }

        var detail = new LodSelector { Transform = Transform, Heights = [.. DetailHeights.Take(forms.Length - 1), 0] };
        for (int level = 0; level < forms.Length && Shadows != ShadowMode.Only; level++)
            Add(forms[level], ShadowMode.Off, detail, (byte)(1 << level));
        if (Shadows != ShadowMode.Off)
            Add(forms[^1], ShadowMode.Only, null, byte.MaxValue);
    }

    private void Add(Mesh mesh, ShadowMode shadows, LodSelector? detail, byte levels)
    {
        for (int part = 0; part < mesh.SubMeshes.Length; part++)
        {
            // Skip missing materials: a file may name one that no package has.
            if (Materials[Math.Min(part, Materials.Length - 1)] is not { } material)
                continue;

            var item = new RenderItem(mesh, material, part)
            {
                Transform = Transform,
                Source = this,
                Overrides = Overrides,
                IsSkinned = mesh.Bones.Length > 0,
                Shadows = shadows,
                RenderingLayers = RenderingLayers,
                Lod = detail,
                LodMask = levels
            };
            _items.Add(item);
            _world!.Add(item);
        }
    }

    private void RemoveItems()
    {
        foreach (RenderItem item in _items)
            _world!.Remove(item);
        _items.Clear();
    }
}
