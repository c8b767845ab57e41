namespace Vantrel.Core.GameMode;

/// <summary>Provides the circles in which units clear the fog of war.</summary>
public interface IRtsFogVisionSource
{
    int FogVisionSourceCount { get; }

    /// <summary>Gets the circle in which a unit clears the fog. False if the unit sees nothing for the player.</summary>
    bool TryGetFogVision(int index, out RtsFogVision vision);
}

public struct RtsFogOfWarConfig
{
    public Camera Camera;
    public IRtsFogVisionSource VisionSource;
}

/// <summary>
/// Fog of war of a commander. It tracks what the units see and have seen, and renders two clipmap levels around the view, a fine one and
/// a wide one. Bots ignore the fog.
/// </summary>
public sealed class RtsFogOfWarComponent : GameComponent<RtsFogOfWarConfig>, INotPooled, IRtsFogOfWar, IUpdatable, IQuarterTickable
{
    /// <summary>In metres.</summary>
    private const float NearWorldSize = 2048, FarWorldSize = 16384, ExplorationCellSize = 16, VisibleSoftness = 30;

    /// <summary>A mask is recentred when the view has moved by this fraction of its size.</summary>
    private const float RecentreShare = 0.1f;

    /// <summary>Maximum number of units that light up the fog. Further units still mark the ground as explored.</summary>
    private const int MaxVisions = 32;

    private static readonly ShaderProperty ExploredTexId = ShaderProperty.Id("_FogExploredTex"), WorldRectId = ShaderProperty.Id("_FogWorldRect");
    private static readonly ShaderProperty VisionsId = ShaderProperty.Id("_FogVisions"), VisionCountId = ShaderProperty.Id("_FogVisionCount");
    private static readonly ShaderProperty SoftnessId = ShaderProperty.Id("_FogSoftness"), GroundHeightId = ShaderProperty.Id("_FogGroundHeight");
    private static readonly ShaderProperty NearTexId = ShaderProperty.Id("_FogNearTex"), NearRectId = ShaderProperty.Id("_FogNearWorldRect");
    private static readonly ShaderProperty FarTexId = ShaderProperty.Id("_FogFarTex"), FarRectId = ShaderProperty.Id("_FogFarWorldRect");

    private readonly List<RtsFogVision> _visions = new(MaxVisions);
    private readonly Vector4[] _visionArray = new Vector4[MaxVisions];
    private readonly RtsFogExplorationTree _explorationTree = new();
    private ClipmapLevel _nearLevel = null!, _farLevel = null!;
    private Material? _material, _maskMaterial;

    /// <summary>The point on the ground around which the fog is drawn.</summary>
    private Vector3 _focus;
    private bool _suspended;

    /// <summary>The instance that the render feature uses.</summary>
    public static RtsFogOfWarComponent? Active => Feature?.Fog as RtsFogOfWarComponent;

    public override int UpdateOrder => 200;
    public Material OverlayMaterial => _material!;

    private static RtsFogOfWarRenderFeature? Feature => RpnPipelineUtils.GetRendererFeature<RtsFogOfWarRenderFeature>();

    /// <summary>Shows no fog if its shaders are missing.</summary>
    public override void OnActivate()
    {
        if (RPNQualityManager.Instance.AddRtsFogOfWarRef(out Shader? maskShader) is not { } shader)
            return;

        _nearLevel = new ClipmapLevel(256, NearWorldSize, "RTS Fog Near");
        _farLevel = new ClipmapLevel(128, FarWorldSize, "RTS Fog Far");
        _material = new Material(shader) { Name = "RTS Fog Overlay" };
        _maskMaterial = new Material(maskShader!) { Name = "RTS Fog Mask" };
        _material.Set(NearTexId, _nearLevel.Mask);
        _material.Set(FarTexId, _farLevel.Mask);
        Feature!.Fog = this;
        ResetExploration();
    }

    public void Update(float dt)
    {
        _visions.Clear();
        for (int i = 0; i < Config.VisionSource.FogVisionSourceCount; i++)
        {
            if (Config.VisionSource.TryGetFogVision(i, out RtsFogVision vision))
                _visions.Add(vision);
        }
    }

    public void QuarterTick(float interval)
    {
        if (_material is null)
            return;

        foreach (RtsFogVision vision in _visions)
            _explorationTree.Reveal(ToPlane(vision.Position), vision.Radius);
        if (!_suspended)
            RefreshLevels();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (_material is null)
            return;

        if (Active == this)
            Feature!.Fog = null;
        _nearLevel.Dispose();
        _farLevel.Dispose();
        _material.Dispose();
        _maskMaterial!.Dispose();
        _material = _maskMaterial = null;
        if (RPNQualityManager.IsValid)
            RPNQualityManager.Instance.RemoveRtsFogOfWarRef();
    }

    /// <summary>Hides the fog while the player drives a unit. The units go on exploring.</summary>
    public void SetSuspended(bool suspended)
    {
        _suspended = suspended;
        if (!suspended && _material is not null)
            RefreshLevels();
    }

    public void ResetExploration()
    {
        if (_material is null)
            return;

        // Collect the units' vision anew: after a change of sides, that of the last frame is the enemy's.
        Update(0);
        _explorationTree.Initialize(ResolveCenter(), NearWorldSize, ExplorationCellSize);
        RefreshLevels();
    }

    /// <summary>Whether a unit sees this position. Sight ends in the middle of the soft edge that the fog shows.</summary>
    public bool IsVisible(Vector3 position) => _visions.Exists(vision =>
        vision.Radius - VisibleSoftness / 2 is > 0 and var reach && Vector2.Distance(ToPlane(position), ToPlane(vision.Position)) <= reach);

    public bool IsExplored(Vector3 position) => _explorationTree.IsExplored(ToPlane(position));

    public bool CanRender(Camera camera) => !_suspended && camera == Config.Camera && _material is not null;

    public void RenderMasks(CommandList commands)
    {
        int count = Math.Min(_visions.Count, MaxVisions);
        for (int i = 0; i < count; i++)
            _visionArray[i] = new Vector4(ToPlane(_visions[i].Position), _visions[i].Radius, 0);
        commands.SetGlobal(VisionsId, _visionArray);
        commands.SetGlobal(VisionCountId, new Vector4(count));

        // Render the near level last: the overlay uses this level's softness also for the ground beyond the level.
        _farLevel.Render(commands, _maskMaterial!);
        _nearLevel.Render(commands, _maskMaterial!);
    }

    private static Vector2 ToPlane(Vector3 position) => new(position.X, position.Z);

    private Vector2 ResolveCenter()
    {
        Transform eye = Config.Camera.Transform;
        _focus = Physics.Raycast(eye.Position, eye.Forward, out RayHit ground, FarWorldSize, SceneLayers.EnvironmentMasks) ? ground.Point : eye.Position with { Y = _focus.Y };
        return ToPlane(_focus);
    }

    private void RefreshLevels()
    {
        Vector2 center = ResolveCenter();
        _nearLevel.Refresh(center, _explorationTree);
        _farLevel.Refresh(center, _explorationTree);
        _material!.Set(NearRectId, _nearLevel.WorldRect);
        _material.Set(FarRectId, _farLevel.WorldRect);
        _material.Set(GroundHeightId, _focus.Y);
    }

    /// <summary>One clipmap level: a square mask of the map. It moves by whole texels, so that it does not shimmer.</summary>
    private sealed class ClipmapLevel(int resolution, float worldSize, string name) : IDisposable
    {
        private readonly byte[] _explored = new byte[resolution * resolution];
        private readonly Texture _exploredTex = new(Describe(resolution, PixelFormat.R8)) { Name = name + " Explored" };
        private int _exploredVersion;
        private Vector2? _center;

        /// <summary>Red: visible now. Green: explored.</summary>
        public RenderTexture Mask { get; } = new(Describe(resolution, PixelFormat.Rg8), depth: null) { Name = name };
        public RectF Bounds { get; private set; }
        public Vector4 WorldRect => new(Bounds.X, Bounds.Y, 1 / worldSize, 1 / worldSize);

        private float Texel => worldSize / resolution;

        public void Refresh(Vector2 focus, RtsFogExplorationTree tree)
        {
            Vector2 snapped = Vector2.Round(focus / Texel) * Texel;
            if (_center is not { } center || Vector2.Distance(snapped, center) > RecentreShare * worldSize)
                (_center, Bounds) = (snapped, new RectF(snapped.X - worldSize / 2, snapped.Y - worldSize / 2, worldSize, worldSize));
            else if (_exploredVersion == tree.Version)
                return;

            _exploredVersion = tree.Version;
            tree.Rasterize(_explored, resolution, Bounds);
            RpnPipelineUtils.Current!.Device.Write(_exploredTex, new RectInt(0, 0, resolution, resolution), _explored);
        }

        public void Render(CommandList commands, Material maskMaterial)
        {
            commands.SetTexture(ExploredTexId, _exploredTex);
            commands.SetGlobal(WorldRectId, WorldRect);
            commands.SetGlobal(SoftnessId, new Vector4(MathF.Max(Texel * 1.5f, VisibleSoftness)));
            commands.SetTarget(Mask);
            commands.DrawFullscreen(maskMaterial);
        }

        public void Dispose()
        {
            Mask.Dispose();
            _exploredTex.Dispose();
        }

        private static TextureInfo Describe(int side, PixelFormat format) => new(side, side, format) { Wrap = TextureWrap.Clamp };
    }
}
