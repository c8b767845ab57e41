/*
 * Computes the paint of an aircraft point by point while its texture atlas is baked. Bake lifts
 * the assembled mesh, hooks one livery into its paint charts and starts the baking; At then
 * answers for each sample. It picks a colour from canopy, mark, zone or camouflage, in that order,
 * and lays wear, joints, streaks and soot over all but the canopy. The livery keeps only what the
 * constructor collected, so samples do not depend on each other.
 */
namespace Vantrel.ContentBuilder;

/// <summary>Paints an aircraft: camouflage above and pale below, its markings, the joints of its panels, and the soot behind its exhausts.</summary>
public sealed class Livery
{
    /// <summary>Height in metres at which the aircraft is painted, out of reach of the ground's shade and dust.</summary>
    private const float Altitude = 12;

    /// <summary>The paint shop weathers a coat of this grey. The livery applies the same change to every colour.</summary>
    private const float Primer = 0.3f;

    private static readonly Vector3 White = new(0.66f, 0.66f, 0.63f), Black = new(0.012f), Red = new(0.45f, 0.02f, 0.015f), Blue = new(0.012f, 0.025f, 0.1f);
    private static readonly Chart Sheet = new(1, 1, Surface.Paint, static (_, _) => default);

    private readonly Airframe _frame;
    private readonly LiveryFile _file;
    private readonly PaintShop _wear = new(new PaintFile(new Vector3(Primer), Dust: 0, Wear: 0.15f));
    private readonly Loft[] _canopies;
    private readonly Vector3[] _exhausts;

    private Livery(Airframe frame)
    {
        (_frame, _file) = (frame, frame.File.Paint);
        _canopies = [.. frame.Bodies.Where(body => body.File.IsGlazed)];
        // The engine's position is already mirrored, so only the exhaust's offset is mirrored
        // here. An engine at X = -3 with an exhaust at 0.4 gets rows at -2.6 and -3.4, where the
        // airframe puts the stubs.
        _exhausts = [.. frame.Engines.Where(engine => engine.File.Exhaust is not null).SelectMany(engine =>
            Sides.Of(engine.File.Exhaust!.Value.X).Select(side => engine.At + engine.File.Exhaust.Value * new Vector3(side, 1, 1)))];
    }

    public static TextureAtlas Bake(Airframe frame, int textureSize)
    {
        var livery = new Livery(frame);
        ChartMesh all = frame.Assembled().Transformed(Matrices.At(0, Altitude, 0));
        // Charts that already have a look keep it, and swatches and other surfaces are left out.
        foreach (Chart chart in all.ChartTransforms.Keys.Where(chart => chart is { Swatch: false, Surface: Surface.Paint }))
            chart.Look ??= livery.At;
        return TextureAtlas.Bake(textureSize, new PaintShop(new PaintFile(frame.File.Paint.Upper[0], Dust: 0.1f, Wear: 0.2f)), all);
    }

    private Texel At(SurfaceSample spot)
    {
        // Undoes the lift from Bake, because zones, marks and exhausts are given in the aircraft's
        // own space.
        Vector3 place = spot.Position - Vector3.UnitY * Altitude;
        // Testing 1 cm outside the surface darkens what lies under the glass, but not a surface
        // that faces out of the canopy at its skin.
        if (_canopies.Any(canopy => canopy.Contains(place + spot.Normal * 0.01f)))
            return new Texel(new Vector3(0.025f, 0.028f, 0.028f), 1, 0.8f, 0, 0, 0);

        (Vector3 paint, float mask) = Camouflage(place, spot.Normal);
        // Where zones overlap, the last one listed wins. X is made positive, so one zone serves
        // both sides and must be given on the positive side.
        ZoneOfPaintFile? zone = _file.Zones.LastOrDefault(zone => Holds(zone, place with { X = Abs(place.X) }));
        // A mask of 0 keeps a player's camouflage off marks and zone colours.
        if ((Marking(place, spot.Normal) ?? zone?.Colour) is { } own)
            (paint, mask) = (own, 0);

        // Dirt gathers along the joints, and the wind draws it out backwards.
        Texel worn = _wear.At(Sheet, spot with { Edge = spot.Edge + 0.03f, Normal = Vector3.UnitY }, 1);
        float joint = 1 - Noise.SmoothStep(0.004f, 0.02f, spot.Edge), grime = 1 - Noise.SmoothStep(0, 0.14f, spot.Edge);
        // The noise changes far more slowly along Z, which stretches its spots into streaks.
        float streaks = Noise.SmoothStep(0.5f, 0.8f, Noise.Fbm(place * new Vector3(9, 9, 0.7f), 3)), soot = Soot(place);
        // Dividing by the primer turns the weathered grey into a factor: 0.24 gives 0.8, which the
        // blend of 0.7 softens to 0.86.
        Vector3 colour = paint * Vector3.Lerp(Vector3.One, worn.Colour / Primer, 0.7f) * (1 - 0.26f * joint) * (1 - 0.07f * grime) * (1 - 0.16f * streaks);
        bool isMetal = zone?.Metal == true;
        return new Texel(Vector3.Lerp(colour, Black * 1.5f, soot), 1, isMetal ? 0.4f : worn.Roughness - 0.1f + 0.35f * soot,
            isMetal ? 0.8f : worn.Metal, mask * (1 - 0.5f * joint) * (1 - soot), -0.001f * joint);
    }

    private static bool Holds(ZoneOfPaintFile zone, Vector3 place) => Vector3.Clamp(place, Vector3.Min(zone.From, zone.To), Vector3.Max(zone.From, zone.To)) == place;

    /// <returns>The colour, and how far a player's own camouflage may cover it: the underside stays pale.</returns>
    private (Vector3 Colour, float Mask) Camouflage(Vector3 place, Vector3 normal)
    {
        Vector3 p = place / _file.Scale;
        // Each whole step of the band is the next colour of the upper side.
        float band = _file.Style switch
        {
            "splinter" => 0.4f * p.X + 0.38f * p.Z + 0.9f * Zigzag(0.17f * p.X - 0.31f * p.Z + 0.2f * p.Y) + 0.5f * Zigzag(0.43f * p.Z + 0.29f * p.X),
            "waves" => 0.3f * p.X + 0.42f * p.Z + 0.25f * p.Y + 2.6f * Noise.Fbm(p * 0.55f + new Vector3(4), 2),
            _ => throw new ContentException($"There is no livery of the style '{_file.Style}'. Choose splinter or waves.")
        };
        // The 300 keeps the index positive, so that the cast rounds down for negative bands too:
        // -0.5 becomes 299, not 0.
        Vector3 Colour(float at) => _file.Upper[(int)(at + 300) % _file.Upper.Length];
        float soft = _file.Style == "waves" ? 0.05f : 0.008f;
        // Each band begins with the colour of the one before and blends into its own, so no jump
        // shows at whole numbers.
        Vector3 upper = Vector3.Lerp(Colour(band - 1), Colour(band), Noise.SmoothStep(0, soft, band - Floor(band)));

        float wander = 0.25f * (Noise.Fbm(place * 2.2f, 2) - 0.5f), cover = Noise.SmoothStep(-0.36f, -0.28f, normal.Y + wander);
        if (_file.Mottled)
        {
            float dabs = Noise.SmoothStep(0.5f, 0.66f, Noise.Fbm(place * 5.5f, 2) + 0.14f * normal.Y) * 0.8f;
            // On mottled aircraft the full upper colour stays on surfaces that face well upwards;
            // the flanks get only dabs of it.
            cover *= Max(Noise.SmoothStep(0.4f, 0.58f, normal.Y + wander), dabs);
        }

        // The mask ignores wander and mottling, so a player's camouflage covers the flanks fully.
        return (Vector3.Lerp(_file.Under, upper, cover), Noise.SmoothStep(-0.36f, -0.28f, normal.Y));

        static float Zigzag(float value) => Abs(value - Round(value)) * 2;
    }

    private Vector3? Marking(Vector3 place, Vector3 normal)
    {
        if (_file.Number is { } number && Stencil.Covers(number, place, normal))
            return number.Colour;

        // Unlike with zones, the first mark that gives a colour wins.
        foreach (MarkFile mark in _file.Marks)
        {
            // Measured in half sizes from the mark's middle, so the emblem spans -1 to 1. The
            // positive X repeats it on the other side.
            Vector3 off = (place with { X = Abs(place.X) } - mark.At) / (mark.Size / 2);
            (bool faces, Vector2 on, float deep) = mark.On switch
            {
                "side" => (Abs(normal.X) > 0.35f, new Vector2(off.Z, off.Y), off.X),
                "top" => (normal.Y > 0.3f, new Vector2(off.X, off.Z), off.Y),
                "bottom" => (normal.Y < -0.3f, new Vector2(off.X, off.Z), off.Y),
                "wings" => (Abs(normal.Y) > 0.3f, new Vector2(off.X, off.Z), off.Y),
                _ => throw new ContentException($"A mark cannot lie on '{mark.On}'. Choose side, top, bottom or wings.")
            };
            // The depth limit keeps a mark from printing through onto surfaces further away than
            // 0.6 of its size.
            if (faces && Abs(deep) < 1.2f && Emblem(mark.Kind, on) is { } colour)
                return colour;
        }

        return null;
    }

    /// <param name="at">Position relative to the emblem, which reaches from -1 to 1.</param>
    private static Vector3? Emblem(string kind, Vector2 at)
    {
        // Folds the four arms onto one: distance along it, and distance from its middle line.
        float along = Max(Abs(at.X), Abs(at.Y)), across = Min(Abs(at.X), Abs(at.Y));
        switch (kind)
        {
            case "cross":
                return along > 1 || across > 0.4f ? null : across is > 0.22f and < 0.36f ? White : Black;
            case "ironcross":
                float arm = 0.13f + 0.3f * along * along;
                return along > 1 || across > arm + 0.12f ? null : across > arm ? White : Black;
            case "star":
                // The points reach 1 and the notches 0.38; the first point faces positive Y of the
                // emblem.
                float inside = InsideStar(at);
                return inside < 0 ? null : inside < 0.05f ? White : Red;
            case "barredstar":
                // A white star on a blue disc between white bars with a red stripe; the whole has a blue edge.
                Vector2 disc = at * 2, bar = Vector2.Abs(disc);
                // Tested before the bars, so that the disc covers them.
                if (disc.Length() < 1)
                    return InsideStar(disc) > 0 ? White : Blue;
                return bar.X > 2 || bar.Y > 0.36f ? null : bar.X > 1.9f || bar.Y > 0.26f ? Blue : bar.Y < 0.085f ? Red : White;
            default:
                throw new ContentException($"There is no mark '{kind}'. Choose cross, ironcross, star or barredstar.");
        }
    }

    /// <summary>
    /// Distance inside a five-pointed star; negative outside. Folds the star into half of one point, whose edge is a straight line.
    /// </summary>
    private static float InsideStar(Vector2 at) => 0.309f - at.Length() * Sin(Abs(IEEERemainder(Atan2(at.X, at.Y), Tau / 5)) + PI / 10);

    /// <summary>A plume behind each row of exhausts that sinks, widens and fades.</summary>
    private float Soot(Vector3 place)
    {
        float soot = 0, length = _frame.File.IsHelicopter ? 5 : 3.6f;
        foreach (Vector3 exhaust in _exhausts)
        {
            // Positive towards the tail. The width grows from 0.1 to 0.35 at 3.6 m.
            float behind = exhaust.Z - place.Z, width = 0.1f + 0.07f * behind;
            if (behind < 0 || behind > length)
                continue;
            // Halving X makes the plume twice as wide as it is high. Its middle sinks with the
            // square of the distance, by 0.1 m after 2 m.
            float off = new Vector2((place.X - exhaust.X) * 0.5f, place.Y - exhaust.Y + 0.025f * behind * behind).Length() / width;
            // The maximum keeps neighbouring plumes from adding up to black.
            soot = Max(soot, Exp(-off * off) * (1 - behind / length) * (0.7f + 0.5f * Noise.Fbm(place * new Vector3(14, 14, 1), 2)));
        }

        return Min(soot, 0.9f);
    }
}
