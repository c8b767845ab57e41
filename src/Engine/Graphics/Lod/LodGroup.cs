namespace Vantrel.Engine;

/// <summary>One level of detail (LOD), and the smallest size at which it is used.</summary>
public sealed class LodLevel
{
    /// <summary>Smallest height in the image, as a fraction of the image's height.</summary>
    public float Height;
    public List<ILodRenderer> Renderers = [];
}

/// <summary>
/// Shows a thing in one of several LODs, the simpler the smaller it is in the image. Each camera chooses for itself. The last LOD may be an
/// impostor.
/// </summary>
public sealed class LodGroup : SceneComponent
{
    public const int MaxLevels = 8;

    private readonly LodSelector _detail = new();

    /// <summary>From the finest to the coarsest. Below the last one's height the thing is not shown at all.</summary>
    [Stored] public List<LodLevel> Levels { get; set { field = value; Rebuild(); } } = [];

    /// <summary>Always shows this LOD; -1 lets the size decide.</summary>
    public int ForcedLevel
    {
        get => _detail.Forced;
        set => _detail.Forced = Math.Clamp(value, -1, Math.Max(0, Levels.Count - 1));
    }

    /// <summary>The LOD that this camera would show at normal quality, or -1 for none. Works without a graphics device too.</summary>
    public int LevelFor(Camera camera)
    {
        CameraView view = camera.ViewFor(camera.PixelSize);
        return _detail.SelectLevel(view.Position, view.Magnification, view.IsOrthographic);
    }

    /// <summary>The given renderers without those that belong to coarser LODs only: what is seen from close by.</summary>
    public IEnumerable<MeshRenderer> WithoutCoarser(IEnumerable<MeshRenderer> renderers) =>
        renderers.Where(renderer => Levels.FindIndex(level => level.Renderers.Contains(renderer)) <= 0);

    /// <summary>Must be called after changing a level or a mesh.</summary>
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

    /// <summary>Measures all LODs together, because some may not be positioned yet, such as the links of a track.</summary>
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
