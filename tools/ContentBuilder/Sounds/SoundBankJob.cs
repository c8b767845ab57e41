using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes a sound bank from its parameter file, and refuses sounds with audible faults.</summary>
public sealed class SoundBankJob(string file) : ContentJob
{
    /// <summary>Random spread of the pitch of other players' loops, as a fraction, since no two engines run alike.</summary>
    private const float SpreadOfOthers = 0.015f;

    private readonly string _bank = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"sounds/{_bank}";
    public override int Version => 11;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 5;

    public override void Build(JobOutput output)
    {
        SoundBankFile source = SourceFile.Read<SoundBankFile>(file);
        var bundle = new BundleBuilder("bank.json");
        JsonObject[][] made = new JsonObject[source.Events.Length][];
        Parallel.For(0, made.Length, i => made[i] = [.. Events(source.Events[i], bundle)]);
        JsonObject[] events = [.. made.SelectMany(static some => some)];
        bundle.Add("bank.json", new JsonObject { ["$type"] = "SoundBank", ["Events"] = new JsonArray([.. events]) });
        output.Write($"BuiltInRes/sounds/{_bank}.bank", bundle.ToBytes());
        output.Write($"BuiltInRes/sounds/{_bank}.soundconfig", RecordBundle.Pack(new SoundBankConfig
        {
            Name = _bank,
            guid = _bank,
            soundBankName = _bank,
            eventRefList = [.. events.Select(static sound => new SoundEventRef((string)sound["Guid"]!))],
            loadOnAwake = true
        }));
        for (int i = 0; i < source.Garage.Length; i++)
        {
            (string name, string textKey) = source.Garage[i];
            output.Write($"BuiltInRes/sounds/{name}.backgroundsound", RecordBundle.Pack(new BackgroundSoundData
            {
                Name = name,
                guid = name,
                priority = i,
                localizedName = TextKey.Of(textKey),
                soundType = EBackgroundSoundType.Garage,
                soundReference = SoundEventRef.Named($"{_bank}/{name}")
            }));
        }
    }

    private IEnumerable<JsonObject> Events(SoundFile sound, BundleBuilder bundle)
    {
        if (!SndxVCAConst.All.Contains($"vca:/{sound.Bus}"))
            throw new ContentException($"'{sound.Name}' plays on the bus '{sound.Bus}'. Choose one of {string.Join(", ", SndxVCAConst.All.Select(Path.GetFileName))}.");

        SoundLayerSource[] voices = [.. SoundRecipes.Make(sound)];
        JsonObject[] layers = Array.ConvertAll(voices, voice => Layer(sound, voice, bundle));
        bool isLoop = Array.Exists(voices, static voice => voice.Loops);
        yield return Event(sound.Name, sound.Priority, isLoop ? 0 : sound.PitchSpread);
        if (sound.Others is { } priority)
            yield return Event($"{sound.Name}-others", priority, isLoop ? SpreadOfOthers : sound.PitchSpread);

        JsonObject Event(string name, int importance, float pitchSpread) => new()
        {
            ["Guid"] = SoundEventRef.Named($"{_bank}/{name}").guid,
            ["Name"] = $"{_bank}/{name}",
            ["Bus"] = $"vca:/{sound.Bus}",
            ["Priority"] = importance,
            ["NearDistance"] = sound.Near,
            ["FarDistance"] = sound.Far,
            ["Limit"] = sound.Limit,
            ["PitchSpread"] = pitchSpread,
            ["Inertia"] = sound.Inertia,
            ["Layers"] = new JsonArray([.. layers.Select(static layer => layer.DeepClone())])
        };
    }

    private static JsonObject Layer(SoundFile sound, SoundLayerSource voice, BundleBuilder bundle)
    {
        var samples = new JsonArray();
        for (int take = 0; take < voice.Takes.Length; take++)
        {
            float[][] channels = voice.Right is { } right ? [voice.Takes[take], right] : [voice.Takes[take]];
            if (Array.ConvertAll(channels, channel => SoundCheck.FindFault(channel, sound.Volume, voice.Loops)).FirstOrDefault(static fault => fault is not null) is { } fault)
                throw new ContentException($"'{sound.Name}', {voice.Name} {fault}. Change its figures, or what makes it.");
            samples.Add(bundle.Add($"{sound.Name}-{voice.Name}{(take > 0 ? take + 1 : "")}.wav", AudioDsp.ToFile(channels)));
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
