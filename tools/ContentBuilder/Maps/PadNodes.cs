using System.Text.Json.Nodes;
using SkiaSharp;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>The pads of a map: a painted disc of concrete, or of mud for a mire, that lies on the ground, and the trigger above it.</summary>
public sealed class PadNodes(GroundMaps ground, BundleBuilder bundle)
{
    private const int Texels = 512, Rings = 6, Corners = 32;
    private const float Lift = 0.07f;

    private readonly Dictionary<PointFunctions.Function, JsonObject> _materials = [];

    public void Add(SceneNode parent, Pad pad)
    {
        if (!_materials.TryGetValue(pad.Function, out JsonObject? material))
            _materials.Add(pad.Function, material = AddMaterial(pad.Function));

        SceneNode node = parent.Add($"{pad.Function}", ground.OnGround(pad.Place), SceneLayers.CollapseTriggerLayer);
        SceneNode marking = node.Add("Marking").With(nameof(MeshRenderer), MapModel.Shown(bundle.Add($"pads/disc{parent.Children.Count}.glb", Disc(pad)), material));
        node.With(nameof(SphereCollider), new JsonObject { ["radius"] = Pad.Radius, ["isTrigger"] = true }).With(nameof(PointFunctions), new JsonObject
        {
            ["PointFunction"] = (int)pad.Function,
            ["PointName"] = $"{pad.Function}",
            ["CircleRender"] = new JsonObject { ["$ref"] = marking.Reference }
        });

        // Neither the pad nor the ground that tracks churn around it has grass.
        ground.Paint(pad.Place, Pad.Radius + 6, (cover, off) =>
            cover.Under(GroundCover.Road, Noise.SmoothStep(Pad.Radius + 4, Pad.Radius + 1.5f, off.Length() + 2 * Noise.At(new Vector3(off * 0.4f, 0)) - 1)));
    }

    private Mesh Disc(Pad pad)
    {
        Vector2 ahead = Compass.Way(pad.Facing);
        Vector2[] offsets = [.. Enumerable.Range(0, (Rings + 1) * Corners).Select(i => Compass.Way(i % Corners * 360f / Corners) * (i / Corners * Pad.Radius / Rings))];
        int[] indices = [.. Enumerable.Range(0, Rings * Corners).SelectMany(static IEnumerable<int> (int inner) =>
        {
            int next = inner / Corners * Corners + (inner + 1) % Corners;
            return [inner, inner + Corners, next + Corners, inner, next + Corners, next];
        })];
        return new Mesh([.. offsets.Select(off => ground.OnGround(pad.Place + off) - ground.OnGround(pad.Place) + Vector3.UnitY * Lift)], indices)
        {
            Name = "pad",
            Normals = [.. offsets.Select(static _ => Vector3.UnitY)],
            Uv = [.. offsets.Select(off => new Vector2(Vector2.Dot(off, Compass.Right(ahead)), Vector2.Dot(off, ahead)) / (2 * Pad.Radius) + new Vector2(0.5f))]
        };
    }

    private JsonObject AddMaterial(PointFunctions.Function function)
    {
        bool isMire = function == PointFunctions.Function.Water;
        (string sign, Vector3 paint) = function switch
        {
            PointFunctions.Function.SupplyAmmo =>
                ("M7,5C8.4,6.6 8.8,8.3 8.8,10V17H5.2V10C5.2,8.3 5.6,6.6 7,5Z M12,5C13.4,6.6 13.8,8.3 13.8,10V17H10.2V10C10.2,8.3 10.6,6.6 12,5Z " +
                "M17,5C18.4,6.6 18.8,8.3 18.8,10V17H15.2V10C15.2,8.3 15.6,6.6 17,5Z", new Vector3(0.55f, 0.36f, 0.03f)),
            PointFunctions.Function.RepairTank => ("M10,5H14V10H19V14H14V19H10V14H5V10H10Z", new Vector3(0.55f, 0.55f, 0.5f)),
            _ => ("", new Vector3(0.45f, 0.04f, 0.02f))
        };
        using SKBitmap stencil = SKBitmap.Decode(PngTexture.Make("sign", new Vector2(24), Texels, canvas =>
        {
            using var rim = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 0.9f, PathEffect = SKPathEffect.CreateDash([2.2f, 1.26f], 0) };
            canvas.DrawCircle(12, 12, 11, rim);
            if (sign.Length > 0)
                PngTexture.Fill(canvas, PngTexture.Outline(sign), SKColors.Black);
        }).Png);

        SKColor[] painted = stencil.Pixels;
        Picture picture = Picture.Of(Texels, Texels, (x, y) =>
        {
            float stain = Noise.At(new Vector3(x, y, 0) * 0.02f), grain = Noise.At(new Vector3(x, y, 7) * 0.35f);
            bool isJoint = !isMire && (x % (Texels / 4) < 2 || y % (Texels / 4) < 2);
            Vector3 bare = (isMire ? new Vector3(0.03f, 0.028f, 0.016f) : new Vector3(0.17f, 0.165f, 0.15f)) * (0.7f + 0.4f * stain + 0.2f * grain) * (isJoint ? 0.55f : 1);
            float worn = Noise.SmoothStep(0.15f, 0.5f, 0.5f * stain + 0.6f * grain);
            return new Vector4(Vector3.Lerp(bare, paint, painted[(Texels - 1 - y) * Texels + x].Alpha / 255f * worn), 1);
        });
        return bundle.Add($"pads/{function}.mat.json", new JsonObject
        {
            ["shader"] = "lit",
            ["values"] = new JsonObject
            {
                ["_BaseMap"] = bundle.Add($"pads/{function}.dds", TextureCompressor.Colour($"{function} pad", picture)),
                ["_Smoothness"] = isMire ? 0.85f : 0.15f
            }
        });
    }
}
