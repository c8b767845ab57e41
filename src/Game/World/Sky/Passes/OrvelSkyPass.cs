namespace Vantrel.Core;

/// <summary>Base of the sky passes, with their persistent textures.</summary>
internal abstract class OrvelSkyPass(Material material, string name, int order) : RenderPass
{
    /// <summary>Initial value of the textures: for clouds, no light and full transmittance.</summary>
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

    /// <summary>
    /// Adds the pass to the queue if it is wanted. Otherwise counts an idle frame; after many of them, the textures are freed.
    /// </summary>
    public bool EnqueueIf(bool isWanted, PassQueue queue)
    {
        _idleFrames = isWanted ? 0 : _idleFrames + 1;
        if (isWanted)
            queue.Add(this);
        else if (_idleFrames == CloudRenderSettings.IdleReleaseFrames)
            Release();
        return isWanted;
    }

    /// <summary>Frees the textures. They are recreated without history when the pass runs again.</summary>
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

    /// <summary>Scales the size of the camera's picture, down to a minimum in pixels.</summary>
    protected static Int2 Scaled(CameraContext camera, float scale, int minSize) =>
        new(Math.Max((int)MathF.Round(scale * camera.View.Size.X), minSize), Math.Max((int)MathF.Round(scale * camera.View.Size.Y), minSize));

    /// <summary>Recreates the texture unless it matches.</summary>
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

    /// <summary>The part of a texture that one strip covers.</summary>
    protected static RectInt GetTileRect(RenderTexture target, int strip, int strips)
    {
        int from = strip * target.Width / strips, to = (strip + 1) * target.Width / strips;
        return new RectInt(from, 0, Math.Max(to - from, 1), target.Height);
    }
}
