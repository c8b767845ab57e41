/*
 * Records drawing commands into small float textures and compares the exact numbers that come
 * back. Make wraps shader text in a one-pass material, the test records into _commands and submits
 * them to the device of _scene, and Read fetches the texels. Float formats let shaders write
 * negative and large numbers, so a texel can carry a computed result instead of a colour.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Reads back what command lists have drawn into their targets.</summary>
public sealed class TargetTests : IDisposable
{
    private readonly DrawnScene _scene = new(64, 64);
    private readonly CommandList _commands = new();

    public void Dispose() => _scene.Dispose();

    [Fact]
    public void Two_targets_take_a_pass_at_once_and_a_clip_keeps_it_to_its_columns()
    {
        using var first = new RenderTexture(2, 1, PixelFormat.Rg32F, depth: null);
        using var second = new RenderTexture(2, 1, PixelFormat.Rg16F, depth: null);
        _commands.SetTargets(first, second);
        // The clear is recorded before the clip, so it fills both columns with 7. The pass then
        // reaches column 1 alone, whose centre lies at uv.x = 0.75.
        _commands.ClearColor(new Vector4(7));
        _commands.SetScissor(new RectInt(1, 0, 1, 1));
        _commands.DrawFullscreen(Make(null, "in vec2 uv; layout(location = 0) out vec4 a; layout(location = 1) out vec4 b; void main() { a = vec4(uv.x, -3, 0, 0); b = vec4(100, 0.5, 0, 0); }"));
        _scene.Pipeline.Device.Submit(_commands);

        Assert.Equal([7, 7, 0.75f, -3], Read<float>(first));
        Assert.Equal([7, 7, 100, 0.5f], Read<Half>(second).Select(static value => (float)value));

        // The clip rectangle must not apply after the end of its command list.
        Assert.True(_scene.Draw().Brightness(0.5f, 0.9f) > 0.3f);
    }

    [Fact]
    public void Each_instance_of_one_draw_reads_its_own_values()
    {
        using var target = new RenderTexture(3, 1, PixelFormat.R32F, depth: null);
        var quad = new MeshBuilder();
        // The quad is one unit wide and the view shows x from 0 to 3, so an instance covers
        // exactly one of the three texels.
        quad.AddQuad(new Vector3(0, -1, 0), Vector3.UnitX, Vector3.UnitY * 2);
        Material material = Make(
            "#include \"drawvalues.glsl\"\nflat out float value; void main() { Instance i = instances[inInstance]; value = drawValue(i, 0u).x * drawValue(i, 1u).y; gl_Position = viewMatrix * vec4(placeNear(i, inPosition), 1); }",
            "flat in float value; out vec4 color; void main() { color = vec4(value); }");
        _commands.SetTarget(target);
        _commands.SetView(new CameraView(new Vector3(1.5f, 0, -5), Quaternion.Identity, Projection.Ortho(0.5f, 3, 0.1f, 10), target.Size));
        // The values are grouped by instance: the first, moved to texel 2, gives 2 * 3 = 6, and
        // the second, at texel 0, gives 5 * 7 = 35. Grouping them by value instead would give 10
        // and 21. No quad covers the middle texel.
        _commands.DrawInstanced(quad.Build(), [Matrix4x4.CreateTranslation(2, 0, 0), Matrix4x4.Identity], [new(2), new(3), new(5), new(7)], material);
        _scene.Pipeline.Device.Submit(_commands);

        Assert.Equal([35, 0, 6], Read<float>(target));
    }

    [Fact]
    public void A_probe_shows_each_part_of_the_sky_where_it_is()
    {
        // The colour of this sky is its direction.
        Material sky = Make(null, "#include \"view.glsl\"\nin vec2 uv; out vec4 color; void main() { color = vec4(normalize(nearFromDepth(uv, 0.5)), 1); }");
        Atmosphere air = Scene.Create("air").Add<Atmosphere>(air => air.Sky = sky);
        ReflectionProbe probe = Scene.Create("probe").Add<ReflectionProbe>(static probe => probe.Resolution = 32);
        probe.Render();
        _scene.Draw();
        // Asking for a render yields no texture while the quality setting leaves reflection probes
        // off.
        Assert.Null(probe.Texture);

        _scene.Pipeline.Quality = new RenderQuality { EnableReflectionProbes = true };
        // The probe is given six frames to finish before its texture is used.
        for (int face = 0; face < 6; face++)
            _scene.Host.StepFrame(0.02f);
        air.Reflection = probe.Texture;
        // The material below is not given _SkyReflection, so the scene is drawn with the new
        // reflection before the pass samples it.
        _scene.Draw();

        using var target = new RenderTexture(24, 12, PixelFormat.R32F, depth: null);
        _commands.SetTarget(target);
        // Texels stand for directions around the whole sphere: uv (0.25, 0.5) gives +X. As the
        // sky's colour is its direction, the distance between the two is the error of the probe.
        _commands.DrawFullscreen(Make(null, """
            in vec2 uv; uniform samplerCube _SkyReflection; out vec4 color;
            void main() { vec2 a = uv * vec2(6.283, 3.141); vec3 way = vec3(sin(a.x) * sin(a.y), cos(a.y), cos(a.x) * sin(a.y)); color = vec4(distance(way, textureLod(_SkyReflection, way, 0).rgb)); }
            """));
        _scene.Pipeline.Device.Submit(_commands);
        Assert.All(Read<float>(target), static off => Assert.InRange(off, 0, 0.03f));
    }

    /// <summary>
    /// Culling, depth test and depth writes are off, so nothing but the clip and the shape drawn
    /// limits a pass. Without a vertex text the pass names screen.vert, and the fragment text can
    /// rely on its uv.
    /// </summary>
    private static Material Make(string? vertex, string fragment) => new(ShaderFile.Read("test.json",
        $$"""{ "name": "test", "passes": [ { "tag": "Forward", "vertex": "{{(vertex is null ? "screen" : "test")}}.vert", "fragment": "test.frag", "state": { "_Cull": 0, "_ZTest": 0, "_ZWrite": 0 } } ] }""",
        new PackageShaderFiles("", new Dictionary<string, string> { ["test.vert"] = vertex ?? "", ["test.frag"] = fragment })));

    /// <summary>
    /// T must match the channel type of the texture: a 2 by 1 Rg32F texture yields four floats, red
    /// before green.
    /// </summary>
    private T[] Read<T>(RenderTexture texture) where T : struct
    {
        PixelBlock? block = null;
        _scene.Pipeline.Device.Read(texture, new RectInt(0, 0, texture.Width, texture.Height), read => block = read);
        // The result arrives through the callback, so a frame has to pass before block is used.
        _scene.Host.StepFrame(0.02f);
        return [.. MemoryMarshal.Cast<byte, T>(block!.Pixels.AsSpan())];
    }
}
