using System.Text;

namespace Vantrel.ContentBuilder;

/// <summary>A scene that belongs to no package. It goes into the game as it is, once all its names have been checked.</summary>
public sealed class DataSceneJob(string file) : ContentJob
{
    public override string Name => $"data/{Path.GetFileName(file)}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        byte[] json = File.ReadAllBytes(file);
        var problems = new StringBuilder();
        using (new SceneHost(new StepClock()))
            SceneFile.Parse(json, Path.GetFileName(file)).Build(new SceneFolder(Path.GetDirectoryName(file)!), problem => problems.AppendLine(problem));
        if (problems.Length > 0)
            throw new ContentException(problems.ToString().TrimEnd(), file);

        output.Write($"data/{Path.GetFileName(file)}", json);
    }
}
