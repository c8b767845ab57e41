using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>"build": brings the game's data up to date with its sources.</summary>
public static class BuildCommand
{
    public static async Task<int> Run(CommandLine line)
    {
        var settings = new BuildSettings(line.Word(0, "content"), line.Word(1, "out/game"))
        {
            TextureSize = line.Number("--quality", 1024),
            Only = line.Text("--only")
        };

        // Records and scenes refer to the game's classes by name.
        TypeNames.AddAll(typeof(GameStart).Assembly);
        using var terminal = new Terminal();
        IReadOnlyList<ContentJob> jobs = ContentJobs.In(settings.Source, withFonts: line.Text("--fonts") == "true");
        IReadOnlyList<string> problems = await new JobRunner(settings, jobs, terminal).Run();
        foreach (string problem in problems)
            Console.Error.WriteLine(problem);
        return problems.Count == 0 ? 0 : 1;
    }
}
