namespace Vantrel.ContentBuilder;

/// <summary>A picture that the game shows before it knows any package.</summary>
public sealed class DataPictureJob(string file) : ContentJob
{
    public override string Name => $"data/{Path.GetFileName(file)}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output) => output.Write($"data/{Path.GetFileName(file)}", File.ReadAllBytes(file));
}
