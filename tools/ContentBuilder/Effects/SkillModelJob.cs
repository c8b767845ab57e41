/*
 * Builds four bundles of game content, one for each entry in Build. Each entry hands Write a
 * function that puts its meshes and materials into a fresh bundle and returns the root of a tree
 * of nodes. Write then stores that tree as the bundle's main entry and outputs the bytes. Both
 * shields share one builder and differ in the surface function that bends a flat sheet, in the box
 * and in the colour.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the models that skills and aids put into the world: shields, the drone, the mark where artillery will hit.</summary>
public sealed class SkillModelJob : ContentJob
{
    private const int HitBoxLayer = SceneLayers.HitBoxLayer, BoxLayer = SceneLayers.HitBoxAABBLayer;

    public override string Name => "effects/skills";
    public override int Version => 1;
    public override float TypicalSeconds => 0.2f;

    public override void Build(JobOutput output)
    {
        // The box must enclose the bent sheet. The wall's sides lie at x = 7 * sin 0.56, about
        // 3.72, and z = 7 * (cos 0.56 - 1), about -1.07; the box reaches 3.8 and, from its middle
        // at -0.5, spans z from -1.2 to 0.2.
        Write(output, "energyshield.prefab", static bundle => Shield(bundle, Wall, 12, 8, new Vector3(0, 0, -0.5f), new Vector3(7.6f, 8, 1.4f), new Color(0.3f, 0.7f, 1)));
        Write(output, "sphereenergyshield.prefab", static bundle => Shield(bundle, Ball, 32, 16, Vector3.Zero, new Vector3(10.2f), new Color(0.45f, 1, 0.8f)));
        Write(output, "zozaru-u-skill.prefab", DroneModel.Make);
        Write(output, "spgindicate.shared", ImpactMark);
    }

    /// <summary>A node that shows a model.</summary>
    public static SceneNode Shown(SceneNode node, PlainModel model, JsonObject material, BundleBuilder bundle) => node.With(nameof(MeshRenderer), new JsonObject
    {
        ["mesh"] = bundle.Add($"{node.Name}.glb", model.ToMesh(node.Name)),
        ["materials"] = new JsonArray(material.DeepClone())
    });

    /// <summary>
    /// The numbers are written after the colour, so one named "_BaseColor" would replace it.
    /// </summary>
    public static JsonObject Material(BundleBuilder bundle, string name, string shader, Color colour, params (string Name, float Value)[] numbers)
    {
        var values = new JsonObject { ["_BaseColor"] = new JsonArray(colour.R, colour.G, colour.B, colour.A) };
        foreach ((string key, float value) in numbers)
            values[key] = value;
        return bundle.Add($"{name}.mat.json", new JsonObject { ["shader"] = shader, ["values"] = values });
    }

    private static void Write(JobOutput output, string file, Func<BundleBuilder, SceneNode> make)
    {
        const string main = "model.node.json";
        var bundle = new BundleBuilder(main);
        // The argument is evaluated first, so the meshes and materials are in the bundle before
        // the main node that refers to them.
        bundle.Add(main, make(bundle).ToJson());
        output.Write($"BuiltInRes/core/{file}", bundle.ToBytes());
    }

    /// <summary>A piece of a cylinder, 7.5 metres wide and 8 high, with round corners.</summary>
    private static (Vector3, Vector3, Vector2) Wall(float u, float v)
    {
        const float radius = 7, halfTurn = 0.56f, halfHeight = 4;
        Vector2 flat = new(2 * u - 1, 2 * v - 1);
        // Both factors use the old X and Y. The middle of an edge stays at 1, while a corner (1,
        // 1) shrinks to 0.866 on each axis, which rounds it.
        flat *= new Vector2(Sqrt(1 - 0.25f * flat.Y * flat.Y), Sqrt(1 - 0.25f * flat.X * flat.X));
        (float sin, float cos) = SinCos(flat.X * halfTurn);
        // Texture coordinates are metres along the arc, not across the chord, so a pattern isn't
        // squeezed towards the bent sides.
        return (new Vector3(sin * radius, flat.Y * halfHeight, (cos - 1) * radius), new Vector3(sin, 0, cos), flat * new Vector2(halfTurn * radius, halfHeight));
    }

    /// <summary>A ball ten metres across, with a whole number of cells around it.</summary>
    private static (Vector3, Vector3, Vector2) Ball(float u, float v)
    {
        const float radius = 5, around = 30;
        Vector3 way = PlainModel.OnBall(u, v);
        return (way * radius, way, new Vector2(u * around, v * PI * radius));
    }

    private static SceneNode Shield(
        BundleBuilder bundle, Func<float, float, (Vector3, Vector3, Vector2)> surface, int columns, int rows, Vector3 middle, Vector3 size, Color colour)
    {
        var shield = new SceneNode("Shield");
        shield.With(nameof(RigidBody), new JsonObject { ["isKinematic"] = true, ["useGravity"] = false });
        // The references name the child nodes "box" and "plate" added below, so a renamed node
        // needs its reference changed too.
        shield.With(nameof(EnergyShieldMonoComponent), new JsonObject { ["aabb"] = "@box:BoxCollider", ["hitBoxes"] = new JsonArray("@plate:HitBox") });

        PlainModel model = new PlainModel().Sheet(columns, rows, surface);
        Shown(shield.Add("field"), model, Material(bundle, "field", "field", colour), bundle);
        shield.Add("box", middle, BoxLayer).With(nameof(BoxCollider), new JsonObject { ["size"] = SceneNode.Vector(size) });
        // The plate's collider is made from the same model as the visible field, so a change of
        // the surface or its grid alters both.
        shield.Add("plate", layer: HitBoxLayer)
            .With(nameof(MeshCollider), new JsonObject { ["mesh"] = bundle.Add("plate.glb", model.ToMesh("plate")) })
            .With(nameof(HitBox), []);
        return shield;
    }

    /// <summary>A ring of 14 metres with four ticks, seen through whatever stands on it.</summary>
    private static SceneNode ImpactMark(BundleBuilder bundle)
    {
        const float radius = 7;
        JsonObject material = bundle.Add("mark.mat.json", new JsonObject { ["shader"] = "line", ["values"] = new JsonObject { ["_Glow"] = 1.2f, ["_ZTest"] = 8 } });
        var mark = new SceneNode("Mark");
        // The points stop at 39/40 of a turn, because the closed line itself joins the last to the
        // first.
        Line("ring", isClosed: true, Enumerable.Range(0, 40).Select(static i => PlainModel.OnBall(i / 40f, 0.5f) * radius));
        // Each tick runs outwards from 1.75 to 9.45 metres, a quarter turn from the next, and so
        // crosses the ring at 7.
        for (int i = 0; i < 4; i++)
            Line($"tick {i}", isClosed: false, [PlainModel.OnBall(i / 4f, 0.5f) * radius * 0.25f, PlainModel.OnBall(i / 4f, 0.5f) * radius * 1.35f]);
        return mark;

        // All the lines share one material, but a JSON node can have only one parent, so each
        // takes a clone.
        void Line(string name, bool isClosed, IEnumerable<Vector3> points) => mark.Add(name).With(nameof(LineRenderer), new JsonObject
        {
            ["material"] = material.DeepClone(),
            ["points"] = new JsonArray([.. points.Select(SceneNode.Vector)]),
            ["isClosed"] = isClosed,
            ["isFlat"] = true,
            ["width"] = 0.8f,
            ["tint"] = new JsonArray(1, 0.85f, 0.2f, 1)
        });
    }
}
