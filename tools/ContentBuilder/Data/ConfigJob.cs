using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the file "*.bytes" of a configuration record, such as a queue of vehicles.</summary>
/// <param name="file">The record's source. Files in a folder of the same name become the record's bundle.</param>
public sealed class ConfigJob(string file) : ContentJob
{
    private readonly string _assets = Path.ChangeExtension(file, null);

    public override string Name => $"configs/{Path.GetFileNameWithoutExtension(file)}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file, .. LooseBundleJob.FilesBelow(_assets)];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        try
        {
            output.Write($"BuiltInRes/core/{Path.GetFileNameWithoutExtension(file)}.bytes",
                ConfigBinaryFormatter.Write(ConfigBinaryFormatter.Deserialize(File.ReadAllBytes(file)), Directory.Exists(_assets) ? LooseBundleJob.Pack(_assets) : null));
        }
        catch (BadDataException e)
        {
            throw new ContentException($"This is not a configuration record: {e.Message}", file);
        }
    }
}
