/*
 * Models clothes as signed distance functions and hands them out as pieces with their colours and
 * skin weights. Trunk, sleeves and legs melt into one body; most flat items are cut from slightly
 * grown copies of it, so they follow its curves, and the body also serves as cover to drop hidden
 * triangles. Shapes are in metres, in the pose in which the skin is made, with the arms half down.
 * Paired parts are modelled on the right and mirrored. SkinMesh.Of evaluates pieces in parallel,
 * so their functions must not change shared state.
 */
using static Vantrel.ContentBuilder.SdfShapes;
using static Vantrel.ContentBuilder.Skeleton;

namespace Vantrel.ContentBuilder;

/// <summary>A person from the collar down: jacket, trousers, belt, boots and gloves.</summary>
public static class Uniform
{
    /// <summary>
    /// These number the two triangle lists of SkinMesh, so only 0 and 1 will do.
    /// </summary>
    public const int Cloth = 0, Leather = 1;

    private const float Wrist = UpperArm + LowerArm, Waist = 1.06f;

    /// <summary>
    /// Only the shoulder capsule needs mirroring, as the ellipsoids are centred on X = 0. Trunk,
    /// Sleeve and Leg must stay above Body: its initializer takes their values, which would still
    /// be null if it ran first.
    /// </summary>
    public static readonly Sdf Trunk = SmoothUnion(0.07f,
        Ellipsoid(new(0, 1.31f, 0), new(0.175f, 0.175f, 0.125f)), Ellipsoid(new(0, 1.11f, 0), new(0.148f, 0.16f, 0.108f)),
        Ellipsoid(new(0, 0.96f, -0.005f), new(0.172f, 0.11f, 0.12f)),
        TaperedCapsule(new(0.03f, 1.455f, -0.025f), new(0.16f, 1.425f, -0.015f), 0.048f, 0.046f).Mirrored());

    public static readonly Sdf Sleeve = SmoothUnion(0.02f,
        TaperedCapsule(OnArm(0.005f, -0.006f), OnArm(UpperArm), 0.06f, 0.05f), TaperedCapsule(OnArm(UpperArm), OnArm(Wrist - 0.06f), 0.051f, 0.037f)).Mirrored();

    private static readonly Sdf Leg = SmoothUnion(0.03f,
        TaperedCapsule(new(0.09f, 0.9f, 0), new(0.1f, 0.5f, 0.01f), 0.088f, 0.066f),
        TaperedCapsule(new(0.1f, 0.5f, 0.01f), new(0.103f, 0.33f, -0.005f), 0.066f, 0.055f)).Mirrored();

    /// <summary>The body without folds.</summary>
    public static readonly Sdf Body = SmoothUnion(0.03f, Trunk, Sleeve, Leg);

    private static readonly int Hips = NumberOf(HumanBone.Hips), Spine = NumberOf(HumanBone.Spine), Chest = NumberOf(HumanBone.Chest);

    /// <summary>
    /// Numbers of the limbs' bones, first on the right side, then on the left: upper arm, lower arm, hand, upper leg, lower leg, foot.
    /// </summary>
    private static readonly int[][] Limbs =
        [.. ((string[])["Right", "Left"]).Select(side => ((string[])["UpperArm", "LowerArm", "Hand", "UpperLeg", "LowerLeg", "Foot"])
            .Select(part => NumberOf(side + part)).ToArray())];

    public static IEnumerable<BodyPiece> Pieces(PersonFile person)
    {
        Vector3 jacket = PersonFile.Paint(person.Jacket), trousers = PersonFile.Paint(person.Trousers), leather = PersonFile.Paint(person.Leather);
        Vector3 scarf = PersonFile.Paint(person.Scarf), insignia = PersonFile.Paint(person.Insignia), metal = new(0.42f, 0.38f, 0.27f);

        // Folds are added to the distance, so a positive depth sinks the cloth and a negative one
        // raises it.
        yield return new BodyPiece(p => Body(p) + Folds(p), 0.0155f, Cloth, p => Worn(p.Y > 0.95f || Abs(p.X) > 0.25f ? jacket : trousers, p), PullAt);
        yield return new BodyPiece(Collar(), 0.0062f, Cloth, p => Worn(jacket * 0.8f, p), PullAt) { Levels = 2, Cover = Body };
        yield return new BodyPiece(Scarf(), 0.007f, Cloth, p => Worn(scarf, p), PullAt) { Cover = Body };
        // The cover is 4 mm smaller than the body because folds can sink the cloth below it. At
        // the finest level the cell is 0.0065 * 1.15 = 7.5 mm, so triangles stay if a corner is
        // less than 4 + 0.6 * 7.5 = 8.5 mm deep.
        yield return new BodyPiece(Pockets(), 0.0065f, Cloth, p => Worn(jacket * 0.93f, p), PullAt) { Levels = 2, Cover = Body.Grown(-0.004f) };
        yield return new BodyPiece(Tabs(), 0.004f, Cloth, _ => insignia, PullAt) { Levels = 2, Cover = Body };
        yield return new BodyPiece(Buttons(), 0.0035f, Leather, _ => metal, PullAt) { Levels = 1, Cover = Body };
        yield return new BodyPiece(Straps(), 0.008f, Leather, p => Worn(leather, p), PullAt) { Levels = 2, Cover = Body.Grown(-0.004f) };
        // The order matters: the glove turns about its wrist at the origin, moves to the end of
        // the arm, and is mirrored last, across the middle of the person.
        yield return new BodyPiece(Glove().Turned(new(0, 0, -ArmsDown)).Moved(OnArm(Wrist)).Mirrored(), 0.0058f, Leather, p => Worn(leather, p), PullAt) { Cover = Sleeve };
        yield return new BodyPiece(Boot().Mirrored(), 0.018f, Leather, p => leather * (p.Y < 0.025f ? 0.3f : 0.6f), PullAt) { Cover = Leg };
    }

    /// <summary>Varies a colour with paler and darker patches.</summary>
    public static Vector3 Worn(Vector3 colour, Vector3 p) => colour * (0.78f + 0.44f * Noise.Fbm(p * 17, 3));

    /// <summary>Paint on steel, which has come off here and there.</summary>
    public static Vector3 Chipped(Vector3 colour, Vector3 p) =>
        Vector3.Lerp(Worn(colour, p * 1.5f), new Vector3(0.11f, 0.095f, 0.08f), 0.6f * Noise.SmoothStep(0.64f, 0.74f, Noise.Fbm(p * 55, 3)));

    /// <summary>Skin weights: along each limb and up the trunk, one bone hands over to the next around their joint.</summary>
    public static IEnumerable<(int, float)> PullAt(Vector3 place)
    {
        int[] limb = Limbs[place.X < 0 ? 1 : 0];
        Vector3 p = place with { X = Abs(place.X) };
        // The arm's direction has length 1, so this is the distance in metres from the shoulder
        // along the arm.
        float along = Vector3.Dot(p - Shoulder, OnArm(1) - Shoulder);
        // The second factor compares the distances to trunk or leg and to the sleeve, so that
        // flanks and hips, which can lie equally far along the arm's direction, don't follow the
        // arm.
        float arm = Noise.SmoothStep(-0.075f, 0.06f, along) * Noise.SmoothStep(-0.035f, 0.035f, Min(Trunk(p), Leg(p)) - Sleeve(p));
        float elbow = Noise.SmoothStep(-0.045f, 0.045f, along - UpperArm), wrist = Noise.SmoothStep(-0.04f, 0.005f, along - Wrist);
        // Falling ranges give 1 below and 0 above. The knee's range starts only where leg is
        // already 1, so its weights need no factor of leg: at a height of 0.5 without arm, upper
        // and lower leg get 0.5 each.
        float leg = Noise.SmoothStep(0.98f, 0.8f, p.Y), knee = Noise.SmoothStep(0.56f, 0.44f, p.Y), ankle = Noise.SmoothStep(0.13f, 0.07f, p.Y);
        float spine = Noise.SmoothStep(1.0f, 1.14f, p.Y), chest = Noise.SmoothStep(1.16f, 1.32f, p.Y), rest = 1 - arm;
        // The weights add up to 1 as long as the ranges of neighbouring joints don't overlap.
        return
        [
            (limb[0], arm * (1 - elbow)), (limb[1], arm * elbow * (1 - wrist)), (limb[2], arm * wrist),
            (limb[3], rest * leg * (1 - knee)), (limb[4], rest * knee * (1 - ankle)), (limb[5], rest * ankle),
            (Hips, rest * (1 - leg) * (1 - spine)), (Spine, rest * spine * (1 - chest)), (Chest, rest * chest)
        ];
    }

    /// <summary>
    /// Depth of the folds: rings around the sleeves, deepest at the elbows; pleats where the belt gathers the jacket; shallow folds
    /// everywhere.
    /// </summary>
    public static float Folds(Vector3 p)
    {
        float along = Vector3.Dot(p with { X = Abs(p.X) } - Shoulder, OnArm(1) - Shoulder);
        // Rings repeat about every 6 cm (2π / 105), bent by noise. Their depth is 0.35 * 2.8 = 1
        // mm along the sleeve and up to 1.35 * 2.8 = 3.8 mm at the elbow.
        float sleeve = Noise.SmoothStep(0.2f, 0.28f, Abs(p.X)) * (0.35f + Exp(-Pow((along - UpperArm) / 0.09f, 2))) * Sin(along * 105 + Noise.At(p * 19) * 7);
        // Pleats are strongest 7 cm above and below the belt's middle, and weak beneath the belt.
        // Noise that varies slowly along Y stretches them upright.
        float gathered = Abs(p.X) < 0.2f ? Exp(-Pow((Abs(p.Y - Waist) - 0.07f) / 0.05f, 2)) * (Noise.At(p * new Vector3(42, 5, 42)) - 0.5f) : 0;
        return sleeve * 0.0028f + gathered * 0.012f + (Noise.At(p * new Vector3(13, 22, 13)) - 0.5f) * 0.005f;
    }

    /// <summary>A collar that stands at the neck and lies open on the chest.</summary>
    private static Sdf Collar()
    {
        // Two slanted planes cut a band from the cone, higher at the back than in front: its top
        // is at 1.56 for Z = -0.08 and 1.51 for Z = 0.08. A capsule then hollows it for the neck.
        Sdf roll = TaperedCapsule(new(0, 1.44f, -0.012f), new(0, 1.53f, -0.018f), 0.112f, 0.076f)
            .SmoothIntersect(p => Max(p.Y - 1.535f + p.Z * 0.32f, 1.47f - p.Z * 0.45f - p.Y), 0.008f)
            .SmoothSubtract(TaperedCapsule(new(0, 1.4f, -0.01f), new(0, 1.6f, -0.015f), 0.064f, 0.064f), 0.008f);
        Sdf lapels = Body.Grown(0.014f).SmoothIntersect(RoundedBox(default, new(0.03f, 0.07f, 0.08f), 0.004f).Turned(new(0, 0, -30))
            .Moved(new(0.05f, 1.425f, 0.1f)).Mirrored(), 0.004f);
        // Cuts a wedge from the front half only. It starts at a height of 1.37 and widens upwards,
        // to 4.7 cm on either side at 1.5.
        return SmoothUnion(0.01f, roll, lapels).SmoothSubtract(p => Max(Abs(p.X) - (p.Y - 1.37f) * 0.36f, -p.Z), 0.006f);
    }

    private static Sdf Scarf()
    {
        Sdf wound = SmoothUnion(0.02f, Ellipsoid(new(0, 1.512f, -0.004f), new(0.067f, 0.03f, 0.072f)),
            TaperedCapsule(new(0, 1.485f, 0.05f), new(0, 1.42f, 0.088f), 0.034f, 0.022f));
        // Slanting ripples, about 2.3 cm apart and 2.2 mm deep, make the wraps of the cloth.
        return p => wound(p) + 0.0022f * Sin((p.Y + p.Z * 0.5f - Abs(p.X) * 0.3f) * 270 + Noise.At(p * 40) * 4);
    }

    /// <summary>Two pockets on the chest with their flaps, and the strip that the buttons sit on.</summary>
    public static Sdf Pockets() => SmoothUnion(0,
        Trunk.Grown(0.008f).SmoothIntersect(RoundedBox(new(0.088f, 1.28f, 0.12f), new(0.046f, 0.055f, 0.08f), 0.012f), 0.004f),
        Trunk.Grown(0.014f).SmoothIntersect(RoundedBox(new(0.088f, 1.325f, 0.12f), new(0.05f, 0.019f, 0.08f), 0.007f), 0.004f),
        Trunk.Grown(0.007f).SmoothIntersect(RoundedBox(new(0, 1.17f, 0.12f), new(0.016f, 0.22f, 0.08f), 0.004f), 0.004f)).Mirrored();

    /// <summary>
    /// The second tab reaches 18 mm above the body, 4 mm more than the lapel it lies on, and has
    /// the same tilt.
    /// </summary>
    private static Sdf Tabs() => SmoothUnion(0,
        Body.Grown(0.008f).SmoothIntersect(RoundedBox(new(0.152f, 1.5f, -0.012f), new(0.046f, 0.05f, 0.019f), 0.008f), 0.003f),
        Body.Grown(0.018f).SmoothIntersect(RoundedBox(default, new(0.01f, 0.019f, 0.08f), 0.002f).Turned(new(0, 0, -30)).Moved(new(0.058f, 1.425f, 0.12f)), 0.002f)).Mirrored();

    /// <summary>
    /// Each centre is traced onto the trunk, grown 1 or 2 mm more than the strip, flap or belt
    /// beneath. If those get thicker, these numbers must follow, or the buttons sink in.
    /// </summary>
    public static Sdf Buttons() => SmoothUnion(0,
    [
        .. ((float[])[1.35f, 1.27f, 1.19f, 1.12f]).Select(y => Ellipsoid(Trunk.Grown(0.008f).SphereTraceFront(0, y), new(0.008f, 0.008f, 0.004f))),
        Ellipsoid(Trunk.Grown(0.015f).SphereTraceFront(0.088f, 1.322f), new(0.007f, 0.007f, 0.004f)).Mirrored(),
        RoundedBox(Trunk.Grown(0.012f).SphereTraceFront(0, Waist), new(0.028f, 0.024f, 0.005f), 0.004f)
    ]);

    /// <summary>The belt with a holster.</summary>
    private static Sdf Straps() => SmoothUnion(0,
        Trunk.Grown(0.01f).SmoothIntersect(p => Abs(p.Y - Waist) - 0.023f, 0.004f),
        RoundedBox(default, new(0.04f, 0.07f, 0.022f), 0.018f).Turned(new(0, -55, 12)).Moved(new(-0.135f, Waist - 0.035f, 0.092f)));

    /// <summary>The right glove, along X from the wrist, with the palm down and the fingers bent as around a rim.</summary>
    private static Sdf Glove()
    {
        Sdf[] fingers = [Finger(new(0.091f, 0, 0.031f), 0.95f), Finger(new(0.093f, 0, 0.0105f), 1), Finger(new(0.091f, 0, -0.0105f), 0.94f), Finger(new(0.088f, 0, -0.03f), 0.78f)];
        // The cuff is cut off 7 cm before the wrist and is wider than the sleeve, whose axis ends
        // 6 cm before it, so no gap shows.
        Sdf hand = SmoothUnion(0.014f,
            TaperedCapsule(new(-0.065f, 0, 0), new(-0.005f, 0, 0), 0.042f, 0.028f).SmoothIntersect(p => -0.07f - p.X, 0.004f),
            RoundedBox(new(0.05f, -0.002f, 0), new(0.048f, 0.0155f, 0.041f), 0.015f),
            CapsuleChain(0.0125f, new(0.02f, -0.008f, 0.027f), new(0.052f, -0.018f, 0.057f), new(0.08f, -0.032f, 0.064f)));
        // A narrower blend than within the hand keeps neighbouring fingers apart.
        return SmoothUnion(0.004f, [hand, .. fingers]);

        static Sdf Finger(Vector3 knuckle, float length) =>
            CapsuleChain(0.0102f, knuckle, knuckle + new Vector3(0.038f, -0.018f, knuckle.Z * 0.12f) * length, knuckle + new Vector3(0.048f, -0.062f, knuckle.Z * 0.15f) * length);
    }

    /// <summary>
    /// The foot's capsules reach below the ground; the cut at Y = 0 gives a flat sole.
    /// </summary>
    public static Sdf Boot() => SmoothUnion(0.03f,
        TaperedCapsule(new(0.103f, 0.33f, -0.005f), new(0.105f, 0.08f, -0.012f), 0.061f, 0.047f),
        TaperedCapsule(new(0.105f, 0.045f, -0.02f), new(0.112f, 0.03f, 0.14f), 0.048f, 0.041f))
        .SmoothIntersect(p => -p.Y, 0.01f);
}
