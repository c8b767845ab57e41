using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// The apron, on which vehicles are built and tried out: concrete by the sea, with obstacles, armour plates and a basin for boats.
public sealed partial class GarageHall
{
    private const float ApronDepth = 8, QuayEdge = -44, ShedFront = 82, ApronBack = 104, PlateLine = 100;

    /// <summary>Makes the scene of the apron. The workshop's marker and the first start are at its origin.</summary>
    public static byte[] Apron()
    {
        var apron = new GarageHall(floorTint: new Vector3(1.42f, 1.33f, 1.15f));
        apron.AddApron();
        apron.AddObstacles();
        apron.AddSheds(ShedFront, first: -1, last: 3);
        apron.AddMarkings();
        apron.AddApronPoints();
        for (int z = -76; z < 110; z += 8)
            apron.Put("bollard", new(QuayEdge + 0.7f, 0, z));

        // The sun stands over the sea. It lights the side of the vehicle that the camera sees first, and the armour plates.
        SceneNode root = apron._root;
        root.Add("Light").With("Atmosphere", [])
            .Add(new SceneNode("Sun") { Turn = new Vector3(48, 60, 0) })
            .With("Light", new JsonObject { ["Kind"] = (int)LightKind.Directional, ["Color"] = ColourOf(1, 0.93f, 0.82f), ["Intensity"] = 2.6f });
        root.Add("Sea", new Vector3(0, WaterLevel, 0)).With(nameof(DefaultOceanComponent), []);
        root.Add("Seabed", layer: SceneLayers.TerrainLayer).With("BoxCollider", Slab(new Vector3(0, -ApronDepth - 1, 0), new Vector3(4000, 2, 4000)));
        return apron.Pack();
    }

    /// <summary>Slabs around a ditch and a basin that is open towards the sea.</summary>
    private void AddApron()
    {
        const float ditchDepth = 0.9f;
        (Vector2 Least, Vector2 Most, float Top)[] slabs =
        [
            (new(QuayEdge, -80), new(ApronBack, 60), 0),
            (new(QuayEdge, 60), new(-40, 62.2f), 0), (new(-40, 60), new(-8, 62.2f), -ditchDepth), (new(-8, 60), new(ApronBack, 62.2f), 0),
            (new(QuayEdge, 62.2f), new(ApronBack, 112), 0), (new(4, 112), new(ApronBack, 192), 0), (new(QuayEdge, 192), new(ApronBack, 212), 0)
        ];
        var mesh = new TileMesh("apron");
        SceneNode apron = _fixed.Add("Apron", layer: SceneLayers.TerrainLayer);
        foreach ((Vector2 least, Vector2 most, float top) in slabs)
        {
            Vector3 corner = new(least.X, -ApronDepth, least.Y), size = new(most.X - least.X, top + ApronDepth, most.Y - least.Y);
            mesh.Add(corner with { Y = top }, size * Vector3.UnitX, size * Vector3.UnitZ, GarageTiles.Slab, GarageTiles.Slab);
            AddSides(mesh, corner, size, GarageTiles.Slab, GarageTiles.Slab);
            apron.With("BoxCollider", Slab(corner + size / 2, size));
        }

        apron.With("MeshRenderer", Shown(_bundle.Add("apron.glb", mesh.ToMesh()), _concrete));
    }

    private void AddObstacles()
    {
        JsonObject material = PlainMaterial("obstacles", new Vector3(0.2f, 0.19f, 0.165f), Vector3.Zero);
        var obstacles = new List<(string Name, Vector3 Place, ConvexBody Body)>
        {
            ("ramp 15", new(34, 0, 36), Ramp(width: 6, height: 2, level: 8, slope: 15)),
            ("ramp 25", new(48, 0, 36), Ramp(6, 2.5f, 8, 25)),
            ("ramp 35", new(62, 0, 36), Ramp(6, 2.5f, 8, 35))
        };
        for (int i = 0; i < 8; i++)
            obstacles.Add(($"ridge {i}", new(18, 0, 28 + i * 2.2f), Ramp(width: 8, height: 0.18f, level: 0.3f, slope: 30)));

        foreach ((string name, Vector3 place, ConvexBody body) in obstacles)
        {
            JsonObject mesh = _bundle.Add($"{name}.glb", MeshMaker.Make(name, body.Faces(), Matrix4x4.Identity));
            _fixed.Add(name, place, SceneLayers.TerrainLayer).With("MeshRenderer", Shown(mesh, material)).With("MeshCollider", new JsonObject
            {
                ["mesh"] = mesh.DeepClone(),
                ["convex"] = true
            });
        }

        RangeStand[] plates = [.. new[] { 20, 40, 60, 80, 100, 150, 200 }.Index().SelectMany(plate => RangeStand.Plates(new Vector2(12 + plate.Index * 9, PlateLine), plate.Item))];
        new RangeStands(_bundle).Add(_fixed, SceneLayers.BuildingLayer, plates, static position => new Vector3(position.X, 0, position.Y));
    }

    /// <summary>A ramp that leads up, along a level top and down again, from south to north.</summary>
    /// <param name="level">The length of its top.</param>
    /// <param name="slope">In degrees.</param>
    private static ConvexBody Ramp(float width, float height, float level, float slope)
    {
        (float sine, float cosine) = SinCos(slope * Matrices.Degree);
        float half = level / 2 + height * cosine / sine;
        return new ConvexBody(
        [
            .. ConvexBody.Box(new(0, height / 2, 0), new(width, height, 2 * half + 1)).Plates,
            .. new[] { -1, 1 }.Select(way => new Plate("", HalfSpace.Through(new Vector3(0, 0, way * half), new Vector3(0, cosine, way * sine)), 0))
        ]);
    }

    private void AddApronPoints()
    {
        ESpawnPointType[] ashore = [ESpawnPointType.OnGround, ESpawnPointType.InAirport];
        _root.Add("Workshop").With(nameof(VehicleDIYPointAttributeComponent), []);
        AddStart(SceneTags.TeamAStartPoint, default, 0, ashore);
        AddStart(SceneTags.TeamAStartPoint, new(-16, 0, 0), 0, ashore);
        AddStart(SceneTags.TeamAStartPoint, new(-22, WaterLevel, 152), -90, ESpawnPointType.OnWater);
        AddStart(SceneTags.TeamAStartPoint, new(0, 400, -600), 0, ESpawnPointType.InAir);
        AddStart(SceneTags.TeamBStartPoint, new(30, 0, 140), 180, ashore);
        AddStart(SceneTags.TeamBStartPoint, new(-260, WaterLevel, 152), 90, ESpawnPointType.OnWater);
        AddStart(SceneTags.TeamBStartPoint, new(0, 400, 1400), 180, ESpawnPointType.InAir);
    }

    private void AddStart(string tag, Vector3 place, float facing, params ESpawnPointType[] kinds) =>
        _root.Add(new SceneNode(tag) { Position = place, Turn = new Vector3(0, facing, 0), Tag = tag })
            .With(nameof(SpawnPointAttributeComponent), new JsonObject { ["spawnPointTypes"] = new JsonArray([.. kinds.Select(static kind => (JsonNode)(int)kind)]) });
}
