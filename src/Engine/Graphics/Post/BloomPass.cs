/*
 * Gathers the scene's bright light in a chain of ever smaller textures, adds them together on the
 * way back up, and leaves the sum bound as _Bloom. Record plans both directions and Run draws each
 * single step. The pass is ordered just before FinalPass, which hands the bloom's intensity to its
 * own shader.
 */
namespace Vantrel.Engine;

/// <summary>Bloom: blurs bright light by scaling the image down step by step and up again.</summary>
internal sealed class BloomPass : RenderPass
{
    private const int MaxMips = 6;
    private const int MinMipHeight = 16;

    private static readonly ShaderProperty Source = ShaderProperty.Id("_Source");
    private static readonly ShaderProperty Bloom = ShaderProperty.Id("_Bloom");
    private static readonly ShaderProperty Values = ShaderProperty.Id("_BloomValues");

    private readonly Material _material = new(Shaders.Get("bloom"));
    private readonly List<RenderTexture> _steps = [];

    public override int Order => PassOrder.Post - 10;
    public override string Name => "bloom";

    public override void Record(CommandList commands, CameraContext camera)
    {
        PostSettings post = camera.Post;
        if (post.BloomIntensity <= 0 || !camera.Pipeline.Quality.Hdr)
        {
            // Clears the binding, which could otherwise still hold the bloom of an earlier frame
            // or camera.
            commands.SetTexture(Bloom, null);
            return;
        }

        TexturePool pool = camera.Pipeline.Device.Temporary;
        Texture source = camera.Color;
        Int2 size = camera.Color.Size;
        commands.SetGlobal(Values, new Vector4(post.BloomThreshold, post.BloomSpread, 0, 0));
        // Stops after six steps or before a height below 16: 1080 lines give 540, 270, 135, 67, 33
        // and 16; 720 lines stop after five, at 22.
        while (_steps.Count < MaxMips && size.Y / 2 >= MinMipHeight)
        {
            size = new Int2(Math.Max(1, size.X / 2), size.Y / 2);
            RenderTexture step = pool.Rent(new TextureInfo(size.X, size.Y, PixelFormat.Rgba16F) { Wrap = TextureWrap.Clamp });
            Run(commands, source, step, pass: _steps.Count == 0 ? 0 : 1);
            _steps.Add(step);
            source = step;
        }

        // Adds each smaller image to the next larger one.
        for (int i = _steps.Count - 1; i > 0; i--)
            Run(commands, _steps[i], _steps[i - 1], pass: 2);

        if (_steps.Count > 0)
            commands.SetTexture(Bloom, _steps[0]);
        // Handed to the camera rather than returned to the pool here, as the first step is still
        // bound for later passes.
        foreach (RenderTexture step in _steps)
            camera.Borrowed.Add(step);
        // The list is reused, and its count limits the loop and picks the shader pass, so each
        // call must start with it empty.
        _steps.Clear();
    }

    private void Run(CommandList commands, Texture source, RenderTexture target, int pass)
    {
        commands.SetTarget(target);
        commands.SetTexture(Source, source);
        commands.DrawFullscreen(_material, pass);
    }
}
