namespace Vantrel.Engine;

/// <summary>Base class for ribbons through some points, such as trails and lines.</summary>
public abstract class RibbonRenderer : SceneComponent, IInstanceSource
{
    private RenderItem? _item;
    private RenderWorld? _world;
    private RibbonPoint[] _points = new RibbonPoint[16];
    private int _count;
    private Bounds _bounds = Bounds.Empty;

    [Stored] public Material? Material { get; set { field = value; Rebuild(); } }

    /// <summary>Width in metres, from one end to the other.</summary>
    [Stored] public EffectValue Width = 1;

    /// <summary>Colour, from one end to the other.</summary>
    [Stored] public EffectColor Tint = EffectColor.White;

    /// <summary>Metres after which the texture begins anew; 0 stretches it over the whole length.</summary>
    public float TileLength;

    /// <summary>Whether the ribbon lies flat, perpendicular to its node's Y axis, instead of turning to the viewer.</summary>
    public bool IsFlat;

    /// <summary>Moves the ribbon nearer (negative) or further in the sorting order of transparent things, in metres.</summary>
    [Stored] public float SortingOffset { get; set { field = value; Rebuild(); } }

    Bounds IInstanceSource.InstanceBounds => _bounds;

    int IInstanceSource.PrepareInstances()
    {
        _count = CountPoints();
        if (_count < 2)
            return 0;

        if (_points.Length < _count)
            _points = new RibbonPoint[Math.Max(_count, _points.Length * 2)];
        FillPoints(_points.AsSpan(0, _count));
        Dress(_points.AsSpan(0, _count));
        return _count;
    }

    void IInstanceSource.Write(Span<InstanceRecord> records, in InstanceLook look) => RibbonPoint.Write(_points.AsSpan(0, _count), records, look);

    /// <summary>Returns the number of points. Called before <see cref="FillPoints"/>.</summary>
    private protected abstract int CountPoints();

    /// <summary>Sets the points' positions in the world, and their normals if the ribbon is flat.</summary>
    private protected abstract void FillPoints(Span<RibbonPoint> points);

    protected override void OnEnabled()
    {
        _world = Object.Host.Service<RenderPipeline>().World;
        Enter();
    }

    protected override void OnDisabled()
    {
        Leave();
        _world = null;
    }

    /// <summary>Sets width, colour and texture coordinate along the ribbon.</summary>
    private void Dress(Span<RibbonPoint> points)
    {
        float length = 0;
        for (int i = 1; i < points.Length; i++)
            length += Vector3.Distance(points[i - 1].Place, points[i].Place);

        float scale = 1 / MathF.Max(length, 1e-4f), along = 0, widest = 0;
        Bounds bounds = Bounds.Empty;
        for (int i = 0; i < points.Length; i++)
        {
            ref RibbonPoint p = ref points[i];
            if (i > 0)
                along += Vector3.Distance(points[i - 1].Place, p.Place);
            p.Width = Width.At(along * scale, 0);
            p.Tint = Tint.At(along * scale, 0);
            p.Along = TileLength > 0 ? along / TileLength : along * scale;
            widest = MathF.Max(widest, p.Width);
            bounds = bounds.Union(p.Place);
        }

        _bounds = bounds.Grown(widest);
    }

    private void Rebuild()
    {
        Leave();
        _item = null;
        Enter();
    }

    private void Enter()
    {
        if (_world is not { IsDrawn: true } || Material is not { } material)
            return;

        // Tracers are enabled with every shot, so the item is kept.
        _item ??= new RenderItem(EffectPacking.Quad, material) { Source = this, Shadows = ShadowMode.Off, SortingOffset = SortingOffset };
        _item.Layer = Object.Layer;
        _world.Add(_item);
    }

    private void Leave()
    {
        if (_item is not null)
            _world?.Remove(_item);
    }
}
