using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the glasses of the vehicles' lights. They bulge towards Z, and are 1 wide or 1 in radius.</summary>
public sealed class LampJob : ContentJob
{
    private const int Corners = 24, Rings = 3;

    public override string Name => "core/lamps";
    public override int Version => 1;
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        Write("lightcircle", way => way, bulge: 0.3f);
        Write("lighthalfcircle", way => way with { Y = Min(way.Y, 0) }, bulge: 0.25f);

        // A larger glass has sharper corners for its size.
        Write("lightrectsmall", way => Squared(way, 3), bulge: 0.008f);
        Write("lightrectmiddle", way => Squared(way, 5), bulge: 0.012f);
        Write("lightrectlarge", way => Squared(way, 9), bulge: 0.016f);

        void Write(string name, Func<Vector2, Vector2> outline, float bulge)
        {
            var bundle = new BundleBuilder("lamp.node.json");
            SceneNode lamp = new SceneNode(name).With("VehicleLightMonoComponent", new JsonObject { ["meshRenderers"] = new JsonArray("@Glass") });
            lamp.Add("Glass").With("MeshRenderer", new JsonObject
            {
                ["Mesh"] = bundle.Add("glass.glb", Glass(outline, bulge)),
                ["Materials"] = new JsonArray(bundle.Add("glass.mat.json", new JsonObject { ["shader"] = "lamp" })),
                ["Shadows"] = (int)ShadowMode.Off
            });
            bundle.Add("lamp.node.json", lamp.ToJson());
            output.Write($"BuiltInRes/core/{name}.prefab", bundle.ToBytes());
        }
    }

    private static Vector2 Squared(Vector2 way, float sharpness) => way * 0.5f / Pow(Pow(Abs(way.X), sharpness) + Pow(Abs(way.Y), sharpness), 1 / sharpness);

    /// <param name="outline">The edge in a direction.</param>
    /// <param name="bulge">Height of the glass's middle above its edge.</param>
    private static Mesh Glass(Func<Vector2, Vector2> outline, float bulge)
    {
        (Vector2 Way, float Share)[] grid = [.. Enumerable.Range(0, (Rings + 1) * Corners)
            .Select(i => (new Vector2(Cos(i * Tau / Corners), Sin(i * Tau / Corners)), i / Corners / (float)Rings))];
        int[] indices = [.. Enumerable.Range(0, Rings * Corners).SelectMany(i =>
        {
            int next = i - i % Corners + (i + 1) % Corners;
            return (int[])[i, i + Corners, next + Corners, i, next + Corners, next];
        })];
        return new Mesh([.. grid.Select(at => new Vector3(outline(at.Way) * at.Share, bulge * (1 - at.Share * at.Share)))], indices)
        {
            Name = "glass",
            Normals = [.. grid.Select(at => Vector3.Normalize(new Vector3(at.Way * at.Share * 0.7f, 1)))]
        };
    }
}
