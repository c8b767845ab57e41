namespace Vantrel.Engine;

/// <summary>
/// Draws a mesh, or several in turn, at many positions at once, such as the links of a track. The owner writes the positions of the links,
/// usually in a job, which is completed when the renderer needs them.
/// </summary>
public sealed class ChainRenderer : SceneComponent, ILodRenderer
{
    private readonly List<ChainPart> _parts = [];
    private RenderWorld? _world;
    private LodSelector? _detail;
    private byte _detailLevels = byte.MaxValue;
    private JobHandle _job;
    private bool _hasJob;

    [Stored] public List<Mesh> Meshes { get; set { field = value; Rebuild(); } } = [];

    /// <summary>One material for each mesh. If there are fewer, the last one is used for the rest.</summary>
    [Stored] public List<Material> Materials { get; set { field = value; Rebuild(); } } = [];
    [Stored] public Vector3 LinkScale { get; set; } = Vector3.One;
    [Stored] public ShadowMode Shadows { get; set { field = value; Update(); } } = ShadowMode.On;

    /// <summary>Whether the chain is hidden although the component is enabled.</summary>
    [Stored] public bool ForceOff { get; set { field = value; Update(); } }

    /// <summary>Positions of the links, relative to this object. A job may write them; see <see cref="CompleteAfter"/>.</summary>
    public WorldPose[] Links { get; private set; } = [];

    /// <summary>False while the component is disabled, and without a graphics device. The links need no positions then.</summary>
    public bool IsDrawn => _world is { IsDrawn: true };

    /// <summary>The box around all links in the world.</summary>
    public Bounds Bounds
    {
        get
        {
            Complete();
            Bounds box = Bounds.Empty;
            foreach (WorldPose link in Links)
                box = box.Union(link.Position);
            return box.Grown(Reach).Transformed(Transform.Matrix);
        }
    }

    private float Reach
    {
        get
        {
            float reach = 0;
            foreach (Mesh mesh in Meshes)
                reach = MathF.Max(reach, MathF.Max(mesh.Bounds.Min.Length(), mesh.Bounds.Max.Length()));
            return reach * MathF.Max(MathF.Abs(LinkScale.X), MathF.Max(MathF.Abs(LinkScale.Y), MathF.Abs(LinkScale.Z)));
        }
    }

    /// <summary>Sets the number of links. Their old positions are lost.</summary>
    public void SetCount(int count)
    {
        Complete();
        Links = new WorldPose[count];
        Array.Fill(Links, new WorldPose(Vector3.Zero, Quaternion.Identity));
    }

    /// <summary>Sets the job that positions the links. Drawing waits for it.</summary>
    public void CompleteAfter(JobHandle job)
    {
        Complete();
        _job = job;
        _hasJob = true;
    }

    void ILodRenderer.SetLod(LodSelector? detail, byte levels)
    {
        (_detail, _detailLevels) = (detail, levels);
        Rebuild();
    }

    internal void Complete()
    {
        if (!_hasJob)
            return;

        _hasJob = false;
        Jobs.Complete(_job);
    }

    protected override void OnEnabled()
    {
        _world = Object.Host.Service<RenderPipeline>().World;
        Rebuild();
    }

    protected override void OnDisabled()
    {
        Complete();
        Clear();
        _world = null;
    }

    private void Rebuild()
    {
        if (_world is not { IsDrawn: true })
            return;

        Clear();
        for (int i = 0; i < Meshes.Count && Materials.Count > 0; i++)
        {
            var part = new ChainPart(this, i, Meshes.Count);
            part.Item = new RenderItem(Meshes[i], Materials[Math.Min(i, Materials.Count - 1)])
            {
                Source = part,
                Transform = Transform,
                Lod = _detail,
                LodMask = _detailLevels
            };
            _parts.Add(part);
            _world.Add(part.Item);
        }

        Update();
    }

    private void Update()
    {
        foreach (ChainPart part in _parts)
        {
            part.Item.Shadows = Shadows;
            part.Item.IsHidden = ForceOff;
        }
    }

    private void Clear()
    {
        foreach (ChainPart part in _parts)
            _world!.Remove(part.Item);
        _parts.Clear();
    }
}
