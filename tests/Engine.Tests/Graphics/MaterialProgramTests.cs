/*
 * Follows one material through a change of keyword on a device whose programs count as unfinished
 * until the test says otherwise. The binding is asked for its pass before the change, while the
 * new program is being built and after it is ready. SlowDevice makes a new program object on every
 * request, so comparing references shows whether the binding kept the one it had.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Drivers take long to build a program. An object that was drawn before must not disappear meanwhile.</summary>
public sealed class MaterialProgramTests
{
    private const string Dirt = "_KEYWORDENABLEDIRT";
    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap");

    [Fact]
    public void What_gets_dirty_is_drawn_on_with_its_old_program_until_the_new_one_is_there()
    {
        using var device = new SlowDevice();
        var paint = new Material(Shaders.Get("vehiclelit"));
        MaterialBinding binding = device.Materials.Bind(paint);
        // The device reports no finished program here either, but with no older one to fall back
        // on, the binding must still deliver one.
        PassBinding clean = binding.Pass(0, isSkinned: false)!;

        // While the program for a new keyword is being built, other changes of the material must be visible at once.
        var texture = new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8), [new byte[4]]);
        paint.SetKeyword(Dirt, true);
        paint.Set(BaseMap, texture);
        // Takes over both changes together: the texture must show at once, while the keyword has
        // to wait for its program.
        binding.Refresh();
        PassBinding waiting = binding.Pass(0, isSkinned: false)!;
        Assert.Same(clean.Program, waiting.Program);
        Assert.Equal([texture], waiting.Textures);

        // There is no Refresh after this, so asking for the pass must be enough to notice that the
        // program is ready.
        device.IsBuilt = true;
        PassBinding dirty = binding.Pass(0, isSkinned: false)!;
        Assert.Equal(paint.Shader.KeywordBit(Dirt), dirty.Program.KeywordMask);
        // Asking again without a change must give the same binding, not a newly made one.
        Assert.Same(dirty, binding.Pass(0, isSkinned: false));

        // The keywords are unchanged, so the material keeps its program.
        paint.Set(BaseMap, (Texture?)null);
        binding.Refresh();
        Assert.Same(dirty.Program, binding.Pass(0, isSkinned: false)!.Program);
    }

    /// <summary>A device that draws nothing, but has programs. Each of them reads one texture.</summary>
    private sealed class SlowDevice : GraphicsDevice
    {
        /// <summary>
        /// Answers HasProgram for all shaders and keywords alike; the test sets it to end the wait.
        /// </summary>
        public bool IsBuilt { get; set; }
        public override GraphicsApi Api => GraphicsApi.None;
        public override DeviceLimits Limits { get; } = new("slow", "slow");

        public override bool Supports(PixelFormat format, FormatUse use) => true;
        /// <summary>
        /// Throws, as does AllocateBytes, so a binding that needed buffer memory would fail the
        /// test.
        /// </summary>
        public override GpuBuffer CreateBuffer(int bytes, BufferUse use, string name) => throw new NotSupportedException();
        public override void Write(Texture texture, RectInt area, ReadOnlySpan<byte> pixels, int layer = 0) { }
        public override void Read(Texture source, RectInt area, Action<PixelBlock?> done) => done(null);
        internal override TextureResource? Prepare(Texture texture) => null;
        internal override void Execute(CommandList commands) { }
        internal override void ReadWindow(Action<PixelBlock?> done) => done(null);
        internal override void DrawUi(in UiFrame picture) { }
        internal override ShaderProgram Program(Shader shader, int pass, ulong switches) => new PlainProgram(shader, pass, switches);
        internal override bool HasProgram(Shader shader, int pass, ulong switches) => IsBuilt;
        protected override Span<byte> AllocateBytes(int bytes, out BufferRange range) => throw new NotSupportedException();
    }

    private sealed class PlainProgram : ShaderProgram
    {
        /// <summary>
        /// Declares one sampler at index 0, which is why the test expects exactly one texture in
        /// the pass.
        /// </summary>
        public PlainProgram(Shader shader, int pass, ulong switches) : base(shader, pass, switches) =>
            Samplers.Add(new ShaderSampler(BaseMap, Index: 0, TextureShape.Flat, IsShadowMap: false));

        public override bool Works => true;
    }
}
