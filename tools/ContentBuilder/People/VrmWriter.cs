/*
 * Turns a figure into a binary glTF file, then edits that file's JSON until it is a VRM avatar.
 * After GlbWriter has supplied the model, Write puts in baked materials, hides coarse forms and
 * adds bones, expressions and, if there is one, the cable. The steps share one GlbEditor and look
 * nodes up by name, so bones and forms must be called the same in the model.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Writes a figure as an avatar in the format VRM 1.0, with its textures as blobs.</summary>
public static class VrmWriter
{
    public static byte[] Write(Figure figure, string name)
    {
        var file = new GlbEditor(GlbWriter.Write(figure.ToModel(yaw: 180)));
        AddMaterials(file);
        HideCoarseForms(file, figure.Bodies);
        HideCoarseForms(file, figure.Faces);

        // Expressions move only the finest face, since the coarse ones leave the scene. A blend
        // shape is bound by its position in the list, so the mesh must hold its morph targets in
        // the same order.
        int face = file.NodeNamed(figure.Faces[0].Name);
        file.Extend(file.Json, "VRMC_vrm", new
        {
            specVersion = "1.0",
            meta = new { name, authors = (string[])["Tarnhold"], licenseUrl = "https://vrm.dev/licenses/1.0/", avatarPermission = "everyone", allowRedistribution = true },
            humanoid = new
            {
                humanBones = Skeleton.Bones.Where(bone => Humanoid.TryParse(bone.Name, out _))
                    .ToDictionary(bone => JsonNamingPolicy.CamelCase.ConvertName(bone.Name), bone => new { node = file.NodeNamed(bone.Name) })
            },
            expressions = new
            {
                preset = figure.Faces[0].BlendShapes.Index()
                    .ToDictionary(shape => shape.Item.Name, shape => new { morphTargetBinds = new[] { new { node = face, index = shape.Index, weight = 1 } } })
            }
        });
        if (figure.HasCable)
            AddCable(file, figure.Scale);
        return file.ToBytes();
    }

    private static void AddMaterials(GlbEditor file)
    {
        foreach ((int number, FigureMaterial material) in Figure.Materials.Index())
        {
            var surface = new JsonObject { ["metallicFactor"] = 0, ["roughnessFactor"] = material.Roughness };
            if (material.Bake() is { } texture)
            {
                byte[] blob = OrvelVrmTexture.Pack(texture.Width, texture.Height, BlobTextureFormat.BC7, texture.Levels.Length, [.. texture.Levels.SelectMany(level => level)]);
                int source = file.Append("images", new { name = material.Name, mimeType = OrvelVrmTexture.MimeType, bufferView = file.AddView(blob) });
                surface["baseColorTexture"] = new JsonObject { ["index"] = file.Append("textures", new { source }) };
            }

            // Replaces the whole block for this material. The position in Figure.Materials serves
            // as the index in the file, so both must keep the same order.
            file.Json["materials"]![number]!["pbrMetallicRoughness"] = surface;
        }
    }

    /// <summary>Takes the coarse levels of detail out of the scene, and lists them at the finest (MSFT_lod).</summary>
    private static void HideCoarseForms(GlbEditor file, List<Mesh> forms)
    {
        int[] ids = [.. forms.Skip(1).Select(form => file.NodeNamed(form.Name))];
        // The nodes stay in the file and keep their numbers, so that MSFT_lod can point at them.
        // Only the scene's own list loses them.
        file.Json["scenes"]![0]!["nodes"]!.AsArray().RemoveAll(node => ids.Contains((int)node!));
        file.Extend(file.Json["nodes"]![file.NodeNamed(forms[0].Name)]!, "MSFT_lod", new { ids });
    }

    /// <summary>
    /// The capsule lies from side to side. At scale 1 the two that AddCable asks for span heights
    /// from -0.07 to 0.22 and from 0.085 to 0.265, so they overlap without a gap.
    /// </summary>
    private static object AcrossChest(GlbEditor file, float height, float radius) => new
    {
        node = file.NodeNamed("Chest"),
        shape = new { capsule = new { offset = (float[])[-0.15f, height, 0], tail = (float[])[0.15f, height, 0], radius } }
    };

    /// <summary>The cable swings with the forces that the game applies to it, and collides with shoulders and chest.</summary>
    private static void AddCable(GlbEditor file, float scale) => file.Extend(file.Json, "VRMC_springBone", new
    {
        specVersion = "1.0",
        colliders = new[] { AcrossChest(file, 0.075f * scale, 0.145f * scale), AcrossChest(file, 0.175f * scale, 0.09f * scale) },
        colliderGroups = new[] { new { name = "body", colliders = (int[])[0, 1] } },
        springs = new[]
        {
            new
            {
                // The joints form one chain and must run in order from Cable0 to the last link.
                name = "cable",
                center = file.NodeNamed("Hips"),
                colliderGroups = (int[])[0],
                joints = Enumerable.Range(0, Skeleton.Cable.Length)
                    .Select(link => new { node = file.NodeNamed($"Cable{link}"), hitRadius = 0.008f, stiffness = 0.12f, gravityPower = 0.1f, dragForce = 0.12f })
            }
        }
    });
}
