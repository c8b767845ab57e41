/*
 * Reads a person's description, builds one figure from it and writes a character record and a
 * model file for each form the person takes. Build makes the VRM form each time, and a second form
 * from the same figure only if the description gives a GUID for it. For that form PlainModel packs
 * meshes, materials and a node tree into one bundle, whose entries refer to each other by name.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the model of a person, and the record by which the game knows it.</summary>
public sealed class PersonJob(string file) : ContentJob
{
    /// <summary>Height of a hatch's rim as a fraction of a person's height.</summary>
    private const float RimShare = 0.6f;

    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"people/{_id}";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 3;

    public override void Build(JobOutput output)
    {
        PersonFile person = SourceFile.Read<PersonFile>(file);
        var figure = new Figure(person);
        Write(new VrmCharacterData(), _id, "vrm", VrmWriter.Write(figure, person.Name));
        if (person.PlainModel is { } guid)
            Write(new AvatarCharacterData(), guid, "avatarmodel", PlainModel(figure, guid));

        void Write(BaseCharacterData record, string name, string ending, byte[] model)
        {
            (record.Name, record.guid, record.height) = (name, name, person.Height);
            // At a height of 1.8 this gives 1.8 * 0.6 - 0.45 = 0.63; the subtraction is needed
            // because the slot lies below the rim.
            record.hatchStartPosition = person.Height * RimShare - HatchPoseJob.RimAboveSlot;
            output.Write($"BuiltInRes/characters/{name}.{record.GetAbExtension()}", RecordBundle.Pack(record));
            output.Write($"BuiltInRes/characters/{name}-model.{ending}", model);
        }
    }

    /// <summary>Packs the figure as a template in the game's own format.</summary>
    private static byte[] PlainModel(Figure figure, string name)
    {
        const string Tree = "person.node.json", Meshes = "person.glb";
        var bundle = new BundleBuilder(Tree);
        GlbModel model = figure.ToModel(yaw: 0);
        bundle.Add(Meshes, GlbWriter.Write(model));

        // Patterned materials add their texture first, since the material holds the reference that
        // this returns. Skin and eyes have no pattern, so they get no base map.
        JsonObject[] materials = [.. Figure.Materials.Select(material => bundle.Add($"{material.Name}.mat.json", new JsonObject
        {
            ["shader"] = "lit",
            ["keywords"] = new JsonArray("_FADES"),
            ["values"] = material.Bake() is { } texture
                ? new JsonObject { ["_Smoothness"] = 1 - material.Roughness, ["_BaseMap"] = bundle.Add($"{material.Name}.dds", texture) }
                : new JsonObject { ["_Smoothness"] = 1 - material.Roughness }
        }))];

        // Keeps one entry per HumanBone name, null where the skeleton lacks that bone, so that
        // positions in the list still match the enum.
        IEnumerable<string?> humanBones = Enum.GetNames<HumanBone>().Select(bone => Skeleton.Bones.Any(known => known.Name == bone) ? Reference(Skeleton.NumberOf(bone)) : null);
        SceneNode root = new SceneNode(name).With("Humanoid", new JsonObject { ["Bones"] = new JsonArray([.. humanBones.Select(bone => (JsonNode?)bone)]) }).With("Animator", []);
        // Starts at the skeleton's root bone and passes over the node above it, which carries the
        // yaw; a yaw other than 0 would therefore be lost here.
        AddBone(root, model.Roots[0].Children[0]);
        // The split follows the order of Figure.Materials: cloth and leather for bodies, skin and
        // eyes for faces. A JSON node can have only one parent, so no material may go to both.
        AddSkin(figure.Bodies, materials[..2]);
        AddSkin(figure.Faces, materials[2..]);
        bundle.Add(Tree, root.ToJson());
        return bundle.ToBytes();

        static string Reference(int bone) => $"@{Skeleton.PathOf(bone)}";
        // The name must equal that of a mesh in the GLB, as in "#person.glb/Body1".
        static JsonNode MeshOf(Mesh mesh) => new JsonObject { ["$ref"] = $"#{Meshes}/{mesh.Name}" };

        static void AddBone(SceneNode parent, GlbNode bone)
        {
            SceneNode node = parent.Add(new SceneNode(bone.Name) { Position = bone.Position, Turn = Turn.Angles(bone.Rotation) });
            bone.Children.ForEach(child => AddBone(node, child));
        }

        // The first form is the finest and names the node; the rest become the coarser levels.
        // Bones are listed by skeleton number, the order in which Figure also treats the bones of
        // its meshes.
        void AddSkin(List<Mesh> forms, JsonObject[] paints) => root.Add(forms[0].Name).With("SkinnedMeshRenderer", new JsonObject
        {
            ["Bones"] = new JsonArray([.. Enumerable.Range(0, Skeleton.Bones.Count).Select(bone => (JsonNode)Reference(bone))]),
            ["Mesh"] = MeshOf(forms[0]),
            ["CoarseMeshes"] = new JsonArray([.. forms.Skip(1).Select(MeshOf)]),
            ["Materials"] = new JsonArray(paints)
        });
    }
}
