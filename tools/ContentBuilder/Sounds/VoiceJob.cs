using System.Text.Json.Nodes;
using Vantrel.Core;
using static Vantrel.Core.CrewVoiceManager;

namespace Vantrel.ContentBuilder;

/// <summary>A file of <c>content/voices</c>: how the radio of a crew sounds.</summary>
/// <param name="TextKey">Text key of the voice's name.</param>
/// <param name="Nation">The nation whose crews have it; SPECIAL for one that a single commander has.</param>
/// <param name="Pitch">Pitch of the lowest note, in hertz.</param>
/// <param name="Grit">From 0 for a pure tone to 1 for a buzzer.</param>
/// <param name="Hiss">Noise of the open channel, from 0 to 1.</param>
public sealed record VoiceFile(string TextKey, string Nation, float Pitch, float Grit, float Hiss);

/// <summary>Makes a voice pack with a sound for every line, and the bank that holds them.</summary>
public sealed class VoiceJob(string file) : ContentJob
{
    private const float Volume = 0.6f;

    private readonly string _name = $"voice-{Path.GetFileNameWithoutExtension(file)}";

    public override string Name => $"voices/{_name}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file];

    /// <summary>Writes a bank whose sounds play in the headset, and its list.</summary>
    public static void WriteBank(JobOutput output, string name, BundleBuilder bundle, IReadOnlyList<(SoundEventRef Sound, string Name, JsonObject[] Layers)> events)
    {
        bundle.Add("bank.json", new JsonObject
        {
            ["$type"] = "SoundBank",
            ["Events"] = new JsonArray([.. events.Select(sound => new JsonObject
            {
                ["Guid"] = sound.Sound.guid,
                ["Name"] = $"{name}/{sound.Name}",
                ["Bus"] = SndxVCAConst.VOICES,
                ["Priority"] = 95,
                ["FarDistance"] = 0,
                ["Layers"] = new JsonArray(sound.Layers)
            })])
        });
        output.Write($"BuiltInRes/sounds/{name}.bank", bundle.ToBytes());
        output.Write($"BuiltInRes/sounds/{name}.soundconfig",
            RecordBundle.Pack(new SoundBankConfig { Name = name, guid = name, soundBankName = name, eventRefList = [.. events.Select(sound => sound.Sound)] }));
    }

    /// <summary>Checks a sound and adds it.</summary>
    public static JsonObject AddSample(BundleBuilder bundle, string name, float[] sound) =>
        SoundCheck.FindFault(sound, Volume, loops: false) is { } fault ? throw new ContentException($"'{name}' {fault}.") : bundle.Add($"{name}.wav", AudioDsp.ToFile(sound));

    public static JsonObject Layer(JsonObject sample, float delay = 0) =>
        new() { ["Samples"] = new JsonArray(sample.DeepClone()), ["Volume"] = Volume, ["Delay"] = delay };

    public override void Build(JobOutput output)
    {
        VoiceFile source = SourceFile.Read<VoiceFile>(file);
        if (!Enum.TryParse(source.Nation, out NationType nation))
            throw new ContentException($"There is no nation '{source.Nation}'.");

        var radio = new RadioSignals(source);
        var bundle = new BundleBuilder("bank.json");
        var pack = new CrewSndxVoiceData { Name = _name, nationType = nation, voiceName = TextKey.Of(source.TextKey) };
        var samples = new Dictionary<string, JsonObject>();
        var events = new List<(SoundEventRef, string, JsonObject[])>();
        foreach (CrewVoiceType type in Enum.GetValues<CrewVoiceType>())
            events.Add((EventOf(pack, type) = SoundEventRef.Named($"{_name}/{type}"), type.ToString(), [.. CrewSubtitles.ValuesOf(type).SelectMany(value => Layers(type, value))]));

        WriteBank(output, _name, bundle, events);
        output.Write($"BuiltInRes/sounds/{_name}.crewvoice", RecordBundle.Pack(pack));

        JsonObject[] Layers(CrewVoiceType type, int value)
        {
            string? parameter = ParameterOf(type);
            int? told = parameter is null ? null : value;
            News news = NewsOf(type, value);
            JsonObject[] layers =
                [Layer(Sample($"{type}-{news}", () => radio.Opening(news, (int)type))), Layer(Sample($"end{told}", () => radio.Ending(told)), RadioSignals.OpeningSeconds)];
            foreach (JsonObject layer in layers)
                (layer["Choice"], layer["ChoiceValue"]) = (parameter ?? "", value);
            return layers;
        }

        JsonObject Sample(string name, Func<float[]> make) => samples.TryGetValue(name, out JsonObject? known) ? known : samples[name] = AddSample(bundle, name, make());
    }

    private static News NewsOf(CrewVoiceType type, int value) => (type, value) switch
    {
        (CrewVoiceType.EnemyKilled or CrewVoiceType.ArmorPierced or CrewVoiceType.EnemyOnFire or CrewVoiceType.SupplyAmmo or CrewVoiceType.RepairComplete, _) => News.Good,
        (CrewVoiceType.ModuleRepair, _) or (CrewVoiceType.VehicleFire, 1) or (CrewVoiceType.Aps or CrewVoiceType.Radar, 2) or (CrewVoiceType.TargetState, 0) => News.Good,
        (CrewVoiceType.ArmorRicochet or CrewVoiceType.ArmorNotPierced or CrewVoiceType.VehicleDestroyed or CrewVoiceType.VehicleHit or CrewVoiceType.CrewKilled, _) => News.Bad,
        (CrewVoiceType.ModuleDamage or CrewVoiceType.VehicleFire or CrewVoiceType.Aps, _) or (CrewVoiceType.Radar, 3 or 4) or (CrewVoiceType.TargetState, 2) => News.Bad,
        (CrewVoiceType.StartBattle or CrewVoiceType.TacticalCommand or CrewVoiceType.AmmoSelect, _) => News.Order,
        _ => News.Report
    };
}

/// <summary>Makes the sound that confirms a kill. It is complete at size 0; a larger kill adds lower bells.</summary>
public sealed class KillSoundJob : ContentJob
{
    public override string Name => "voices/kill";
    public override int Version => 1;

    public override void Build(JobOutput output)
    {
        var bundle = new BundleBuilder("bank.json");
        JsonObject larger = VoiceJob.Layer(VoiceJob.AddSample(bundle, "low", RadioSignals.Kill(392)));
        larger["Curves"] = new JsonArray(new JsonObject { ["Parameter"] = "VfxSize", ["Points"] = new JsonArray(new JsonArray(0, 0), new JsonArray(5, 1)) });
        VoiceJob.WriteBank(output, "kill", bundle, [(KillVfxSoundEvent, "confirmed", [VoiceJob.Layer(VoiceJob.AddSample(bundle, "high", RadioSignals.Kill(784))), larger])]);
    }
}
