namespace Vantrel.Core;

/// <summary>A pass of the sky, with the textures that it keeps from frame to frame.</summary>
internal abstract class OrvelSkyPass(Material material, string name, int order) : RenderPass
{
    /// <summary>No light, and nothing hidden: what textures of clouds and shafts begin with.</summary>
    private static readonly Vector4 FreshClear = Vector4.UnitW;

    private readonly List<RenderTexture> _textures = [];
    private int _idleFrames;
    private int? _lastFrame;

    public override string Name => name;
    public override int Order => order;

    protected Material Material => material;
    protected static IWeatherStateSource Source => WeatherSystem.Instance.StateSource!;
    protected static ref readonly WeatherState State => ref Source.State;
    protected static WeatherQualityTier Tier => WeatherSystem.Instance.Tier;
    protected static SkyLightingProfile Lighting => WeatherSystem.Instance.Catalog!.lighting;

    /// <summary>Once a frame. A pass that is not wanted for long gives its textures back.</summary>
    public bool EnqueueIf(bool isWanted, PassQueue queue)
    {
        _idleFrames = isWanted ? 0 : _idleFrames + 1;
        if (isWanted)
            queue.Add(this);
        else if (_idleFrames == CloudRenderSettings.IdleReleaseFrames)
            Release();
        return isWanted;
    }

    /// <summary>Frees its textures. It makes new ones when it runs again, and remembers nothing then.</summary>
    public void Release()
    {
        _textures.ForEach(static texture => texture.Dispose());
        _textures.Clear();
    }

    public sealed override void Record(CommandList commands, CameraContext camera)
    {
        commands.SetView(camera.ViewBlock);
        Render(commands, camera, ranLastFrame: camera.FrameNumber - _lastFrame <= 1);
        _lastFrame = camera.FrameNumber;
    }

    protected abstract void Render(CommandList commands, CameraContext camera, bool ranLastFrame);

    protected static TextureInfo Describe(Int2 size, PixelFormat format = PixelFormat.Rgba16F) => new(size.X, size.Y, format) { Wrap = TextureWrap.Clamp };

    /// <summary>The camera's picture times a share, but no smaller than so many pixels.</summary>
    protected static Int2 Scaled(CameraContext camera, float scale, int minSize) =>
        new(Math.Max((int)MathF.Round(scale * camera.View.Size.X), minSize), Math.Max((int)MathF.Round(scale * camera.View.Size.Y), minSize));

    /// <summary>Sees to it that the texture is there as described.</summary>
    /// <returns>True if it is new, and cleared.</returns>
    protected bool EnsureTexture(CommandList commands, ref RenderTexture texture, in TextureInfo info, string textureName)
    {
        if (texture is { IsGone: false } && texture.Info == info)
            return false;

        if (_textures.Remove(texture))
            texture.Dispose();
        _textures.Add(texture = new RenderTexture(info, depth: null) { Name = textureName });
        commands.SetTarget(texture);
        commands.ClearColor(FreshClear);
        return true;
    }

    protected void Draw(CommandList commands, RenderTexture target, int pass)
    {
        commands.SetTarget(target);
        commands.DrawFullscreen(material, pass);
    }

    /// <summary>The columns of one of so many strips.</summary>
    protected static RectInt GetTileRect(RenderTexture target, int strip, int strips)
    {
        int from = strip * target.Width / strips, to = (strip + 1) * target.Width / strips;
        return new RectInt(from, 0, Math.Max(to - from, 1), target.Height);
    }
}
