/*
 * Packs the effects listed in pack.json, with their trees, materials, meshes and sounds, into
 * bundles for the game. Build checks the sounds, turns the list into a pool resource, and lets
 * AddTrees fill in the objects while that resource is packed. AddTrees checks the JSON parts, the
 * trees among them through EffectParts, before it links effects to them. Track marks, smoke area
 * and pool manager then get bundles of their own.
 */
using System.Text;
using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Entry for one effect in <c>pack.json</c>.</summary>
/// <param name="Template">Scene tree that shows the effect. By default, the tree with the effect's own name.</param>
/// <param name="Scale">Size of the effect relative to its tree.</param>
/// <param name="Seconds">How long it is shown; with 0, until the caller returns it.</param>
/// <param name="Ahead">Number of copies made in advance.</param>
/// <param name="Sound">Sound that is played with the effect, as "bank/name".</param>
public sealed record EffectEntry(string Template = "", float Scale = 1, float Seconds = 0, int Ahead = 1, string Sound = "");

/// <summary>
/// Packs the game's own effects. Their trees and materials are written by hand; <c>pack.json</c> names the effects and says how
/// long each lasts.
/// </summary>
/// <param name="banks">The parameter files of the sounds that effects may name.</param>
public sealed class EffectPackJob(string folder, ContentJob sheets, IReadOnlyList<string> banks) : ContentJob
{
    private const string Guid = "tarnhold.effects", Manager = "poolmanager", TrackMarks = "skidmarks.mat", SmokeArea = "smokearea", SmokeMaterial = "cloud.mat.json";

    public override string Name => "effects/pack";
    public override int Version => 6;
    public override IReadOnlyList<string> Inputs => [.. Parts, .. banks];
    public override IReadOnlyList<ContentJob> Needs => [sheets];
    public override float TypicalSeconds => 0.5f;

    /// <summary>
    /// Ordinal order keeps the sequence independent of file system and culture. The folder is
    /// listed anew at each use, so a new JSON file becomes an input without being registered here.
    /// </summary>
    private IEnumerable<string> Parts => Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal);
    private string ListFile => Path.Combine(folder, "pack.json");

    public override void Build(JobOutput output)
    {
        var entries = SourceFile.Read<Dictionary<string, EffectEntry>>(ListFile);
        // Comes before the first write, so that a misspelt sound stops the job without any output.
        CheckSounds(entries);
        var identifier = new PoolResourceIdentifierData { Name = "identifier", guid = Guid, displayName = new LocalizedName("Tarnhold") };
        var pack = new PoolResource { Name = "pack", isDefaultAsset = true, identifier = identifier };
        // Template and sound are not stored here. AddTrees uses them later, when it finds the
        // entry again by its spawnName.
        foreach ((string key, EffectEntry entry) in entries)
            pack.spawnReses.Add(new SpawnRes { spawnName = key, lifeTime = entry.Seconds, instanceCount = entry.Ahead });

        // AddTrees also checks the track mark material and both smoke files, as they are JSON
        // parts of the same folder. The bundles below copy them without another check.
        output.Write("BuiltInRes/core/standard.pooldata", RecordBundle.Pack(pack, (json, bundle) => AddTrees(json, bundle, entries), EffectSheetJob.Bundle));

        var marks = new BundleBuilder(TrackMarks + ".json", EffectSheetJob.Bundle);
        marks.Add(TrackMarks + ".json", File.ReadAllBytes(Path.Combine(folder, TrackMarks + ".json")));
        output.Write($"BuiltInRes/core/{TrackMarks}", marks.ToBytes());

        var smoke = new BundleBuilder($"{SmokeArea}.node.json", EffectSheetJob.Bundle);
        smoke.Add($"{SmokeArea}.node.json", File.ReadAllBytes(Path.Combine(folder, $"{SmokeArea}.node.json")));
        smoke.Add(SmokeMaterial, File.ReadAllBytes(Path.Combine(folder, SmokeMaterial)));
        output.Write($"BuiltInRes/core/{SmokeArea}.prefab", smoke.ToBytes());

        var manager = new BundleBuilder($"{Manager}.node.json");
        manager.Add($"{Manager}.node.json", new JsonObject
        {
            ["name"] = Manager,
            ["components"] = new JsonArray(new JsonObject { ["$type"] = nameof(PoolManager) })
        });
        output.Write($"BuiltInRes/core/{Manager}.utiltiy", manager.ToBytes());
    }

    private void CheckSounds(Dictionary<string, EffectEntry> entries)
    {
        // An event named shot in guns.json becomes guns/shot. The comparison is case-sensitive.
        HashSet<string> sounds = [.. banks.SelectMany(bank =>
            SourceFile.Read<SoundBankFile>(bank).Events.Select(sound => $"{Path.GetFileNameWithoutExtension(bank)}/{sound.Name}"))];
        foreach ((string key, EffectEntry entry) in entries)
        {
            if (entry.Sound.Length > 0 && !sounds.Contains(entry.Sound))
                throw new ContentException($"'{key}' sounds like '{entry.Sound}', which no file in content/sounds has. Write it as bank/name.", ListFile);
        }
    }

    private void AddTrees(JsonObject pack, BundleBuilder bundle, Dictionary<string, EffectEntry> entries)
    {
        foreach ((string name, Func<PlainModel> model) in ProjectileModels.All)
            bundle.Add(name, model().ToMesh(name));

        var parts = new EffectParts(folder);
        // The list itself is no part of an effect. Comparing the paths as strings works because
        // both are made from the same folder string.
        foreach (string file in Parts.Where(file => file != ListFile))
        {
            byte[] content = File.ReadAllBytes(file);
            if (file.EndsWith(".mat.json", StringComparison.Ordinal))
                AssetJob.CheckMaterial((JsonObject)JsonNode.Parse(content)!);
            else
                parts.Check(file, content);
            // Stored under the bare file name, which is what a reference such as #blast.node.json
            // names.
            bundle.Add(Path.GetFileName(file), content);
        }

        foreach (JsonNode? effect in pack["spawnReses"]!.AsArray())
        {
            string key = effect!["spawnName"]!.GetValue<string>();
            EffectEntry entry = entries[key];
            string template = $"{(entry.Template.Length > 0 ? entry.Template : key)}.node.json";
            if (!File.Exists(Path.Combine(folder, template)))
                throw new ContentException($"'{key}' is shown by {template}, which does not exist.", ListFile);

            // An effect with a tree of its own name and no sound refers to that tree directly. Any
            // other gets a wrapper, whose suffix -effect keeps it apart from a tree called after
            // the key that is already in the bundle.
            effect["spawnObject"] = template == $"{key}.node.json" && entry.Sound.Length == 0
                ? new JsonObject { ["$ref"] = "#" + template }
                : bundle.Add($"{key}-effect.node.json", Dressed(key, template, entry));
        }
    }

    private static JsonObject Dressed(string key, string template, EffectEntry entry)
    {
        // The wrapper uses the tree by reference, so several effects can share one tree at
        // different scales.
        var effect = new JsonObject { ["name"] = key, ["use"] = "#" + template, ["scale"] = entry.Scale };
        if (entry.Sound.Length > 0)
        {
            effect["components"] = new JsonArray(new JsonObject
            {
                ["$type"] = nameof(SndxPlayComponent),
                [nameof(SndxPlayComponent.eventReference)] = new JsonObject { ["guid"] = SoundEventRef.Named(entry.Sound).guid }
            });
        }

        return effect;
    }

    /// <summary>Resolves the references of effects, to check that their targets exist.</summary>
    private sealed class EffectParts(string folder) : IReferenceResolver
    {
        private const string Sheets = EffectSheetJob.Bundle + "#";

        public void Check(string file, byte[] content)
        {
            var problems = new StringBuilder();
            // Building the tree makes it resolve its references through Find. Reported problems
            // are gathered, so that one exception can show several. The host lives only as long as
            // this build.
            using (new SceneHost(new StepClock()))
                SceneFile.Parse(content, Path.GetFileName(file)).Build(this, problem => problems.AppendLine(problem));
            if (problems.Length > 0)
                throw new ContentException(problems.ToString().TrimEnd(), file);
        }

        public object? Find(string reference, Type kind)
        {
            // Sheets and projectile meshes have no file in this folder, so their names are
            // compared with the lists they are made from, as in effectsheets#smoke.dds. Null is
            // enough as a result, since only existence is being checked.
            if (kind == typeof(Texture) && EffectSheets.All.Any(sheet => reference == Sheets + EffectSheetJob.PathOf(sheet)) ||
                kind == typeof(Mesh) && ProjectileModels.All.ContainsKey(reference.TrimStart('#')))
                return null;

            string path = Path.Combine(folder, reference.TrimStart('#'));
            if (!reference.StartsWith('#') || !File.Exists(path))
                throw new BadDataException($"there is no {kind.Name} '{reference}'");
            // A tree used by another is built as well, so the references inside it are resolved
            // too. Other kinds, such as materials, need only exist.
            return kind == typeof(SceneObject) ? SceneFile.Parse(File.ReadAllBytes(path), reference).Build(this) : null;
        }
    }
}
