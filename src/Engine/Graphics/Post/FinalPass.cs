/*
 * Finishes a camera's image and writes it to the camera's target. Record first gets the grading
 * table from TableFor, then binds the scene and the vignette's values, and lastly chains the
 * full-screen steps. In that chain, a variable holds the material that is still to be drawn: each
 * optional step draws it into a texture and puts its own material in its place, and ToTarget draws
 * whichever is left. The table and the settings it was baked from are kept on the Camera, so
 * cameras with different grading don't overwrite each other's.
 */
namespace Vantrel.Engine;

/// <summary>Turns linear light into the final image: exposure, grading, tone mapping, vignette, FXAA, upscaling.</summary>
internal sealed class FinalPass : RenderPass
{
    private const int TableSize = 32;

    private static readonly ShaderProperty Source = ShaderProperty.Id("_Source");
    private static readonly ShaderProperty Table = ShaderProperty.Id("_Grading");
    private static readonly ShaderProperty Vignette = ShaderProperty.Id("_Vignette");
    private static readonly ShaderProperty VignetteColor = ShaderProperty.Id("_VignetteColor");
    private static readonly ShaderProperty VignettePlace = ShaderProperty.Id("_VignettePlace");
    private static readonly ShaderProperty Sharpness = ShaderProperty.Id("_Sharpness");
    private static readonly ShaderProperty Adjust = ShaderProperty.Id("_Adjust");
    private static readonly ShaderProperty Filter = ShaderProperty.Id("_Filter");
    private static readonly ShaderProperty Tone = ShaderProperty.Id("_Tone");
    private static readonly ShaderProperty LookUp = ShaderProperty.Id("_LookUp");

    private readonly Material _final = new(Shaders.Get("final"));
    private readonly Material _grading = new(Shaders.Get("grading"));
    private readonly Material _fxaa = new(Shaders.Get("fxaa"));
    private readonly Material _sharpUpscale = new(Shaders.Get("sharpupscale"));

    public override int Order => PassOrder.Post;
    public override string Name => "final";

    public override void Record(CommandList commands, CameraContext camera)
    {
        PostSettings post = camera.Post;
        RenderTexture table = TableFor(commands, camera, post.Grading);
        commands.SetTexture(Source, camera.Color);
        commands.SetTexture(Table, table);
        // Besides the vignette, Z carries the strength of the bloom, and W is 1 for a translucent
        // camera.
        commands.SetGlobal(Vignette, new Vector4(post.VignetteIntensity, post.VignetteSoftness, post.BloomIntensity, camera.Camera.IsTranslucent ? 1 : 0));
        commands.SetGlobal(VignetteColor, (Vector4)post.VignetteColor.Linear);
        // The aspect ratio, such as 1.78 for 1920 x 1080, makes the bright part round; 1 lets it
        // stretch with the image.
        float width = post.VignetteIsRound ? (float)camera.View.Size.X / camera.View.Size.Y : 1;
        commands.SetGlobal(VignettePlace, new Vector4(post.VignetteCenter, width, 1));

        RenderQuality quality = camera.Pipeline.Quality;
        Material last = _final;
        // Where MSAA is wanted but the device has only one sample per pixel, FXAA stands in for
        // it, even if it is switched off.
        bool lacksSamples = quality.MsaaSamples > 1 && camera.Pipeline.Device.Limits.Samples == 1;
        if ((quality.EnableFxaa || lacksSamples) && camera.Camera.PostProcess && camera.Upscaler is null)
            last = RenderToIntermediate(_fxaa, last, commands, camera);
        // An upscaler's own sharpness goes before that of the quality settings; if neither gives a
        // value, the step is left out. With FXAA on as well, this draws the FXAA material into a
        // second texture and leaves the sharpening for ToTarget.
        if ((camera.Upscaler?.Sharpness ?? quality.Sharpness) is { } sharpness && camera.Camera.PostProcess)
        {
            commands.SetGlobal(Sharpness, new Vector4(sharpness));
            last = RenderToIntermediate(_sharpUpscale, last, commands, camera);
        }

        ToTarget(commands, camera, last);
    }

    /// <summary>Draws one step into a texture that the next step reads.</summary>
    private static Material RenderToIntermediate(Material next, Material step, CommandList commands, CameraContext camera)
    {
        // Intermediate steps keep the scene's resolution; only ToTarget draws at the size of the
        // target area.
        Int2 size = camera.Color.Size;
        RenderTexture display = camera.Borrow(new TextureInfo(size.X, size.Y, PixelFormat.Rgba8) { Wrap = TextureWrap.Clamp });
        commands.SetTarget(display);
        commands.DrawFullscreen(step);
        // Replaces the scene as the source, so the returned material reads what was just drawn.
        commands.SetTexture(Source, display);
        return next;
    }

    private static void ToTarget(CommandList commands, CameraContext camera, Material material)
    {
        commands.SetTarget(camera.Camera.Target);
        commands.SetViewport(camera.TargetArea);
        commands.DrawFullscreen(material);
    }

    /// <summary>
    /// All grading is baked into a lookup table of 32 x 32 x 32 colours, which is rebuilt after a change of settings. The frame costs the
    /// same however much is switched on.
    /// </summary>
    private RenderTexture TableFor(CommandList commands, CameraContext camera, in GradingSettings grading)
    {
        Camera owner = camera.Camera;
        // Records compare field by field, so a change of any grading value bakes the table again.
        if (owner.GradingTable is { } known && owner.Grading == grading)
            return known;

        // A lookup texture that is still being uploaded would be read as black. Bake the table without it, and again when it is ready.
        owner.Grading = grading.LookUp is { DeviceData: not { IsReady: true } } ? grading with { LookUp = null } : grading;
        // Created once per camera and drawn over at each later bake. The 32 layers lie side by
        // side, which makes it 1024 x 32.
        owner.GradingTable ??= new RenderTexture(new TextureInfo(TableSize * TableSize, TableSize, PixelFormat.Rgba16F) { Wrap = TextureWrap.Clamp }, depth: null)
        {
            Name = $"grading of {owner.Name}"
        };

        // Turns settings into factors: an exposure of 1 gives 2, a contrast of 50 gives 1.5, and a
        // saturation of -100 gives 0.
        commands.SetGlobal(Adjust, new Vector4(MathF.Pow(2, grading.Exposure), 1 + grading.Contrast / 100, 1 + grading.Saturation / 100, grading.Hue * Turn.ToRadians));
        commands.SetGlobal(Filter, (Vector4)grading.Filter.Linear);
        // Asks the stored settings, not the wanted ones, since only those have lost a lookup that
        // isn't ready. They then differ from the wanted ones, so the table is baked every frame
        // until the upload is done.
        commands.SetGlobal(Tone, new Vector4((int)grading.ToneMapping, owner.Grading.LookUp is null ? 0 : grading.LookUpShare, 0, 0));
        commands.SetTexture(LookUp, grading.LookUp);
        commands.SetTarget(owner.GradingTable);
        commands.DrawFullscreen(_grading);
        return owner.GradingTable;
    }
}
