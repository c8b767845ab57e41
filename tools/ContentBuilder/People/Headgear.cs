using static Vantrel.ContentBuilder.SdfShapes;

namespace Vantrel.ContentBuilder;

/// <summary>What a tank commander wears on the head: one of three helmets, and the headset with its cable.</summary>
public sealed class Headgear
{
    private static readonly Vector3 Rubber = new(0.018f, 0.019f, 0.02f), Glass = new(0.16f, 0.28f, 0.32f), Steel = new(0.2f, 0.2f, 0.19f);
    private static readonly SkinWeights OnHead = _ => [(Skeleton.NumberOf(HumanBone.Head), 1)];

    /// <summary>A hood that lies close to the skull, covers ears and neck, and is open for the face.</summary>
    private static readonly Sdf Hood = SmoothUnion(0.02f, Ellipsoid(new(0, 0.028f, -0.012f), new(0.085f, 0.097f, 0.109f)),
            Ellipsoid(new(0, -0.022f, -0.018f), new(0.081f, 0.072f, 0.086f)))
        .SmoothSubtract(RoundedBox(new(0, -0.075f, 0.125f), new(0.1f, 0.119f, 0.093f), 0.03f), 0.008f);

    private readonly List<BodyPiece> _pieces = [];

    public Headgear(PersonFile person)
    {
        Vector3 colour = PersonFile.Paint(person.HelmetColour);
        switch (person.Helmet)
        {
            case "cap":
                AddCap(colour);
                break;
            case "padded":
                AddPaddedHelmet(colour);
                break;
            case "shell":
                AddShell(colour);
                break;
            default:
                throw new ContentException($"There is no helmet '{person.Helmet}'. Choose one of cap, padded, shell.");
        }

        Sdf cable = SmoothUnion(0.004f, CapsuleChain(0.0038f, Skeleton.Cable),
            TaperedCapsule(Skeleton.Cable[^1] + new Vector3(0, 0.026f, -0.004f), Skeleton.Cable[^1], 0.008f, 0.008f));
        _pieces.Add(new BodyPiece(cable, 0.003f, Uniform.Leather, _ => Rubber, PullOfCable) { Levels = 1 });
    }

    /// <summary>The region that the headgear hides.</summary>
    public static Sdf Cover { get; } = Hood.Moved(Skeleton.HeadCenter);

    public IReadOnlyList<BodyPiece> Pieces => _pieces;

    /// <summary>Skin weights of the cable: each link moves the stretch below it.</summary>
    private static IEnumerable<(int, float)> PullOfCable(Vector3 p) => Enumerable.Range(0, Skeleton.Cable.Length - 1).Select(link =>
        (Skeleton.NumberOf($"Cable{link}"), Pow(TaperedCapsule(Skeleton.Cable[link], Skeleton.Cable[link + 1], 0, 0)(p) + 0.002f, -4)));

    /// <summary>A disc on each ear, with its outer side at a distance from the middle.</summary>
    private static Sdf Cups(float outside, float radius, float depth) => p =>
    {
        var corner = new Vector2(float.Hypot((p.Y + 0.014f) * 0.88f, p.Z + 0.004f) - radius + 0.008f, Abs(Abs(p.X) - outside + depth / 2) - depth / 2 + 0.008f);
        return Vector2.Max(corner, Vector2.Zero).Length() + Min(Max(corner.X, corner.Y), 0) - 0.008f;
    };

    /// <summary>Adds a cap that is sewn from strips, with goggles on the forehead and the headset over it.</summary>
    private void AddCap(Vector3 colour)
    {
        Sdf seams = Hood.Grown(0.0035f).SmoothIntersect(p => Max(Min(Abs(p.X), Abs(Abs(p.X) - 0.045f)) - 0.0035f, -p.Y), 0.003f);
        Add(SmoothUnion(0.003f, Hood, seams), 0.0062f, Uniform.Leather, p => Uniform.Worn(colour, p * 2));

        Sdf lenses = RoundedBox(default, new(0.025f, 0.017f, 0.013f), 0.012f).Turned(new(-30, 20, 0)).Moved(new(0.031f, 0.078f, 0.084f)).Mirrored();
        Sdf glass = RoundedBox(default, new(0.02f, 0.012f, 0.016f), 0.01f).Turned(new(-30, 20, 0)).Moved(new(0.031f, 0.078f, 0.084f)).Mirrored();
        Sdf strap = Hood.Grown(0.006f).SmoothIntersect(p => Abs(p.Y - 0.054f - p.Z * 0.24f) - 0.009f, 0.003f);
        Sdf band = Hood.Grown(0.011f).SmoothIntersect(p => Max(Abs(p.Z + 0.004f) - 0.008f, -p.Y), 0.003f);
        Add(SmoothUnion(0.003f, lenses.Grown(0.002f), strap, band, Cups(0.102f, 0.038f, 0.03f)), 0.0048f, Uniform.Leather, _ => Rubber, levels: 2);
        Add(glass.Grown(0.0015f), 0.004f, Uniform.Leather, _ => Glass, levels: 2);
        Add(Cups(0.11f, 0.024f, 0.02f), 0.005f, Uniform.Leather, _ => Steel, levels: 2);
    }

    /// <summary>A helmet of canvas, with rolls of padding over the top and across the forehead, and the earphones in pockets.</summary>
    private void AddPaddedHelmet(Vector3 colour)
    {
        Sdf[] ribs = [.. ((float[])[0, 0.036f]).Select(x => CapsuleChain(0.0125f, [.. Enumerable.Range(0, 10).Select(i => Over(x, 48 + i * 15))]).Mirrored())];
        Sdf brow = CapsuleChain(0.014f, new(0, 0.06f, 0.093f), new(0.03f, 0.06f, 0.086f), new(0.056f, 0.058f, 0.066f)).Mirrored();
        Sdf flaps = TaperedCapsule(new(0.07f, -0.05f, 0.005f), new(0.06f, -0.1f, 0.022f), 0.024f, 0.012f).SmoothIntersect(p => 0.058f - p.X, 0.004f).Mirrored();
        Add(SmoothUnion(0.006f, [Hood, brow, flaps, Cups(0.104f, 0.04f, 0.035f), .. ribs]), 0.0056f, Uniform.Cloth, p => Uniform.Worn(colour, p * 2));
        Add(Cups(0.11f, 0.027f, 0.02f), 0.005f, Uniform.Leather, _ => Rubber * 2, levels: 2);

        static Vector3 Over(float x, float degrees)
        {
            float narrower = Sqrt(1 - x * x / (0.088f * 0.088f));
            return new Vector3(x, 0.028f + 0.101f * narrower * Sin(degrees * Turn.ToRadians), -0.012f + 0.113f * narrower * Cos(degrees * Turn.ToRadians));
        }
    }

    /// <summary>A hard shell over a soft hood, cut out around large earphones.</summary>
    private void AddShell(Vector3 colour)
    {
        Sdf shell = Ellipsoid(new(0, 0.032f, -0.012f), new(0.099f, 0.107f, 0.122f)).SmoothIntersect(p => 0.006f + p.Z * 0.38f - p.Y, 0.005f)
            .SmoothSubtract(Cups(0.14f, 0.05f, 0.08f), 0.005f);
        Add(shell, 0.0062f, Uniform.Leather, p => Uniform.Worn(colour, p * 2));
        Add(Hood, 0.008f, Uniform.Cloth, _ => colour * 0.3f, levels: 2);
        Add(Cups(0.114f, 0.042f, 0.045f), 0.0055f, Uniform.Leather, _ => colour * 0.45f, levels: 2);

        Sdf boom = CapsuleChain(0.0035f, new(0.116f, -0.02f, 0), new(0.1f, -0.06f, 0.06f), new(0.066f, -0.076f, 0.102f), new(0.04f, -0.078f, 0.114f));
        Add(SmoothUnion(0.004f, boom, Ellipsoid(new(0.036f, -0.078f, 0.115f), new(0.014f, 0.01f, 0.009f))), 0.003f, Uniform.Leather, _ => Rubber, levels: 1);
    }

    private void Add(Sdf solid, float cell, int material, Func<Vector3, Vector3> paint, int levels = SkinMesh.Levels) =>
        _pieces.Add(new BodyPiece(solid.Moved(Skeleton.HeadCenter), cell, material, paint, OnHead)
        {
            Levels = levels,
            Cover = _pieces.Count > 0 ? Cover : null
        });
}
