/*
 * Runs content builds in a temporary folder and compares the problems they return, where an empty
 * list means success. The constructor lays down English texts and empty font inputs, each test
 * adds one translation through Write, and Build runs the jobs with the game folder as output.
 */
using Vantrel.ContentBuilder;
using Xunit;

namespace Vantrel.Tests.Content;

/// <summary>Error messages for translators, and the result of a build that cannot fetch its fonts.</summary>
public sealed class TextBuildTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("texts-").FullName;

    public TextBuildTests()
    {
        Write("lang/EN/a.txt", "Guest=Guest\nWins=Win {0} battles");
        foreach (string file in new FontJob("fonts", isRequired: false).Inputs)
            Write(file, "");
    }

    private string Output => Path.Combine(_folder, "game");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Theory]
    [InlineData("Wins=Gewinne {0} ᚠ", "U+16A0")]
    [InlineData("Wins=Gewinne {1} Gefechte", "Win {0} battles")]
    [InlineData("Wnis=Gewinne {0} Gefechte", "no English text")]
    [InlineData("Guest=Besucher", "twice")]
    [InlineData("Wins", "key=text")]
    public async Task A_mistake_in_a_text_is_named_with_its_line(string line, string told)
    {
        // The sound first line puts the tested line second, hence the (2) after the file name
        // below.
        string file = Write("lang/DE/a.txt", $"Guest=Gast\n{line}");
        string problem = Assert.Single(await Build(new LanguageJob(Path.Combine(_folder, "lang"))));
        Assert.StartsWith($"{file}(2)", problem);
        Assert.Contains(told, problem);
    }

    /// <summary>
    /// The first program does not exist; the second can be started but is not npm.
    /// </summary>
    [Theory]
    [InlineData("no-such-program")]
    [InlineData("dotnet")]
    public async Task Fonts_that_cannot_be_fetched_stop_a_release_and_no_other_build(string npm)
    {
        Write("lang/KO/a.txt", "Guest=손님");
        var spare = new FontJob(Path.Combine(_folder, "fonts"), isRequired: false) { Npm = npm };
        Assert.Empty(await Build(spare, new LanguageJob(Path.Combine(_folder, "lang"), spare)));
        // The Korean file has no Wins, so the built file takes that line from English.
        Assert.Equal("Guest=손님\nWins=Win {0} battles\n", File.ReadAllText(Path.Combine(Output, "data", "lang", "Lang_KO")));

        // The same failure is a problem once the fonts are required.
        Assert.Contains("npm", Assert.Single(await Build(new FontJob(Path.Combine(_folder, "fonts"), isRequired: true) { Npm = npm })));
    }

    private async Task<IReadOnlyList<string>> Build(params ContentJob[] jobs)
    {
        using var terminal = new Terminal();
        return await new JobRunner(new BuildSettings(_folder, Output), jobs, terminal).Run();
    }

    private string Write(string name, string text)
    {
        // The full path is returned because the messages are compared with it from their first
        // character.
        string path = Path.GetFullPath(Path.Combine(_folder, name));
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
        return path;
    }
}
