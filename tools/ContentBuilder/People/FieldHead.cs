using static Vantrel.ContentBuilder.SdfShapes;

namespace Vantrel.ContentBuilder;

/// <summary>The head of a soldier on foot: what he wears on it, and the hair and ears that a tank helmet would hide.</summary>
public sealed class FieldHead
{
    private static readonly SkinWeights OnHead = _ => [(Skeleton.NumberOf(HumanBone.Head), 1)];

    private readonly List<BodyPiece> _pieces = [];
    private readonly Vector3 _hair, _skin;

    /// <summary>Shape of the headgear that hides the skull, relative to the middle of the head.</summary>
    private readonly Sdf _crown;

    /// <param name="skin">The bare head, where it sits on the body.</param>
    public FieldHead(PersonFile person, BodyPiece skin)
    {
        (_hair, _skin) = (PersonFile.Paint(person.Hair), PersonFile.Paint(person.Skin));
        Vector3 colour = PersonFile.Paint(person.HelmetColour);
        _crown = person.Helmet switch
        {
            // The helmet's skirt steps down behind the temples.
            "skirted" => AddHelmet(colour, rim: p => 0.03f - 0.05f * Noise.SmoothStep(0.065f, 0.015f, p.Z) + 0.04f * Min(p.Z, 0), flare: 0.3f, peak: 0.016f),
            "dome" => AddHelmet(colour, rim: p => 0.004f + 0.028f * Noise.SmoothStep(0.02f, 0.1f, p.Z) - 0.012f * Exp(-p.Z * p.Z / 0.004f), flare: 0.2f, peak: 0.008f),
            "sidecap" => AddSideCap(colour, PersonFile.Paint(person.Insignia)),
            _ => throw new ContentException($"There is no helmet '{person.Helmet}' for soldiers. Choose one of skirted, dome, sidecap.")
        };

        Sdf ear = Ellipsoid(default, new(0.008f, 0.028f, 0.016f)).SmoothSubtract(Ellipsoid(new(0.008f, -0.002f, 0.003f), new(0.007f, 0.016f, 0.009f)), 0.004f);
        Add(ear.Turned(new(-12, -22, 0)).Moved(new(0.075f, -0.014f, -0.006f)).Mirrored(), 0.0035f, Uniform.Leather, _ => _skin * new Vector3(1.08f, 0.9f, 0.86f), levels: 2);
        if (person.Helmet != "sidecap")
        {
            Sdf strap = skin.Solid.Moved(-Skeleton.HeadCenter).Grown(0.004f)
                .SmoothIntersect(p => Max(Abs(p.Z - 0.012f + p.Y * 0.33f) - 0.006f, Max(p.Y - 0.03f, -0.125f - p.Y)), 0.002f);
            Add(strap, 0.0038f, Uniform.Leather, _ => PersonFile.Paint(person.Leather), levels: 1, cover: skin.Solid);
        }

        Skin = skin with
        {
            Paint = p => WithHair(skin.Paint(p), p - Skeleton.HeadCenter),
            Cover = SmoothUnion(0, _crown.Moved(Skeleton.HeadCenter), Uniform.Body),

            // The soldier bends his neck to the sights. Up to the height of the collar the nape follows the chest, or it would come through.
            Weights = p => skin.Weights(p with { Y = p.Y - 0.04f * Noise.SmoothStep(1.6f, 1.54f, p.Y) * Noise.SmoothStep(0.03f, -0.01f, p.Z) })
        };
    }

    public BodyPiece Skin { get; }
    public IReadOnlyList<BodyPiece> Pieces => _pieces;

    /// <summary>Adds the hair to the colour of the skin: cut short, and shorter still towards nape and ears.</summary>
    private Vector3 WithHair(Vector3 skin, Vector3 p)
    {
        float line = -0.062f + 0.07f * Noise.SmoothStep(-0.055f, -0.02f, p.Z) - 0.025f * Exp(-Pow((p.Z - 0.02f) / 0.01f, 2)) + 0.055f * Noise.SmoothStep(0.03f, 0.055f, p.Z);
        float strands = Noise.At(p * new Vector3(330, 70, 330));
        return Vector3.Lerp(skin, _hair * (0.6f + 0.7f * strands), Noise.SmoothStep(-0.008f, 0.022f, p.Y - line + 0.012f * (strands - 0.5f)));
    }

    /// <param name="rim">Height of the helmet's edge at a position.</param>
    /// <param name="flare">Width that it gains for each metre below the brow.</param>
    /// <param name="peak">How far it stands out over the eyes.</param>
    private Sdf AddHelmet(Vector3 colour, Func<Vector3, float> rim, float flare, float peak)
    {
        Sdf bowl = Ellipsoid(new(0, 0.04f, -0.01f), new(0.1f, 0.098f, 0.118f));
        Sdf outside = p => bowl(p with { Y = Max(p.Y, 0.04f) }) - flare * Max(0, 0.04f - p.Y) - peak * Noise.SmoothStep(0.056f, 0.028f, p.Y) * Noise.SmoothStep(0.03f, 0.11f, p.Z);
        Sdf rolled = p => outside(p) - 0.002f * Noise.SmoothStep(0.009f, 0.004f, p.Y - rim(p));
        Sdf shell = SmoothUnion(0.002f, rolled, Sphere(new(0.094f, 0.075f, 0), 0.0055f).Mirrored()).SmoothIntersect(p => rim(p) - p.Y, 0.003f)
            .SmoothSubtract(outside.Grown(-0.01f).SmoothIntersect(p => p.Y - rim(p) - 0.014f, 0.004f), 0.003f);
        Add(shell, 0.0052f, Uniform.Leather, p => outside(p - Skeleton.HeadCenter) < -0.005f ? colour * 0.15f : Uniform.Chipped(colour, p));
        return shell;
    }

    /// <summary>A side cap: folded like a boat, and worn to the right.</summary>
    private Sdf AddSideCap(Vector3 colour, Vector3 badge)
    {
        // The cap narrows from the brow to a crease along the top, and comes to a point at both ends.
        Sdf folded = p =>
        {
            float narrower = Noise.SmoothStep(0.055f, 0.15f, p.Y), across = Abs(p.X) + 0.062f * narrower * (0.75f + 40 * (p.Z + 0.01f) * (p.Z + 0.01f));
            return 0.65f * (float.Hypot(across, (p.Z + 0.01f) * 0.76f) - 0.083f);
        };
        Sdf body = SmoothUnion(0.012f, folded.SmoothIntersect(p => p.Y - 0.128f + 0.008f * Exp(-p.X * p.X / 0.00005f), 0.006f),
            Ellipsoid(new(0, 0.025f, -0.012f), new(0.079f, 0.092f, 0.102f)));
        Sdf flap = body.Grown(0.0035f).SmoothIntersect(p => p.Y - 0.08f - p.Z * 0.1f, 0.003f);
        Sdf cap = SmoothUnion(0.002f, body, flap).SmoothIntersect(p => 0.04f + p.Z * 0.1f - p.Y, 0.004f).Turned(new(0, 0, -6));
        Add(cap, 0.0052f, Uniform.Cloth, p => Uniform.Worn(colour, p * 2));
        Add(Ellipsoid(cap.SphereTraceFront(0.009f, 0.078f), new(0.009f, 0.009f, 0.004f)), 0.003f, Uniform.Leather, _ => badge, levels: 1);
        return cap;
    }

    private void Add(Sdf solid, float cell, int material, Func<Vector3, Vector3> paint, int levels = SkinMesh.Levels, Sdf? cover = null) =>
        _pieces.Add(new BodyPiece(solid.Moved(Skeleton.HeadCenter), cell, material, paint, OnHead) { Levels = levels, Cover = cover });
}
