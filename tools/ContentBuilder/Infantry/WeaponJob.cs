/*
 * Turns one weapon file into three outputs. Build reads the file, lets WeaponGrip work out how the
 * weapon is held and WeaponRecords make the records, then fills the data bundle with the clips and
 * the node tree from Model. Meshes, textures and materials go into that same bundle, and the data
 * points to them by reference. The thumbnail is drawn from a separate mesh of the whole weapon.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.FPS;

namespace Vantrel.ContentBuilder;

/// <summary>Makes a soldier's weapon: its entry in the catalogue, its picture, and its data with model and clips.</summary>
public sealed class WeaponJob(string file) : ContentJob
{
    /// <summary>
    /// The order must follow the sub-meshes of WeaponModel, metal first, because Show passes the
    /// materials as a plain list.
    /// </summary>
    private static readonly (FigureMaterial Look, float Metal)[] Materials =
    [
        (new("steel", 0.5f, place => 0.55f + 0.6f * Noise.Tiled(place, 10, 4)), 0.35f),
        (new("wood", 0.58f, place => 0.42f + 0.3f * Noise.Tiled(place, 3, 3) + 0.09f * Sin(Tau * (place.Y * 30 + 2.5f * Noise.Tiled(place, 2, 3)))), 0)
    ];

    /// <summary>
    /// Names the job and the catalogue entry; the data and the thumbnail are named by the weapon's
    /// Id instead.
    /// </summary>
    private readonly string _name = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"weapons/{_name}";
    public override int Version => 4;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.6f;

    public override void Build(JobOutput output)
    {
        HandWeaponFile weapon = SourceFile.Read<HandWeaponFile>(file);
        var hold = new WeaponGrip(weapon.Points);
        var records = new WeaponRecords(weapon);
        output.Write($"BuiltInRes/vehicles/weapon-{_name}.vehicleinfo", RecordBundle.Pack(records.Entry()));
        output.Write($"BuiltInRes/vehicles/{weapon.Id}.{WeaponData.GetExtension()}", RecordBundle.Pack(records.Data(hold.Slot), (data, bundle) =>
        {
            // The clip names become the keys below. They match those in the controller of
            // SoldierMovesJob, so each clip can replace the usual one of its name.
            AnimationClip[] clips = hold.Clips();
            ClipBundle.Add(bundle, clips);
            data[nameof(WeaponData.tpAnimOverrideClips)] =
                new JsonObject(clips.Select(clip => KeyValuePair.Create(clip.Name, (JsonNode?)new JsonObject { ["$ref"] = ClipBundle.ReferenceTo(clip) })));
            data[nameof(WeaponData.tpsWeaponPrefab)] = bundle.Add("weapon.node.json", Model(weapon, bundle).ToJson());
        }));

        var picture = new BundleBuilder("picture.png");
        picture.Add("picture.png", WeaponPicture.Draw(new WeaponModel(weapon.Parts, weapon.Points.Place).ToMesh(weapon.Id)));
        output.Write($"BuiltInRes/vehicles/{weapon.Id}_thumbnail.sprite", picture.ToBytes());
    }

    private static SceneNode Model(HandWeaponFile weapon, BundleBuilder bundle)
    {
        // Loose parts form the mesh of the magazine node, which would be empty without them.
        if (!weapon.Parts.Any(part => part.Loose))
            throw new ContentException("The weapon has no magazine. Mark its parts as 'loose'.");

        JsonObject[] materials = [.. Materials.Select(material => bundle.Add($"{material.Look.Name}.mat.json", new JsonObject
        {
            ["shader"] = "lit",
            ["keywords"] = new JsonArray("_FADES"),
            ["values"] = new JsonObject
            {
                ["_Smoothness"] = 1 - material.Look.Roughness,
                ["_Metallic"] = material.Metal,
                ["_BaseMap"] = bundle.Add($"{material.Look.Name}.dds", material.Look.Bake()!)
            }
        }))];

        WeaponPoints points = weapon.Points;
        // The default paths fit because WeaponGrip.Slot sets only the values for the hands and
        // leaves the paths alone.
        var names = new ArmyWeaponSlotConfig();
        var root = new SceneNode(weapon.Id);
        Show(root.Add("Body"), isLoose: false);
        Show(root.Add(names.magazinePath, points.Place(points.Magazine)), isLoose: true);
        root.Add(names.muzzleFlashPath, points.Place(Vector3.UnitZ * points.Muzzle));

        // Shots begin at the breech: a long barrel may stick through a wall, or through a man who stands close.
        root.Add(names.fireEffectPath, Vector3.UnitZ * 0.1f);
        // Like the point of the shots, this is given directly in metres and does not depend on the
        // weapon's file.
        root.Add(new SceneNode(names.shellEjectPath) { Position = new Vector3(0.02f, 0.01f, 0.09f), Turn = new Vector3(-30, 90, 0) });
        return root;

        // Vertices are stored relative to their node, so the magazine can move about its own
        // point. The materials are cloned because a JsonNode can have only one parent and this
        // runs twice.
        void Show(SceneNode node, bool isLoose) => node.With("MeshRenderer", new JsonObject
        {
            ["Mesh"] = bundle.Add($"{node.Name}.glb",
                new WeaponModel(weapon.Parts.Where(part => part.Loose == isLoose), point => points.Place(point) - node.Position).ToMesh(node.Name)),
            ["Materials"] = new JsonArray([.. materials.Select(material => material.DeepClone())])
        });
    }
}
