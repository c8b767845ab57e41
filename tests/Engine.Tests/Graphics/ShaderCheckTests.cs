/*
 * Checks shader programs with glslangValidator, run as a separate process. FindFault does the work
 * for both tests: it writes the assembled source of each stage to a temporary folder, has the
 * stages linked together, and then counts the textures each stage reads. It answers null for a
 * program that passes and a message otherwise. One test feeds it the built-in shaders, the other
 * small shaders with known mistakes, which shows that the check itself works. Without the
 * validator on the PATH the tests are skipped.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text.RegularExpressions;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>
/// The software driver accepts shaders that the drivers of graphics cards reject, so the language's reference compiler checks them.
/// </summary>
public sealed partial class ShaderCheckTests : IDisposable
{
    private const string Validator = "glslangValidator";

    /// <summary>Number of textures that a shader stage may read with every OpenGL driver.</summary>
    private const int MaxTextures = 16;

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("tarnhold-shaders-");

    public ShaderCheckTests() => Assert.SkipUnless(
        Environment.GetEnvironmentVariable("PATH")!.Split(Path.PathSeparator).Any(static folder => File.Exists(Path.Combine(folder, Validator)) || File.Exists(Path.Combine(folder, Validator + ".exe"))),
        $"{Validator} is not installed (the package glslang-tools).");

    public void Dispose() => _folder.Delete(recursive: true);

    [Fact]
    public void Every_pass_of_every_shipped_shader_links_with_each_keyword_on_and_off()
    {
        // Filled from several threads at once and in no fixed order, hence the concurrent bag and
        // the sorting before the faults are shown.
        var faults = new ConcurrentBag<string>();
        // Three keywords give the masks 1, 2, 4, 0 and 7. Distinct drops the repeats of small
        // counts: with one keyword, alone and all at once are both 1. The last mask needs fewer
        // than 64 keywords, because C# takes the shift count modulo 64.
        var programs =
            from shader in Shaders.All
            where shader.Files == Shaders.BuiltIn
            let count = shader.NamesOf(ulong.MaxValue).Count()
            from pass in shader.Passes
                // Variants without a keyword, with each keyword alone, and with all at once.
            from switches in Enumerable.Range(0, count).Select(static bit => 1UL << bit).Append(0UL).Append((1UL << count) - 1).Distinct()
            select (shader, pass, switches);
        Parallel.ForEach(programs, new ParallelOptions { MaxDegreeOfParallelism = 4 }, program =>
        {
            if (FindFault(program.shader, program.pass, program.switches) is { } fault)
                faults.Add($"{program.shader.Name}, {program.pass.Tag} [{string.Join(' ', program.shader.NamesOf(program.switches))}]: {fault}");
        });
        Assert.True(faults.IsEmpty, string.Join('\n', faults.Order()));
    }

    [Theory]
    [InlineData(MaxTextures, "", null)]
    [InlineData(MaxTextures + 1, "", "17 textures")]
    [InlineData(1, "in vec3 uv;", "uv")]
    [InlineData(1, "float half = 0.5;", "half")]
    public void Too_many_textures_stages_that_disagree_and_reserved_words_are_found(int textures, string line, string? expected)
    {
        // Each texture is declared and also added to the colour, since a uniform that is not read
        // need not be listed as live.
        IEnumerable<int> numbers = Enumerable.Range(0, textures);
        string text = $"{line}\n{string.Concat(numbers.Select(static i => $"uniform sampler2D t{i};\n"))}out vec4 color;\n" +
            $"void main() {{ color = {string.Join(" + ", numbers.Select(static i => $"texture(t{i}, vec2(0.5))"))}; }}";
        Shader shader = ShaderFile.Read("odd.json", """{ "name": "odd", "passes": [ { "tag": "Forward", "vertex": "screen.vert", "fragment": "odd.frag" } ] }""",
            new PackageShaderFiles("", new Dictionary<string, string> { ["odd.frag"] = text }));

        string? fault = FindFault(shader, shader.Passes[0], 0);

        if (expected is null)
            Assert.Null(fault);
        else
            Assert.Contains(expected, fault);
    }

    // A line of the validator's list of live uniforms: the types of samplers, and a bit for each stage that reads the uniform.
    [GeneratedRegex(@"type (?:8b5[d-f]|8b6[0-4]|8dc[0-9a-f]|8dd[0-8]), size (?<size>\d+),.*stages (?<stages>\d+)")]
    private static partial Regex Sampler();

    private string? FindFault(Shader shader, ShaderPass pass, ulong switches)
    {
        (string File, string Define, string Ending)[] stages = pass.Tessellation is var (control, evaluation)
            ? [(pass.Vertex, "VERTEX", "vert"), (control, "CONTROL", "tesc"), (evaluation, "EVALUATION", "tese"), (pass.Fragment, "FRAGMENT", "frag")]
            : [(pass.Vertex, "VERTEX", "vert"), (pass.Fragment, "FRAGMENT", "frag")];
        // The option -l links the stages as one program, which reveals inputs and outputs that do
        // not match. The option -q prints the list of uniforms that is searched below.
        var start = new ProcessStartInfo(Validator, ["-l", "-q"]) { RedirectStandardOutput = true };
        // Parallel calls share the folder, so each program gets a name of its own. The ending
        // tells the validator which stage a file holds.
        string name = Path.Combine(_folder.FullName, Guid.NewGuid().ToString("N"));
        foreach ((string file, string define, string ending) in stages)
        {
            File.WriteAllText($"{name}.{ending}", new ShaderSource(shader, file, [$"PASS_{pass.Tag.ToUpperInvariant()}", .. shader.NamesOf(switches), define]).Text);
            start.ArgumentList.Add($"{name}.{ending}");
        }

        using Process validator = Process.Start(start)!;
        // Reads to the end before waiting. The other way round, a long answer could fill the pipe
        // and both processes would wait for each other.
        string answer = validator.StandardOutput.ReadToEnd();
        validator.WaitForExit();
        if (validator.ExitCode != 0)
            return answer.Replace(name, "");

        // Adds up the samplers for each of the five stage bits and keeps the highest sum. A
        // sampler array of size 4 with the stages 17, binary 10001, adds four to stage 0 and four
        // to stage 4.
        int most = Enumerable.Range(0, 5).Max(stage => Sampler().Matches(answer)
            .Where(sampler => (int.Parse(sampler.Groups["stages"].Value) >> stage & 1) != 0).Sum(static sampler => int.Parse(sampler.Groups["size"].Value)));
        return most > MaxTextures ? $"one stage reads {most} textures" : null;
    }
}
