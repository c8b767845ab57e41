/*
 * Builds the clothes and kit of a standing figure from signed distance functions, in metres, with
 * Y up and Z to the front. The constructor reads the colours, adds the clothes and then one of two
 * kits; each step ends in Add, which wraps a shape, its paint and its skin weights as a BodyPiece
 * and appends it to the list behind Pieces. Shapes are negative inside, so adding to a distance
 * sinks the surface and subtracting raises it. Clothes bend with WeightsAt, while most of the kit
 * moves rigidly with the chest or with one point of the belt.
 */
using static Vantrel.ContentBuilder.SdfShapes;
using static Vantrel.ContentBuilder.Skeleton;
using static Vantrel.ContentBuilder.Uniform;

namespace Vantrel.ContentBuilder;

/// <summary>A soldier on foot from the collar down. He is mostly seen from close behind, so most of his kit is on his back.</summary>
public sealed class FieldUniform
{
    /// <summary>
    /// Waist and Hem are heights above the ground; Cuff is a distance along the arm, to be compared
    /// with AlongArm.
    /// </summary>
    private const float Waist = 1.06f, Hem = 0.85f, Cuff = UpperArm + LowerArm - 0.055f;

    /// <summary>The dressed body, with a slit between the thighs, which part in a run.</summary>
    private static readonly Sdf Clothed = SmoothUnion(0.04f, Body, TaperedCapsule(new(0.105f, 0.72f, 0), new(0.103f, 0.43f, 0), 0.083f, 0.064f).Mirrored())
        .SmoothSubtract(p => Max(Abs(p.X) - 0.014f, p.Y - 0.82f), 0.012f);

    private static readonly int Hips = NumberOf(HumanBone.Hips), Spine = NumberOf(HumanBone.Spine), Chest = NumberOf(HumanBone.Chest);
    /// <summary>
    /// Both ignore the position they are given, so a piece keeps its shape while the body bends.
    /// OnBelt gives the whole piece the weights of one point at the front of the waist.
    /// </summary>
    private static readonly SkinWeights OnBack = _ => [(Chest, 1)], OnBelt = _ => WeightsAt(new Vector3(0, Waist, 0.1f));
    private static readonly Vector3 Steel = new(0.2f, 0.2f, 0.19f), Wood = new(0.2f, 0.11f, 0.05f);

    private readonly List<BodyPiece> _pieces = [];
    /// <summary>
    /// The blanket and the tent sheet take the person's scarf colour, and the tins that of his
    /// helmet, so a change to either shows up here too.
    /// </summary>
    private readonly Vector3 _jacket, _leather, _canvas, _blanket, _paint;

    public FieldUniform(PersonFile person)
    {
        (_jacket, _leather, _blanket) = (PersonFile.Paint(person.Jacket), PersonFile.Paint(person.Leather), PersonFile.Paint(person.Scarf));
        (_canvas, _paint) = (PersonFile.Paint(person.Canvas), PersonFile.Paint(person.HelmetColour));
        // The colours must be set by now: many of the calls below multiply them at once and keep
        // only the result.
        AddClothes(person);
        switch (person.Kit)
        {
            case "pack":
                AddPack();
                break;
            case "sack":
                AddSack();
                break;
            default:
                throw new ContentException($"There is no kit '{person.Kit}'. Choose one of pack, sack.");
        }
    }

    public IReadOnlyList<BodyPiece> Pieces => _pieces;

    /// <summary>
    /// Skin weights of the clothes. A soldier's chest is turned far from his hips, and the spine between them is not. So the spine has less weight
    /// than for a person in a hatch, and the twist spreads over the whole waist.
    /// </summary>
    private static IEnumerable<(int, float)> WeightsAt(Vector3 p)
    {
        // Share of the spine's surplus that goes to the chest; the rest goes to the hips. Halfway,
        // at 1.165 m, a spine pull of 1 becomes 0.3 spine, 0.35 hips and 0.35 chest, so the sum is
        // unchanged.
        float chest = Noise.SmoothStep(1.03f, 1.3f, p.Y);
        IEnumerable<(int Bone, float Weight)> pulls = Uniform.PullAt(p).SelectMany(IEnumerable<(int, float)> (pull) =>
            pull.Item1 == Spine ? [(Spine, pull.Item2 * 0.3f), (Hips, pull.Item2 * 0.7f * (1 - chest)), (Chest, pull.Item2 * 0.7f * chest)] : [pull]);

        // The seat follows both legs.
        float other = 0.5f * Noise.SmoothStep(0.06f, 0, Abs(p.X)) * Noise.SmoothStep(0.76f, 0.83f, p.Y) * Noise.SmoothStep(1, 0.98f, p.Y);
        // On the centre line, between 0.83 and 0.98 m, the share is 0.5: a point and its mirror
        // image then get equal parts of both legs, and the halves meet without a step. The share
        // fades to 0 at 6 cm to either side.
        if (other > 0)
            pulls = pulls.Select(pull => (pull.Bone, pull.Weight * (1 - other))).Concat(Uniform.PullAt(p with { X = -p.X }).Select(pull => (pull.Item1, pull.Item2 * other)));
        // A bone can turn up several times, from the split of the spine and from the mirrored
        // point, so its weights are summed into one entry.
        return pulls.GroupBy(pull => pull.Bone, (bone, all) => (bone, all.Sum(pull => pull.Weight)));
    }

    /// <summary>
    /// Projects the position on the direction of the arm. X is folded to its absolute value, so one
    /// formula serves both arms.
    /// </summary>
    private static float AlongArm(Vector3 p) => Vector3.Dot(p with { X = Abs(p.X) } - Shoulder, OnArm(1) - Shoulder);

    /// <summary>Depth of the creases: across the knees and above the boots, and aslant over back, shoulders and thighs.</summary>
    private static float Creases(Vector3 p)
    {
        // The noise runs slowly along one diagonal and fast along the other, which draws it out
        // into slanting streaks. Abs(p.X) mirrors them on the two sides.
        float drawn = Noise.At(new Vector3((p.Y + Abs(p.X) * 0.9f) * 9, (p.Y - Abs(p.X) * 0.9f + p.Z * 0.5f) * 24, p.Z * 11));
        // In the last term the noise's midline gives -0.4 * 8 mm, a ridge 3.2 mm high; from 0.25
        // off the midline onwards the cloth lies 2.8 mm deep. AddClothes uses the same value to
        // lighten the ridges.
        return Folds(p) + 0.0035f * Noise.SmoothStep(0.72f, 0.45f, p.Y) * Sin(p.Y * 85 + p.Z * 30 + Noise.At(p * 14) * 8) + 0.008f * (Min(Abs(drawn - 0.5f), 0.25f) * 3 - 0.4f);
    }

    /// <summary>Adds bulges to a body, like those of stuffed or rolled cloth.</summary>
    private static Sdf Crumpled(Sdf solid, float depth, Vector3 grain) => p => solid(p) + depth * (Noise.Fbm(p * grain, 2) - 0.5f);

    /// <summary>A band around a body, where the distance from the band's middle line is small.</summary>
    private static Sdf Strap(Sdf around, float width, Func<Vector3, float> across, float thick = 0.005f) =>
        around.Grown(thick).SmoothIntersect(p => Abs(across(p)) - width / 2, 0.003f);

    /// <summary>Hangs something that is made facing Z on the belt, by an angle to the right of the buckle.</summary>
    private static Sdf Belted(Sdf solid, float degrees, float standsOff)
    {
        (float sin, float cos) = SinCos(degrees * Turn.ToRadians);
        // The order matters: the stand-off is applied while the thing still faces Z, so that the
        // turn points it outwards. The last move puts it on an ellipse around the waist: 0° is the
        // buckle, 90° lies at X = 0.172, and 200° at about X = -0.059, Z = -0.122, behind and to
        // the left.
        return solid.Moved(Vector3.UnitZ * standsOff).Turned(new(0, degrees, 0)).Moved(new(sin * 0.172f, Waist, cos * 0.13f));
    }

    /// <summary>A pouch with its flap.</summary>
    private static Sdf Pouch(Vector3 reach) =>
        SmoothUnion(0.002f, RoundedBox(default, reach, 0.009f), RoundedBox(new(0, reach.Y * 0.6f, 0), new(reach.X + 0.003f, reach.Y * 0.45f, reach.Z + 0.004f), 0.008f));

    private void AddClothes(PersonFile person)
    {
        Vector3 trousers = PersonFile.Paint(person.Trousers), skin = PersonFile.Paint(person.Skin), insignia = PersonFile.Paint(person.Insignia);

        // The ridges of the creases are worn pale.
        Add(p => Clothed(p) + Creases(p), 0.0125f, Cloth, p => Dusty(p.Y > Hem + 0.06f || Abs(p.X) > 0.25f ? _jacket : trousers, p) * (1 - 36 * Creases(p)), WeightsAt);

        // Towards its hem, the skirt of the tunic stands ever further off the body.
        Sdf seat = SmoothUnion(0.04f, Clothed, Ellipsoid(new(0, 0.88f, -0.005f), new(0.11f, 0.12f, 0.085f)));
        // Stands off 4 mm at the waist and 4 + 0.05 * 210 = 14.5 mm at the hem, before the noise.
        // The noise changes slowly along Y, so the folds hang down.
        Sdf skirt = p => seat(p) - 0.004f - 0.05f * (Waist - p.Y) + 0.012f * (Noise.At(p * new Vector3(34, 4, 34)) - 0.5f);
        // The limit on X keeps the arms out of the skirt, since they are part of the shape it is
        // grown from.
        Add(skirt.SmoothIntersect(p => Max(Max(p.Y - Waist, Hem - p.Y), Abs(p.X) - 0.24f), 0.005f), 0.011f, Cloth, p => Dusty(_jacket, p), WeightsAt, levels: 2, cover: Body);
        Add(Sleeve.Grown(0.005f).SmoothIntersect(p => Abs(AlongArm(p) - Cuff + 0.004f) - 0.026f, 0.004f), 0.008f, Cloth, _jacket * 0.88f, WeightsAt, levels: 2, cover: Sleeve);

        // Both cutting planes slope, so the collar sits higher at the nape than at the throat. The
        // subtraction opens a notch in front that widens downwards: 3 mm to each side at 1.515 m,
        // 13.5 mm at 1.48 m.
        Sdf collar = TaperedCapsule(new(0, 1.46f, -0.012f), new(0, 1.54f, -0.014f), 0.094f, 0.066f)
            .SmoothIntersect(p => Max(p.Y - 1.535f + p.Z * 0.3f, 1.475f - p.Z * 0.42f - p.Y), 0.006f)
            .SmoothSubtract(p => Max(Abs(p.X) - 0.003f - (1.515f - p.Y) * 0.3f, Max(-p.Z, 0.078f - p.Z - (p.Y - 1.45f) * 0.35f)), 0.003f);
        Add(collar, 0.0055f, Cloth, _jacket * 0.62f, WeightsAt, cover: Body);
        // Cut from the enlarged body rather than made as plain boxes, so that the boards follow
        // the slope of the shoulders.
        Sdf boards = Body.Grown(0.009f).SmoothIntersect(RoundedBox(new(0.145f, 1.5f, -0.014f), new(0.054f, 0.06f, 0.024f), 0.012f), 0.003f).Mirrored();
        // The board reaches 24 mm to each side of its middle line, so the outer 6 mm get the
        // colour of the insignia as an edging.
        Add(boards, 0.0045f, Cloth, p => Abs(p.Z + 0.014f) > 0.018f ? insignia : _jacket * 0.62f, WeightsAt, levels: 2, cover: Body);
        Add(Pockets(), 0.0075f, Cloth, _jacket * 0.93f, WeightsAt, levels: 1, cover: Body.Grown(-0.004f));
        Add(Buttons(), 0.0038f, Leather, Steel, WeightsAt, levels: 1, cover: Body);
        Add(Strap(Trunk, 0.046f, p => p.Y - Waist, 0.012f), 0.008f, Leather, _leather, WeightsAt, levels: 2, cover: Body.Grown(-0.004f));
        Add(BareHands.Pair(), 0.0042f, Leather, p => skin * new Vector3(1.08f, 0.98f, 0.94f) * (0.92f + 0.16f * Noise.At(p * 70)), WeightsAt, cover: Sleeve);

        Sdf boot = SmoothUnion(0.03f, Boot(), TaperedCapsule(new(0.103f, 0.35f, -0.003f), new(0.104f, 0.2f, -0.012f), 0.066f, 0.056f)).SmoothIntersect(p => p.Y - 0.385f, 0.006f);
        // Asks for the boot's distance at a fixed height of 3 cm, so the sole has the boot's
        // outline there, 5 mm wider, through its whole thickness.
        Sdf sole = RoundedBox(new(0.109f, 0.011f, 0.055f), new(0.05f, 0.011f, 0.132f), 0.01f).SmoothIntersect(p => boot(p with { Y = 0.03f }) - 0.005f, 0.004f);
        Sdf creased = p => boot(p) + 0.002f * Noise.SmoothStep(0.24f, 0.14f, p.Y) * Noise.SmoothStep(0.06f, 0.1f, p.Y) * Sin(p.Y * 170 + Noise.At(p * 30) * 6);
        // Boot and sole are modelled for one foot and mirrored last. The darker paint ends at
        // 0.022, which is the top of the sole; keep the two in step.
        Add(SmoothUnion(0.003f, creased, sole).Mirrored(), 0.011f, Leather, p => Dusty(_leather * (p.Y < 0.022f ? 0.35f : 0.7f), p), WeightsAt, cover: Clothed);
    }

    /// <summary>Braces, a small pack under a rolled tent sheet, mess tin, mask tin, bread bag, flask, spade and six pouches.</summary>
    private void AddPack()
    {
        // In front the straps run 9.2 cm from the middle. Behind, that distance shrinks from 9.2
        // cm at 1.46 m to 0 at 1.2 m, where they join into a single strap down to the waist.
        Sdf braces = Strap(Trunk, 0.034f, p => Abs(p.X) - (p.Z > 0 ? 0.092f : 0.092f * Noise.SmoothStep(1.2f, 1.46f, p.Y)), 0.017f).SmoothIntersect(p => Waist - p.Y, 0.003f);
        Add(braces, 0.0065f, Leather, _leather, WeightsAt, levels: 2, cover: Body);

        Sdf bag = Crumpled(RoundedBox(new(0, 1.305f, -0.152f), new(0.115f, 0.1f, 0.045f), 0.03f), 0.01f, new(22));
        Sdf roll = Crumpled(CapsuleChain(0.036f, new(0, 1.425f, -0.155f), new(0.09f, 1.42f, -0.152f), new(0.14f, 1.37f, -0.148f),
            new(0.148f, 1.245f, -0.142f)).Mirrored(), 0.011f, new(34));
        Sdf tin = SmoothUnion(0.002f, RoundedBox(new(0, 1.3f, -0.215f), new(0.072f, 0.062f, 0.036f), 0.028f),
            RoundedBox(new(0, 1.345f, -0.215f), new(0.076f, 0.026f, 0.04f), 0.018f));
        Add(bag, 0.012f, Cloth, _canvas, OnBack, cover: Body);
        Add(roll, 0.009f, Cloth, Splintered, OnBack, cover: Body);
        Add(tin, 0.007f, Leather, p => Chipped(_paint, p), OnBack, levels: 2, cover: bag);
        // The last strap goes around tin and bag blended by 2 cm, so it bridges the groove between
        // them.
        Add(SmoothUnion(0, Strap(roll, 0.016f, p => p.X), Strap(roll, 0.016f, p => p.Y - 1.29f), Strap(SmoothUnion(0.02f, tin, bag), 0.017f, p => p.Y - 1.295f)),
            0.0052f, Leather, _leather, OnBack, levels: 1, cover: SmoothUnion(0, roll, tin, bag, Body));

        Sdf can = TaperedCapsule(new(-0.12f, 0, 0), new(0.12f, 0, 0), 0.048f, 0.048f).SmoothIntersect(p => Abs(p.X) - 0.115f, 0.006f);
        // The number of flutes must be whole, or the pattern would break where Atan2 jumps from π
        // to -π. Past 0.085 the can is 3 mm thicker, which forms the lid.
        Sdf fluted = p => can(p) + (Abs(p.X) < 0.08f ? 0.0016f * Sin(Atan2(p.Y, p.Z) * 14) : p.X > 0.085f ? -0.003f : 0);
        Add(Belted(fluted.Turned(new(0, 0, -24)).Moved(new(0, -0.025f, 0)), 200, 0.052f), 0.0062f, Leather, p => Chipped(_paint * 0.85f, p), OnBelt);
        Add(Belted(Crumpled(Pouch(new(0.08f, 0.085f, 0.026f)), 0.008f, new(30)).Moved(new(0, -0.085f, 0)), 128, 0.03f), 0.009f, Cloth, _canvas * 0.9f,
            OnBelt, levels: 2, cover: Body);
        // Hangs at almost the same angle as the bread bag, so it needs a stand-off of 7.8 cm to
        // lie outside it. With the sack there is no bag, and 3.6 cm are enough.
        AddFlask(132, 0.078f, new Vector3(0.12f, 0.075f, 0.04f));
        AddSpade(-100);
        Sdf pouches = SmoothUnion(0, [.. ((float[])[24, 42, 60]).Select(degrees => Belted(Pouch(new(0.026f, 0.042f, 0.018f)), degrees, 0.012f))]).Mirrored();
        Add(pouches, 0.007f, Leather, _leather, OnBelt, levels: 2, cover: Body);
    }

    /// <summary>A sack that is tied at its neck, with a pocket on it and a blanket below; flask, spade and three pouches.</summary>
    private void AddSack()
    {
        // In front the straps spread from 9.5 cm off the middle at 1.38 m to 17 cm at 1.16 m,
        // towards the arms; behind, they close from 9 cm at 1.48 m to the middle at 1.32 m.
        Add(Strap(Trunk, 0.04f, p => Abs(p.X)
                - (p.Z > 0 ? 0.095f + 0.075f * Noise.SmoothStep(1.38f, 1.16f, p.Y) : 0.09f * Noise.SmoothStep(1.32f, 1.48f, p.Y)), 0.017f)
                .SmoothIntersect(p => 1.17f - p.Y, 0.003f),
            0.0065f, Cloth, _canvas * 0.75f, WeightsAt, levels: 2, cover: Body);

        Sdf full = SmoothUnion(0.05f, RoundedBox(new(0, 1.265f, -0.172f), new(0.125f, 0.1f, 0.066f), 0.055f),
            TaperedCapsule(new(0, 1.33f, -0.17f), new(0, 1.43f, -0.152f), 0.06f, 0.014f));
        Sdf tuft = TaperedCapsule(new(0, 1.44f, -0.155f), new(0.012f, 1.468f, -0.178f), 0.016f, 0.028f);
        // A plain Min keeps the crease sharp where the neck is tied. The pleats run around an
        // upright axis through the sack and fade in from 1.28 to 1.39 m; their number must be
        // whole here as well.
        Sdf gathered = p => Min(full(p), tuft(p)) + 0.0055f * Noise.SmoothStep(1.28f, 1.39f, p.Y) * Sin(Atan2(p.X, p.Z + 0.16f) * 11 + Noise.At(p * 20) * 4);
        Sdf sack = Crumpled(gathered, 0.014f, new(18));
        Sdf pocket = Crumpled(Pouch(new(0.062f, 0.052f, 0.018f)), 0.005f, new(40)).Moved(new(0, 1.265f, -0.243f));
        Sdf rolled = TaperedCapsule(new(-0.2f, 1.152f, -0.185f), new(0.2f, 1.152f, -0.185f), 0.047f, 0.047f);
        // The sine of the distance from the roll's axis moves the cut at both ends by up to 4 mm,
        // in rings about 19 mm apart, like layers of rolled cloth.
        Sdf blanket = Crumpled(rolled.SmoothIntersect(p => Abs(p.X) - 0.175f + 0.004f * Sin(float.Hypot(p.Y - 1.152f, p.Z + 0.185f) * 330), 0.006f), 0.008f, new(12, 50, 50));
        Add(sack, 0.0085f, Cloth, _canvas, OnBack, cover: Body);
        Add(pocket, 0.007f, Cloth, _canvas * 0.88f, OnBack, levels: 2, cover: full.Grown(-0.006f));
        Add(blanket, 0.008f, Cloth, _blanket, OnBack);
        Sdf ties = SmoothUnion(0, Strap(rolled, 0.018f, p => Abs(p.X) - 0.095f), Strap(full, 0.012f, p => p.Y - 1.428f, 0.007f), Strap(pocket, 0.014f, p => p.X, 0.004f));
        Add(ties, 0.0052f, Leather, _leather, OnBack, levels: 1, cover: SmoothUnion(0, rolled, full, pocket));

        AddFlask(135, 0.036f, _canvas * 0.8f);
        AddSpade(-128);
        // Mirrored applies to the first pouch alone, which makes three: one at 36° on either side
        // and a larger one at 88° on the right.
        Sdf pouches = SmoothUnion(0, Belted(Pouch(new(0.046f, 0.04f, 0.02f)), 36, 0.014f).Mirrored(),
            Belted(Pouch(new(0.05f, 0.06f, 0.024f)).Moved(new(0, -0.035f, 0)), 88, 0.024f));
        Add(pouches, 0.007f, Cloth, _canvas * 0.85f, OnBelt, levels: 2, cover: Body);
    }

    /// <summary>
    /// Here cover is the colour of the flask's cloth, not a shape as in Add. Both pieces must hang
    /// by the same angle and stand-off, or cap and strap would leave the flask.
    /// </summary>
    private void AddFlask(float degrees, float standsOff, Vector3 cover)
    {
        Sdf flask = SmoothUnion(0.02f, Ellipsoid(new(0, -0.1f, 0), new(0.052f, 0.072f, 0.032f)), TaperedCapsule(new(0, -0.05f, 0), new(0, -0.025f, 0), 0.016f, 0.014f));
        Add(Belted(flask, degrees, standsOff), 0.008f, Cloth, cover, OnBelt, levels: 2);
        Add(Belted(SmoothUnion(0, RoundedBox(new(0, -0.012f, 0), new(0.017f, 0.014f, 0.017f), 0.009f), Strap(flask, 0.013f, p => p.X, 0.004f)),
            degrees, standsOff), 0.0048f, Leather, _leather * 0.7f, OnBelt, levels: 1);
    }

    /// <summary>
    /// The blade's pouch reaches 14.7 cm below the belt and the handle starts at 13 cm, so the two
    /// overlap and show no gap. The handle stands 6 mm further out.
    /// </summary>
    private void AddSpade(float degrees)
    {
        Add(Belted(Pouch(new(0.058f, 0.072f, 0.011f)).Moved(new(0, -0.075f, 0)), degrees, 0.028f), 0.007f, Leather, _leather * 0.85f, OnBelt, levels: 2);
        Add(Belted(SmoothUnion(0.01f, CapsuleChain(0.013f, new(0, -0.13f, 0), new(0, -0.33f, 0.02f)), Sphere(new(0, -0.335f, 0.02f), 0.018f)),
            degrees, 0.034f), 0.007f, Leather, Wood, OnBelt, levels: 2);
    }

    /// <summary>Makes a colour dustier towards the ground.</summary>
    private static Vector3 Dusty(Vector3 colour, Vector3 p) =>
        Vector3.Lerp(Worn(colour, p), new Vector3(0.17f, 0.135f, 0.09f), Noise.SmoothStep(0.62f, 0, p.Y) * Noise.SmoothStep(0.3f, 0.8f, Noise.Fbm(p * 22, 3)) * 0.55f);

    /// <summary>Patches of green and brown.</summary>
    private Vector3 Splintered(Vector3 p) =>
        Worn(_blanket, p) * (Noise.At(p * 26) switch { < 0.4f => new Vector3(0.5f, 0.72f, 0.5f), > 0.62f => new Vector3(0.72f, 0.5f, 0.42f), _ => Vector3.One });

    /// <summary>
    /// Gives a plain colour the usual wear. Pieces that need dust, chips or patches pass their own
    /// paint to the other overload, which does not add any.
    /// </summary>
    private void Add(Sdf solid, float cell, int material, Vector3 colour, SkinWeights weights, int levels = SkinMesh.Levels, Sdf? cover = null) =>
        Add(solid, cell, material, p => Worn(colour, p), weights, levels, cover);

    private void Add(Sdf solid, float cell, int material, Func<Vector3, Vector3> paint, SkinWeights weights, int levels = SkinMesh.Levels, Sdf? cover = null) =>
        _pieces.Add(new BodyPiece(solid, cell, material, paint, weights) { Levels = levels, Cover = cover });
}
