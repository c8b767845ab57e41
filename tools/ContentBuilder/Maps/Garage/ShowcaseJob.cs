using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the stage on which commanders are shown: a camera, a low plinth, and a floor that bends up into the backdrop.</summary>
public sealed class ShowcaseJob : ContentJob
{
    private const string Id = "showcasecameragroup";
    private const float PlinthHeight = 0.05f, PlinthRadius = 0.55f;

    /// <summary>Dimensions of the studio in metres: half its width, where the floor begins to rise, and the radius of that bend.</summary>
    private const float HalfWidth = 12, FloorDepth = 1.5f, Bend = 2;

    public override string Name => $"core/{Id}.prefab";
    public override int Version => 1;
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        var bundle = new BundleBuilder($"{Id}.node.json");
        var root = new SceneNode("ShowcaseCameraGroup");
        root.Add(new SceneNode("MainCamera") { Position = new Vector3(0, 1.3f, 2.5f), Turn = new Vector3(0, 180, 0) })
            .With("Camera", new JsonObject { ["FieldOfView"] = 62, ["Near"] = 0.1f, ["Far"] = 50 })
            .With("AudioListener", []).With("GameCameraComponent", []).With("RPNVolumeManager", []);
        AddShape("Backdrop", Studio(), new Vector3(0.13f, 0.16f, 0.2f), shadows: 0);
        AddShape("Plinth", Plinth(), new Vector3(0.05f, 0.055f, 0.06f), shadows: 1);

        // Cold light from behind draws the person's outline.
        var rim = new Vector3(2, 2.6f, -1.6f);
        root.Add(new SceneNode("Rim") { Position = rim, Turn = Turn.Angles(Turn.Look(new Vector3(0, 1.3f, 0) - rim)) }).With("Light", new JsonObject
        {
            ["Kind"] = (int)LightKind.Spot,
            ["Color"] = new JsonArray(0.75f, 0.87f, 1, 1),
            ["Intensity"] = 24,
            ["Range"] = 6,
            ["Angle"] = 50
        });
        bundle.Add($"{Id}.node.json", root.ToJson());
        output.Write($"BuiltInRes/core/{Id}.prefab", bundle.ToBytes());

        void AddShape(string name, Mesh mesh, Vector3 colour, int shadows) => root.Add(name).With("MeshRenderer", new JsonObject
        {
            ["mesh"] = bundle.Add($"{name}.glb", mesh),
            ["materials"] = new JsonArray(bundle.Add($"{name}.mat.json", new JsonObject
            {
                ["shader"] = "lit",
                ["values"] = new JsonObject { ["_BaseColor"] = new JsonArray(colour.X, colour.Y, colour.Z, 1), ["_Smoothness"] = 0.1f }
            })),
            ["Shadows"] = shadows
        });
    }

    /// <summary>Mesh of the studio. Its colours grow darker away from a spot behind the person, as if a single lamp lit it.</summary>
    private static Mesh Studio()
    {
        const int across = 48, bendSteps = 10;
        (Vector3 Place, Vector3 Normal)[] profile =
        [
            .. Enumerable.Range(0, 9).Select(i => (new Vector3(0, 0, 3 - i * 0.5f), Vector3.UnitY)),
            .. Enumerable.Range(0, bendSteps + 1).Select(i => i * Tau / 4 / bendSteps)
                .Select(angle => (new Vector3(0, Bend * (1 - Cos(angle)), -FloorDepth - Bend * Sin(angle)), new Vector3(0, Cos(angle), Sin(angle)))),
            .. Enumerable.Range(1, 10).Select(i => (new Vector3(0, Bend + i * 0.5f, -FloorDepth - Bend), Vector3.UnitZ))
        ];
        Vector3[] corners = [.. from row in profile from x in Enumerable.Range(0, across + 1) select row.Place + new Vector3((2f * x / across - 1) * HalfWidth, -PlinthHeight, 0)];
        IEnumerable<int> indices =
            from row in Enumerable.Range(0, profile.Length - 1)
            from x in Enumerable.Range(0, across)
            let at = row * (across + 1) + x
            from corner in new[] { at, at + 1, at + across + 1, at + 1, at + across + 2, at + across + 1 }
            select corner;
        return new Mesh(corners, [.. indices])
        {
            Name = "studio",
            Normals = [.. profile.SelectMany(row => Enumerable.Repeat(row.Normal, across + 1))],
            Colors = [.. corners.Select(place => 1 - 0.88f * Noise.SmoothStep(0.5f, 6, Vector3.Distance(place, new Vector3(0, 0.6f, -2))))
                .Select(light => new Color(light, light, light))]
        };
    }

    private static Mesh Plinth() => MeshMaker.Make("plinth",
        new Shapes().Revolve([(-PlinthHeight, PlinthRadius), (-0.01f, PlinthRadius), (0, PlinthRadius - 0.015f), (0, 0)], 48)
            .Transformed(Matrices.TurnX(-90)), 0, _ => Vector2.Zero, Matrix4x4.Identity)!;
}
