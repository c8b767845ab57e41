/*
 * Follows shaders from their JSON description through the joining of source files to linked
 * programs and the cache that keeps them on disk. The tests of reading and including need no
 * graphics, while the others take an OffscreenGl and compile on its device. Most share the Paint
 * description and a temporary folder, which Write fills with source files and which is deleted
 * after each test. Write also moves the time stamp forward, so that a reload can notice the edit.
 */
using System.Numerics;
using Vantrel.Engine;
using Vantrel.Engine.Gl;
using Xunit;

namespace Vantrel.Tests;

public sealed class ShaderTests : IDisposable
{
    private const string Paint = """
        { "name": "paint", "queue": 2450,
          "properties": {
            "_Shine": { "float": 0.5 }, "_Tint": { "color": [1, 0.5, 0.25, 1] }, "_Offset": { "vector": [1, 2, 3, 4] },
            "_Map": "texture", "_Bumps": { "texture": "normal" }, "_ZWrite": { "state": 1 } },
          "keywords": ["_DIRT"], "globalKeywords": ["_SNOW"],
          "passes": [ { "tag": "Forward", "vertex": "paint.vert", "fragment": "paint.frag" }, { "tag": "Depth", "use": "depth" } ] }
        """;

    private const string Vertex = "void main() { gl_Position = vec4(0); }";

    private static readonly ShaderProperty Shine = ShaderProperty.Id("_Shine");

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("shaders");

    public void Dispose() => _folder.Delete(recursive: true);

    [Fact]
    public void A_shader_file_answers_for_its_materials_without_a_graphics_card()
    {
        // The folder is still empty, and reading succeeds all the same: the description names its
        // source files without opening them.
        Shader shader = ShaderFile.Read("paint.json", Paint, new ShaderFolder(_folder.FullName));
        var material = new Material(shader);

        Assert.Equal(2450, material.Queue);
        Assert.True(material.Has(Shine));
        Assert.False(material.Has(ShaderProperty.Id("_Unknown")));
        Assert.Equal(0.5f, material.GetFloat(Shine));
        // The second pass borrows from the shader "depth" with "use". It takes the fragment stage
        // from there and keeps this shader's own vertex stage.
        Assert.Equal(("paint.vert", "depth.frag"), (shader.Passes[1].Vertex, shader.Passes[1].Fragment));

        var record = new Vector4[shader.Layout.Size];
        var overrides = new ShaderValues();
        overrides.Set(Shine, 0.75f);
        shader.Layout.Pack(material, overrides, record);
        // The record is packed by kind and not in the order of the file: the colour in slot 0, the
        // vector in slot 1 and the single float in slot 2, where the override 0.75 replaces the
        // default 0.5. Green is given as 0.5 in sRGB and stored as linear light, which is about
        // 0.214.
        Assert.Equal(new Vector4(1, 2, 3, 4), record[1]);
        Assert.Equal(0.75f, record[2].X);
        Assert.Equal(0.214f, record[0].Y, 0.001f);
    }

    [Theory]
    [InlineData("""{ "name": "x", "passes": [ { "tag": "Forward" } ] }""", "'Forward' needs")]
    [InlineData("""{ "name": "x", "properties": { "_A": "colour" }, "passes": [] }""", "'_A' is a 'colour'")]
    [InlineData("""{ "name": "x", "properties": { "_A": { "texture": "pink" } }, "passes": [] }""", "'_A' begins as 'pink'")]
    [InlineData("""{ "passes": [] """, "bad.json")]
    [InlineData("""{ "name": "x" }""", "bad.json")]
    public void Mistakes_in_a_shader_file_are_named(string json, string expected) =>
        Assert.Contains(expected, Assert.Throws<ShaderFileException>(() => ShaderFile.Read("bad.json", json, Shaders.BuiltIn)).Message);

    [Fact]
    public void A_long_chain_of_files_is_refused_before_the_stack_ends()
    {
        // Each file includes the next, so the limit of 1000 is reached well before the missing
        // file 1500. An exception can be caught, whereas an overflowing stack would end the whole
        // process.
        for (int i = 0; i < 1500; i++)
            Write($"{i}.glsl", $"#include \"{i + 1}.glsl\"");
        Shader shader = ShaderFile.Read("paint.json", Paint, new ShaderFolder(_folder.FullName));
        Assert.Contains("more than 1000 files", Assert.Throws<ShaderFileException>(() => new ShaderSource(shader, "0.glsl", [])).Message);
    }

    [Fact]
    public void A_package_includes_no_files_from_elsewhere_on_the_computer()
    {
        // The file really exists at the absolute path that the package includes. The refusal is
        // therefore about where it lies and not about a missing file.
        Write("private.glsl", "secret");
        string path = Path.Combine(_folder.FullName, "private.glsl");
        Shader shader = ShaderFile.Read("paint.json", Paint, new PackageShaderFiles("stranger", new Dictionary<string, string> { ["0.glsl"] = $"#include \"{path}\"" }));
        Assert.Contains("there is no file", Assert.Throws<ShaderFileException>(() => new ShaderSource(shader, "0.glsl", [])).Message);
    }

    [Fact]
    public void Errors_name_the_file_and_line_where_they_are()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        Write("paint.vert", Vertex);
        Write("shared.glsl", "// one\nfloat dim() { return ambient; }\n");
        Write("paint.frag", "#include \"shared.glsl\"\nlayout(location = 0) out vec4 color;\nvoid main() { color = vec4(dim()); }");

        string fault = Build(gl.Device).Build()!;

        Assert.StartsWith("shared.glsl:2: ", fault);
        Assert.Contains("ambient", fault);
    }

    [Fact]
    public void A_broken_edit_keeps_the_last_good_program()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        Write("paint.vert", Vertex);
        Write("paint.frag", "layout(location = 0) out vec4 color; void main() { color = vec4(1); }");
        using var programs = new GlPrograms(gl.Device.Gl, null);
        GlProgram program = programs.Get(ShaderFile.Read("paint.json", Paint, new ShaderFolder(_folder.FullName)), 0, 0);
        uint good = program.Number;
        Assert.True(program.Works);

        Write("paint.frag", "nonsense");
        // The number must stay the same, because materials go on drawing with the old program
        // while the edited file does not compile.
        programs.ReloadEdited();
        Assert.Equal(good, program.Number);

        Write("paint.frag", "layout(location = 0) out vec4 color; uniform float _Gain; void main() { color = vec4(_Gain); }");
        programs.ReloadEdited();
        Assert.True(program.Works);
        // The program object is the same as before, but it now holds a newly linked program under
        // another number.
        Assert.NotEqual(good, program.Number);
    }

    [Fact]
    public void Linked_programs_serve_the_next_start_until_nobody_asks_for_them_and_damaged_ones_do_no_harm()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        using var host = new SceneHost(new StepClock());
        string folder = _folder.CreateSubdirectory("kept").FullName, old = Path.Combine(folder, new string('A', 32));
        File.WriteAllText(old, "of a driver that is gone");
        // Makes the file look unused for a year, so that the cache has reason to remove it.
        File.SetLastWriteTimeUtc(old, DateTime.UtcNow.AddYears(-1));
        GlProgramCache? cache = GlProgramCache.Open(gl.Device.Gl, folder, gl.Device.Limits);
        Assert.SkipWhen(cache is null, "This driver keeps no programs.");
        Shader shader = Shaders.Get("sky");
        var first = new GlProgram(gl.Device.Gl, cache, shader, 0, 0);
        Assert.Null(first.Build());

        // The file is written on a thread of the pool, for which the other tests of this process compete.
        uint number = gl.Device.Gl.CreateProgram();
        // Loading a file succeeds only once it is completely written, so this is a firmer sign
        // than its mere presence. The old file must be gone by then, too.
        Assert.True(SpinWait.SpinUntil(() => !File.Exists(old) && Directory.GetFiles(folder).Any(kept => cache!.TryLoad(Path.GetFileName(kept), number)), TimeSpan.FromMinutes(3)));
        host.StepFrame(0.02f);
        string file = Assert.Single(Directory.GetFiles(folder));

        // Overwrites the kept program with 500 zero bytes. The second program asks for the same
        // shader, so it meets the damaged file and must compile from source instead of failing.
        File.WriteAllBytes(file, new byte[500]);
        var second = new GlProgram(gl.Device.Gl, cache, shader, 0, 0);
        Assert.Null(second.Build());
        Assert.True(second.Works);

        gl.Device.Gl.DeleteProgram(number);
        first.Delete();
        second.Delete();
    }

    [Fact]
    public void Every_built_in_shader_compiles_with_each_of_its_switches()
    {
        using OffscreenGl gl = OffscreenGl.Take();
        var faults = new List<string>();
        foreach (Shader shader in Shaders.All.Where(static shader => shader.Files == Shaders.BuiltIn))
        {
            // One bit beyond the keywords is tried as well. With three keywords switches is 4, and
            // bit runs from -1, which stands for no switch at all, to 3: five programs for each
            // pass.
            int switches = shader.Keywords.Count + shader.GlobalKeywords.Count + 1;
            for (int pass = 0; pass < shader.Passes.Count; pass++)
            {
                for (int bit = -1; bit < switches; bit++)
                {
                    var program = new GlProgram(gl.Device.Gl, null, shader, pass, bit < 0 ? 0 : 1UL << bit);
                    if (program.Build() is { } fault)
                        faults.Add($"{shader.Name}, {shader.Passes[pass].Tag}: {fault}");
                    // Deleted within the loop, since the garbage collector does not free programs
                    // of the driver and they would pile up.
                    program.Delete();
                }
            }
        }

        Assert.Empty(faults);
    }

    /// <summary>
    /// Prepares the first pass without switches and without a cache. Nothing is compiled until the
    /// caller runs Build on the result.
    /// </summary>
    private GlProgram Build(GlDevice device) =>
        new(device.Gl, null, ShaderFile.Read("paint.json", Paint, new ShaderFolder(_folder.FullName)), 0, 0);

    private void Write(string name, string text)
    {
        string file = Path.Combine(_folder.FullName, name);
        // Taken before writing, which would change it. Two edits in quick succession could
        // otherwise get the same time stamp and the second go unnoticed. One second more than the
        // last stamp makes each edit later than the one before.
        DateTime before = File.Exists(file) ? File.GetLastWriteTimeUtc(file) : DateTime.UtcNow;
        File.WriteAllText(file, text);
        File.SetLastWriteTimeUtc(file, before.AddSeconds(1));
    }
}
