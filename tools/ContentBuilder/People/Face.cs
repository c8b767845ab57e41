using static Vantrel.ContentBuilder.SdfShapes;

namespace Vantrel.ContentBuilder;

/// <summary>A facial expression. The lids are given as degrees above the line of sight.</summary>
/// <param name="Smile">Lifts the corners of the mouth; below 0 it draws them down.</param>
/// <param name="Frown">Draws the brows together; below 0 it raises them.</param>
/// <param name="Gape">Metres by which the lips part.</param>
public sealed record Mood(float Smile = 0, float Frown = 0, float Gape = 0, float UpperLid = 19, float LowerLid = -21)
{
    public static readonly (string Name, Mood Mood)[] Expressions =
    [
        (ExpressionKey.Blink, new(UpperLid: -20)),
        (ExpressionKey.Happy, new(Smile: 1, Frown: -0.2f, Gape: 0.0055f, UpperLid: 16, LowerLid: -11)),
        (ExpressionKey.Angry, new(Smile: -0.55f, Frown: 1, Gape: 0.0045f, UpperLid: 12, LowerLid: -14)),
        (ExpressionKey.Relaxed, new(Smile: 0.45f, Frown: -0.15f, UpperLid: 8)),
        (ExpressionKey.Surprised, new(Smile: -0.1f, Frown: -1, Gape: 0.012f, UpperLid: 35, LowerLid: -27))
    ];
}

/// <summary>
/// Head and neck. The skin is a signed distance function like the rest; eyes, lids, brows and lips lie on it as sheets, so that they are sharp and
/// can move.
/// </summary>
public sealed class Face
{
    public const float EyesApart = 0.0315f;

    private const int Skin = 0, Gloss = 1;
    private const float EyeRadius = 0.0135f, MouthHeight = -0.069f, MouthReach = 0.025f, BrowHeight = 0.0185f;

    private static readonly int Head = Skeleton.NumberOf(HumanBone.Head), Neck = Skeleton.NumberOf(HumanBone.Neck), Chest = Skeleton.NumberOf(HumanBone.Chest);

    private readonly PersonFile _person;
    private readonly Vector3 _skin, _hair;

    /// <summary>Shape of the head, around its middle.</summary>
    private readonly Sdf _head;

    public Face(PersonFile person)
    {
        (_person, _skin, _hair) = (person, PersonFile.Paint(person.Skin), PersonFile.Paint(person.Hair));
        Sdf skull = SmoothUnion(0.022f,
            Ellipsoid(new(0, 0.025f, -0.012f), new(0.075f, 0.088f, 0.098f)), Ellipsoid(new(0, -0.038f, 0.022f), new(0.061f, 0.064f, 0.061f)),
            TaperedCapsule(new(0.046f * person.Jaw, -0.066f, 0), new(0.013f * person.Jaw, -0.101f, 0.063f), 0.014f, 0.014f), Sphere(new(0.043f, -0.023f, 0.052f), 0.018f));
        Sdf features = SmoothUnion(0.012f,
            skull, TaperedCapsule(new(0.012f, 0.019f, 0.075f), new(0.045f, 0.019f, 0.061f), 0.011f, 0.01f),
            Ellipsoid(new(0, -0.065f, 0.066f), new(0.029f, 0.024f, 0.025f)), Ellipsoid(new(0, -0.1f, 0.07f), new(0.021f * person.Jaw, 0.016f, 0.017f)));
        Sdf nose = SmoothUnion(0.007f, TaperedCapsule(new(0, 0.004f, 0.078f), new(0, -0.033f, 0.1f), 0.0062f, 0.0088f * person.Nose),
            Sphere(new(0.012f * person.Nose, -0.038f, 0.089f), 0.0075f));
        Sdf hollowed = features.SmoothSubtract(Ellipsoid(new(0.031f, 0, 0.089f), new(0.02f, 0.011f, 0.016f)), 0.012f);
        _head = SmoothUnion(0.014f, SmoothUnion(0.007f, hollowed, nose), TaperedCapsule(new(0, -0.06f, -0.018f), new(0, -0.17f, -0.024f), 0.053f, 0.056f)).Mirrored();
    }

    public BodyPiece Piece => new(_head.Moved(Skeleton.HeadCenter), 0.0038f, Skin, p => Complexion(p - Skeleton.HeadCenter), PullAt)
    {
        Cover = SmoothUnion(0, Headgear.Cover, Uniform.Body)
    };

    /// <param name="skin">The mesh of the skin.</param>
    /// <param name="level">Its level of detail.</param>
    /// <param name="mood">Its expression.</param>
    public SkinMesh Finish(SkinMesh skin, int level, Mood mood)
    {
        SkinMesh mesh = skin.Copy();
        int columns = level == 0 ? 13 : 5;
        AddMouth(mesh, columns, mood);
        if (_person.Moustache)
            AddHair(mesh, columns, share => new Vector3(share * 0.03f, -0.054f - share * share * 0.011f, 0.0058f * Sqrt(1.03f - share * share)), lift: 0.004f);
        foreach (float side in (float[])[-1, 1])
            AddHair(mesh, columns, share => Brow((share * side + 1) / 2) * new Vector3(side, 1, 1), lift: 0.0014f);

        for (int i = 0; i < mesh.Vertices.Count; i++)
            mesh.Vertices[i] = mesh.Vertices[i] with { Position = mesh.Vertices[i].Position + Movement(mesh.Vertices[i].Position - Skeleton.HeadCenter, mood) };

        foreach (float side in (float[])[-1, 1])
            AddEye(mesh, _head.SphereTraceFront(side * EyesApart, 0) - new Vector3(0, 0, EyeRadius * 0.5f), columns, mood);
        return mesh;
    }

    private static IEnumerable<(int, float)> PullAt(Vector3 p)
    {
        // The border between head and neck lies lower at the jaw than at the nape.
        float head = Noise.SmoothStep(1.535f, 1.59f, p.Y + Max(0, p.Z - 0.02f) * 1.1f), neck = Noise.SmoothStep(1.47f, 1.52f, p.Y);
        return [(Head, head), (Neck, neck * (1 - head)), (Chest, (1 - neck) * (1 - head))];
    }

    /// <summary>1 at a position on both sides of the face, falling off with the distance.</summary>
    private static float Near(Vector3 p, float x, float y, float reachX, float reachY) =>
        Exp(-Pow((Abs(p.X) - x) / reachX, 2) - Pow((p.Y - y) / reachY, 2)) * Noise.SmoothStep(0.02f, 0.05f, p.Z);

    /// <summary>The right eyebrow, from its inner end at 0 to its outer end at 1: X and Y of its middle, and half its height.</summary>
    private static Vector3 Brow(float way) =>
        new(float.Lerp(0.011f, 0.056f, way), BrowHeight + 0.004f * Sin(way * 3.6f) - 0.001f, 0.0036f * Sqrt(Min(way * 9 + 0.3f, 1.05f - way)));

    private static Vector3 Movement(Vector3 p, Mood mood)
    {
        float outwards = Math.Clamp(p.X / 0.012f, -1, 1);
        return new Vector3(outwards * 0.005f, 0.0075f, -0.002f) * (mood.Smile * Near(p, MouthReach + 0.003f, MouthHeight, 0.016f, 0.018f))
            + new Vector3(outwards * 0.001f, 0.003f, 0.003f) * (Max(mood.Smile, 0) * Near(p, 0.04f, -0.032f, 0.02f, 0.016f))
            + new Vector3(-outwards * 0.003f, -0.007f, 0.001f) * (Max(mood.Frown, 0) * Near(p, 0.013f, BrowHeight + 0.002f, 0.022f, 0.013f))
            + new Vector3(0, 0.008f, 0) * (Max(-mood.Frown, 0) * Near(p, 0.028f, BrowHeight + 0.005f, 0.035f, 0.015f))
            - new Vector3(0, mood.Gape * 0.7f, 0) * (Near(p, 0, -0.108f, 0.045f, 0.018f));
    }

    private static BodyVertex Corner(Vector3 place, Vector3 normal, Vector3 colour) => new(place + Skeleton.HeadCenter, normal, colour, PullAt);

    private Vector3 Complexion(Vector3 p)
    {
        float flush = 0.8f * Near(p, 0.042f, -0.032f, 0.02f, 0.018f) + 0.7f * Near(p, 0, -0.032f, 0.014f, 0.014f);
        float shadow = 0.3f * Near(p, EyesApart - 0.004f, 0, 0.02f, 0.014f) + 0.75f * Near(p, 0.009f, -0.0455f, 0.005f, 0.003f);
        float beard = _person.Stubble * Noise.SmoothStep(0, 0.014f, -0.046f - p.Y + Max(0, Abs(p.X) - 0.04f) * 0.9f)
            * Noise.SmoothStep(-0.14f, -0.115f, p.Y) * Noise.SmoothStep(-0.02f, 0.01f, p.Z);
        Vector3 skin = _skin * Vector3.Lerp(Vector3.One, new(1.02f, 0.76f, 0.74f), flush) * (1 - shadow) * (0.94f + 0.12f * Noise.Fbm(p * 90, 2));
        return Vector3.Lerp(skin, _hair * 0.7f + _skin * 0.12f, beard * (0.4f + 0.3f * Noise.At(p * 400)));
    }

    private BodyVertex OnSkin(float x, float y, float lift, Vector3 colour, float tilt = 0)
    {
        Vector3 place = _head.SphereTraceFront(x, y);
        return Corner(place + Vector3.UnitZ * lift, Vector3.Normalize(_head.NormalAt(place, 0.004f) + Vector3.UnitY * tilt), colour);
    }

    /// <param name="mesh">The mesh to which the strip of hair is added.</param>
    /// <param name="columns">Number of columns along the strip.</param>
    /// <param name="line">For a position along the strip, from -1 to 1: X and Y of its middle line there, and half its height.</param>
    /// <param name="lift">How far the hair stands out from the skin.</param>
    private void AddHair(SkinMesh mesh, int columns, Func<float, Vector3> line, float lift) => mesh.AddSheet(Skin, 4, columns, (row, column) =>
    {
        Vector3 at = line(column * 2f / (columns - 1) - 1);
        bool isEdge = row is 0 or 3;
        Vector3 colour = _hair * (0.75f + 0.5f * Noise.At(new Vector3(column * 7, row * 3, 0)));
        return OnSkin(at.X, at.Y + at.Z * (row - 1.5f) / 1.5f, isEdge ? 0.0005f : lift, isEdge ? Vector3.Lerp(colour, _skin, 0.2f) : colour);
    });

    /// <summary>Adds, from below: lower lip, dark of the mouth, teeth, upper lip. While the mouth is shut, the middle rows have hardly any height.</summary>
    private void AddMouth(SkinMesh mesh, int columns, Mood mood)
    {
        Vector3 lip = _skin * new Vector3(0.78f, 0.5f, 0.5f), dark = new(0.035f, 0.008f, 0.008f), teeth = new(0.72f, 0.68f, 0.6f);
        float gap = mood.Gape + 0.0009f, shown = Min(mood.Gape, 0.0042f);
        (float Height, float Lift, float Tilt, Vector3 Colour)[] rows =
        [
            (-gap - 0.0075f, 0.0002f, -0.5f, _skin * 0.72f), (-gap - 0.0045f, 0.003f, -0.2f, lip), (-gap - 0.0015f, 0.003f, 0.4f, lip), (-gap, 0.0012f, 0.5f, lip * 0.5f),
            (-gap, 0.0012f, 0, dark), (-shown, 0.0012f, 0, dark), (-shown, 0.0012f, 0, teeth), (0, 0.0012f, 0, teeth * 0.7f),
            (0, 0.0014f, -0.6f, lip * 0.45f), (0.0025f, 0.0032f, -0.3f, lip * 0.85f), (0.0048f, 0.0022f, 0.2f, lip), (0.0065f, 0.0002f, 0.2f, _skin * 0.85f)
        ];
        mesh.AddSheet(Skin, rows.Length, columns, (row, column) =>
        {
            float share = column * 2f / (columns - 1) - 1, fullness = Pow(1 - share * share, 0.6f) * 0.94f + 0.06f;
            return OnSkin(share * MouthReach, MouthHeight + rows[row].Height * fullness, rows[row].Lift * fullness + 0.0004f, rows[row].Colour, rows[row].Tilt);
        });
    }

    private void AddEye(SkinMesh mesh, Vector3 center, int columns, Mood mood)
    {
        Vector3 iris = PersonFile.Paint(_person.Eyes), white = new(0.66f, 0.62f, 0.58f), black = new(0.004f);
        (float Degrees, Vector3 Colour)[] rings = [(85, white * 0.5f), (50, white), (28, white), (26, iris * 0.25f), (22, iris), (12, iris * 1.3f), (10.5f, black), (0, black)];
        mesh.AddSheet(Gloss, rings.Length, columns + 2, (ring, column) =>
        {
            Vector3 way = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, 0, column * 360f / (columns + 1)) * Turn.Euler(0, rings[ring].Degrees, 0));
            return Corner(center + way * EyeRadius, way, rings[ring].Colour);
        });

        // Lids turn about the line between the corners of the eye, which gives the opening its shape.
        Vector3 lid = _skin * new Vector3(0.72f, 0.64f, 0.63f);
        AddLid([(-100, lid), (-65, lid), (mood.LowerLid - 16, lid), (mood.LowerLid - 3, lid), (mood.LowerLid, lid * 0.6f)], 1.06f);
        AddLid([(mood.UpperLid, _hair * 0.25f), (mood.UpperLid + 4, _hair * 0.4f), (mood.UpperLid + 7, lid), (mood.UpperLid * 0.6f + 32, lid),
            (mood.UpperLid * 0.3f + 58, lid * 0.7f), (100, lid * 0.6f)], 1.11f);

        void AddLid((float Degrees, Vector3 Colour)[] rows, float size) => mesh.AddSheet(Skin, rows.Length, columns, (row, column) =>
        {
            Vector3 way = Vector3.Transform(Vector3.UnitZ, Turn.Euler(-rows[row].Degrees, 0, 0) * Turn.Euler(0, column * 176f / (columns - 1) - 88, 0));
            return Corner(center + way * new Vector3(1.12f, 1, 1) * (EyeRadius * size), Vector3.Normalize(way + Vector3.UnitZ), rows[row].Colour);
        });
    }
}
