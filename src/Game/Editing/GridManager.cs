namespace Vantrel.Core;

/// <summary>The editors' ground grid. It moves with the camera by whole cells, so that it seems endless.</summary>
public sealed class GridManager : IManager<GridManager>
{
    /// <summary>In metres: lifts the grid above the ground, against z-fighting.</summary>
    private const float HeightOffset = 0.02f;

    private const float QuadExtent = 500, CoarseMultiplier = 10;

    /// <summary>Distance in metres at which the lines have faded out.</summary>
    private const float FadeDistance = 200;

    private const float FineAlpha = 0.15f, CoarseAlpha = 0.35f;

    private static readonly ShaderProperty GridColorId = ShaderProperty.Id("_GridColor"), FineGridSizeId = ShaderProperty.Id("_FineGridSize"),
        CoarseGridSizeId = ShaderProperty.Id("_CoarseGridSize"), FineAlphaId = ShaderProperty.Id("_FineAlpha"),
        CoarseAlphaId = ShaderProperty.Id("_CoarseAlpha"), FadeDistanceId = ShaderProperty.Id("_FadeDistance");

    private Material _material = null!;
    private MeshRenderer? _sheet;

    /// <summary>Colour of the lines. Its alpha is multiplied with that of the fine or coarse lines.</summary>
    public Color GridColor { get; set; } = new(0.5f, 0.5f, 0.5f);

    /// <summary>In metres. Coarse cells are ten times as wide.</summary>
    public float FineGridSize { get; set => (field, CoarseGridSize) = (value, value * CoarseMultiplier); } = 1;

    public float CoarseGridSize { get; set; } = CoarseMultiplier;

    /// <summary>Height of the grid in metres, for maps whose ground would hide a grid at height 0.</summary>
    public float Height { get; set; }

    public bool Visible { get => _sheet is { Enabled: true }; set => _sheet?.Enabled = value; }

    protected override void OnFirstFrame()
    {
        _material = new Material(Shaders.Get("infinitegrid"));
        _material.Set(FineAlphaId, FineAlpha);
        _material.Set(CoarseAlphaId, CoarseAlpha);
        _material.Set(FadeDistanceId, FadeDistance);
        var quad = new Mesh(
            [new(-QuadExtent, 0, -QuadExtent), new(-QuadExtent, 0, QuadExtent), new(QuadExtent, 0, QuadExtent), new(QuadExtent, 0, -QuadExtent)], [0, 1, 2, 0, 2, 3])
        { Name = "InfiniteGridQuad" };
        _sheet = Scene.Create("InfiniteGrid", Transform).Add<MeshRenderer>(sheet =>
            (sheet.Mesh, sheet.Material, sheet.Shadows, sheet.Enabled) = (quad, _material, ShadowMode.Off, false));
    }

    protected override void OnLateFrame(float dt)
    {
        if (!Visible || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        // Move by whole cells, so that the lines stay in place.
        Vector3 eye = camera.Transform.Position;
        _sheet!.Transform.Position = new Vector3(MathF.Round(eye.X / CoarseGridSize) * CoarseGridSize, Height + HeightOffset, MathF.Round(eye.Z / CoarseGridSize) * CoarseGridSize);
        _material.Set(GridColorId, GridColor);
        _material.Set(FineGridSizeId, FineGridSize);
        _material.Set(CoarseGridSizeId, CoarseGridSize);
    }

    protected override void OnRemoved()
    {
        _sheet?.Mesh?.Dispose();
        _material?.Dispose();
        base.OnRemoved();
    }
}
