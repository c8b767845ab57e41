using System.IO.Hashing;
using System.Text;
using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes a sound bank from its parameter file, and refuses sounds with audible faults.</summary>
public sealed class SoundBankJob(string file) : ContentJob
{
    private readonly string _bank = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"sounds/{_bank}";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file];
    public override float UsualSeconds => 5;

    /// <summary>The number by which content and game know an event. It follows from the event's name.</summary>
    /// <param name="path">"bank/name".</param>
    public static Guid IdOf(string path) => new(XxHash128.Hash(Encoding.UTF8.GetBytes(path)));

    public override void Build(JobOutput output)
    {
        SoundBankFile source = SourceFile.Read<SoundBankFile>(file);
        var bundle = new BundleContent("bank.json");
        JsonNode[] events = new JsonNode[source.Events.Length];
        Parallel.For(0, events.Length, i => events[i] = Event(source.Events[i], bundle));
        bundle.Add("bank.json", new JsonObject { ["$type"] = "SoundBank", ["Events"] = new JsonArray(events) });
        output.Write($"BuiltInRes/sounds/{_bank}.bank", bundle.ToBytes());
        output.Write($"BuiltInRes/sounds/{_bank}.soundconfig", RecordBundle.Pack(new SoundBankConfig
        {
            Name = _bank,
            guid = _bank,
            soundBankName = _bank,
            eventRefList = [.. source.Events.Select(sound => Sounds.Event($"{_bank}/{sound.Name}"))],
            loadOnAwake = true
        }));
    }

    private JsonObject Event(SoundFile sound, BundleContent bundle) => new()
    {
        ["Guid"] = IdOf($"{_bank}/{sound.Name}").ToString(),
        ["Name"] = $"{_bank}/{sound.Name}",
        ["Bus"] = $"vca:/{sound.Bus}",
        ["Priority"] = sound.Priority,
        ["NearDistance"] = sound.Near,
        ["FarDistance"] = sound.Far,
        ["Limit"] = sound.Limit,
        ["Layers"] = new JsonArray([.. SoundRecipes.Make(sound).Select(voice => Layer(sound, voice, bundle))])
    };

    private static JsonObject Layer(SoundFile sound, Voice voice, BundleContent bundle)
    {
        var samples = new JsonArray();
        for (int take = 0; take < voice.Takes.Length; take++)
        {
            if (SoundCheck.FindFault(voice.Takes[take], voice.Loops) is { } fault)
                throw new ContentProblem($"'{sound.Name}', {voice.Name} {fault}. Change its figures, or what makes it.");
            samples.Add(bundle.Add($"{sound.Name}-{voice.Name}{(take > 0 ? take + 1 : "")}.wav", Wave.ToFile(voice.Takes[take])));
        }

        return new JsonObject
        {
            ["Samples"] = samples,
            ["Loops"] = voice.Loops,
            ["Volume"] = sound.Volume,
            ["Curves"] = new JsonArray([.. voice.Curves.Select(curve => new JsonObject
            {
                ["Parameter"] = curve.Parameter,
                ["Target"] = (int)curve.Target,
                ["Points"] = new JsonArray([.. curve.Points.Select(point => new JsonArray(point.X, point.Y))])
            })])
        };
    }
}
