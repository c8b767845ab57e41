namespace Vantrel.Engine;

/// <summary>One form of a thing, and down to which size it is good enough.</summary>
public sealed class LodLevel
{
    /// <summary>The least share of the picture's height at which it is shown.</summary>
    public float Height;
    public List<ILodRenderer> Renderers = [];
}

/// <summary>
/// Shows a thing in one of several forms, the simpler the smaller it is in the picture. Each camera chooses for itself.
/// The last form may be a card with a picture on it.
/// </summary>
public sealed class LodGroup : SceneComponent
{
    public const int MaxLevels = 8;

    private readonly LodSelector _detail = new();

    /// <summary>From the finest to the coarsest. Below the last one's height the thing is not shown at all.</summary>
    [Stored] public List<LodLevel> Levels { get; set { field = value; Rebuild(); } } = [];

    /// <summary>Always shows this level; -1 lets the size decide.</summary>
    public int ForcedLevel
    {
        get => _detail.Forced;
        set => _detail.Forced = Math.Clamp(value, -1, Math.Max(0, Levels.Count - 1));
    }

    /// <summary>The level that this camera would show at the usual quality, or -1 for none. It works without a picture too.</summary>
    public int LevelFor(Camera camera)
    {
        CameraView view = camera.ViewFor(camera.PixelSize);
        return _detail.SelectLevel(view.Position, view.Magnification, view.IsOrthographic);
    }

    /// <summary>Those of them that are seen from close by: all but what belongs to coarser levels only.</summary>
    public IEnumerable<MeshRenderer> WithoutCoarser(IEnumerable<MeshRenderer> renderers) =>
        renderers.Where(renderer => Levels.FindIndex(level => level.Renderers.Contains(renderer)) <= 0);

    /// <summary>To be called after changing levels or meshes.</summary>
    public void Rebuild()
    {
        if (!IsWorking)
            return;

        if (Levels.Count > MaxLevels)
            throw new InvalidOperationException($"'{Name}' has {Levels.Count} levels of detail; there can be {MaxLevels}.");

        _detail.Heights = [.. Levels.Select(static level => level.Height)];
        MeasureSize();
        foreach (ILodRenderer renderer in Renderers())
            renderer.SetLod(_detail, LevelsOf(renderer));
    }

    protected override void OnEnabled() => Rebuild();

    protected override void OnDisabled()
    {
        foreach (ILodRenderer renderer in Renderers())
            renderer.SetLod(null, byte.MaxValue);
    }

    private IEnumerable<ILodRenderer> Renderers() => Levels.SelectMany(static level => level.Renderers).Distinct();

    private byte LevelsOf(ILodRenderer renderer)
    {
        int levels = 0;
        for (int i = 0; i < Levels.Count; i++)
            levels |= Levels[i].Renderers.Contains(renderer) ? 1 << i : 0;
        return (byte)levels;
    }

    /// <summary>All forms together: the links of a track, for one, may not have been placed yet.</summary>
    private void MeasureSize()
    {
        Bounds box = Bounds.Empty;
        foreach (ILodRenderer renderer in Renderers())
            box = box.Union(renderer.Bounds);

        _detail.Transform = Transform;
        _detail.Center = box.IsEmpty ? Vector3.Zero : Transform.ToLocal(box.Center);
        _detail.Size = MathF.Max(0.01f, MathF.Max(box.Size.X, MathF.Max(box.Size.Y, box.Size.Z)));
    }
}
