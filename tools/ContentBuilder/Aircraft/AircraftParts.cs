/*
 * Builds the small parts of an aircraft as meshes, from the tubes, boxes, skins and revolved
 * profiles that Shapes provides. Revolved parts grow along Z, as pairs of position and radius, so
 * wheels, fins and torsos are turned afterwards into the axis they need. Matrices in a product
 * apply from left to right, and their order matters throughout. Parts with a fixed colour pass
 * through Coloured, which fills only charts that have no look yet; a detail in another colour must
 * therefore be coloured before its surroundings.
 */
namespace Vantrel.ContentBuilder;

/// <summary>The smaller parts of aircraft, such as propellers, legs, airmen and weapons.</summary>
public sealed class AircraftParts(Shapes shapes)
{
    private static readonly Vector3 Olive = new(0.07f, 0.075f, 0.04f), White = new(0.6f, 0.6f, 0.57f), BlackGreen = new(0.014f, 0.018f, 0.014f), Yellow = new(0.65f, 0.45f, 0.03f);

    /// <summary>
    /// The spinner reaches from -0.3 to 0.7 of its length, so the origin lies inside it. The radius
    /// at the tip is set to zero outright: in floats the cosine of a quarter turn is slightly
    /// negative, and raising that to 1.25 would give NaN.
    /// </summary>
    public ChartMesh Hub(PropellerFile propeller)
    {
        (float radius, float length) = (propeller.Spinner.X, propeller.Spinner.Y);
        (float, float)[] cone = [.. Shapes.Range(0, 1, 8).Select(share => (length * (Sin(share * PI / 2) - 0.3f), share == 1 ? 0 : radius * Pow(Cos(share * PI / 2), 1.25f)))];
        return Coloured(shapes.Revolve([(-0.3f * length, 0), .. cone], 20, own: true), BlackGreen * 1.5f);
    }

    public ChartMesh Blades(PropellerFile propeller)
    {
        // A rotor's blades are flat planks; those of an airscrew are twisted paddles.
        bool isRotor = propeller.Axis is not null;
        // The sections crowd towards the tip, where the outline rounds off fastest.
        ChartMesh blade = shapes.Skin(Place, Shapes.Range(0, 1, 8), [0.02f, 0.1f, 0.16f, 0.25f, 0.4f, 0.55f, 0.7f, 0.85f, 0.93f, 0.98f, 0.995f, 1], Surface.Paint, new Vector2(99));
        Coloured(blade, BlackGreen * (isRotor ? 3 : 1));
        var blades = new ChartMesh();
        // One blade is copied around Z. Three blades stand at 20, 140 and 260 degrees.
        for (int i = 0; i < propeller.Blades; i++)
            blades.Add(blade, Matrices.TurnZ(20 + i * 360f / propeller.Blades));
        return blades;

        // Maps a turn around the section (0 to 1) and a share of the radius to a point on the
        // blade, which stands along Y with an elliptical section.
        Vector3 Place(float turn, float outward)
        {
            // The shank is 1 at the root and fades to 0 at 16% of a rotor's radius or 42% of an
            // airscrew's. The high power keeps a rotor blade square: at 98% of the radius it still
            // has full width. The floor of 0.001 leaves about 3% of the width at the very end, so
            // the last section does not shrink to a point.
            float shank = 1 - Noise.SmoothStep(0.1f, isRotor ? 0.16f : 0.42f, outward), tip = Sqrt(Max(0.001f, 1 - Pow(outward, isRotor ? 400 : 5)));
            // At the shank an airscrew's thickness equals its width, which makes a round root a
            // third as wide as the blade; further out it drops to 13%.
            float width = propeller.Chord / 2 * float.Lerp(1, 0.33f, shank) * tip, thickness = width * float.Lerp(0.13f, isRotor ? 0.6f : 1, shank);
            var point = new Vector3(width * Cos(turn * Tau), outward * propeller.Radius, thickness * Sin(turn * Tau));
            // An airscrew's pitch falls from 55 degrees at the hub to 20 at the tip, because the
            // tip moves faster.
            return Vector3.Transform(point, Matrices.TurnY(isRotor ? 5 : 55 - 35 * outward));
        }
    }

    /// <summary>A row of exhausts on the right, from the first one backwards.</summary>
    public ChartMesh Stubs(int count)
    {
        var row = new ChartMesh();
        ChartMesh stub = shapes.Tube([new(-0.08f, 0, 0.03f), new(0.03f, 0, 0), new(0.07f, -0.01f, -0.1f)], 0.042f, 6, Surface.Track);
        // The origin stays at the first stub; three stubs lie at 0, -0.16 and -0.32.
        for (int i = 0; i < count; i++)
            row.Add(stub, Matrices.At(0, 0, -0.16f * i));
        return row;
    }

    /// <summary>
    /// The mesh stays in the coordinates of the leg's Hinge and Wheel, so whoever turns it about
    /// the hinge must first shift it by -Hinge.
    /// </summary>
    public ChartMesh Strut(LegFile leg)
    {
        // A single wheel has the leg beside it, twin wheels have it between them. With a radius of
        // 0.4, the leg stands 0.185 from the wheel's middle, clear of the 0.112 that is half the
        // tyre's width.
        float thick = 0.025f + leg.Radius * 0.1f, beside = leg.Twin ? 0 : leg.Radius * 0.3f + thick;
        Vector3 foot = leg.Wheel - Vector3.UnitX * beside, knee = Vector3.Lerp(leg.Hinge, foot, 0.6f);
        ChartMesh strut = shapes.Tube([leg.Hinge, knee], thick * 1.3f, 8);
        strut.Add(shapes.Tube([knee, foot], thick * 0.8f, 8, Surface.Steel));
        strut.Add(shapes.Tube([foot - Vector3.UnitX * (leg.Twin ? leg.Radius * 0.5f : thick), leg.Wheel + Vector3.UnitX * (leg.Radius * 0.3f)], thick * 0.8f, 6, Surface.Steel));
        // A leg that does not fold ends here, without brace or door.
        if (leg.Fold is null)
            return strut;

        strut.Add(shapes.Tube([knee, leg.Hinge + new Vector3(0, 0.05f, leg.Radius * 1.2f)], thick * 0.5f, 6, Surface.Steel));
        Vector3 top = leg.Hinge + Vector3.UnitX * (thick * 2), low = Vector3.Lerp(leg.Hinge, foot, 0.68f) + Vector3.UnitX * (thick * 2);
        // The door is a thin elliptical plate that widens downwards, from 0.45 to 0.65 of the
        // wheel's radius on either side. As part of the strut's mesh, it moves with the leg.
        Vector3 Door(float turn, float down) => Vector3.Lerp(top, low, down) + new Vector3(0.012f * Sin(turn * Tau), 0, leg.Radius * (0.45f + 0.2f * down) * Cos(turn * Tau));
        if (!leg.Twin)
            strut.Add(shapes.Skin(Door, Shapes.Range(0, 1, 8), [0, 0.5f, 1], Surface.Paint, new Vector2(9)));
        return strut;
    }

    public ChartMesh Wheel(LegFile leg)
    {
        float radius = leg.Radius, half = radius * 0.28f, rim = radius * 0.52f;
        ChartMesh wheel = shapes.Revolve(
            [(-half * 0.7f, rim), (-half, radius * 0.72f), (-half * 0.8f, radius * 0.92f), (0, radius), (half * 0.8f, radius * 0.92f),
                (half, radius * 0.72f), (half * 0.7f, rim)], 20, Surface.Rubber);
        // The steel disc closes the open middle of the tyre. At the rim it is slightly wider than
        // the tyre's edge, 0.72 against 0.7 of the half width, so no gap shows.
        wheel.Add(shapes.Revolve([(-half, 0), (-half * 0.4f, rim * 0.5f), (-half * 0.72f, rim), (half * 0.72f, rim), (half * 0.4f, rim * 0.5f), (half, 0)], 20, Surface.Steel));
        var wheels = new ChartMesh();
        // The wheel is turned from Z onto the axle's X before it is moved sideways. Twin wheels
        // sit two half widths from the middle, which leaves one wheel's width between them.
        foreach (int side in Sides.Of(leg.Twin ? 1 : 0))
            wheels.Add(wheel, Matrices.TurnY(90) * Matrices.At(leg.Twin ? side * half * 2 : 0, 0, 0));
        return wheels;
    }

    /// <summary>A crewman as seen above the sill. The origin is the middle of his head.</summary>
    public ChartMesh Airman(bool hasHardHelmet)
    {
        ChartMesh man = Coloured(Ball(hasHardHelmet ? 0.135f : 0.115f), hasHardHelmet ? White : new Vector3(0.09f, 0.045f, 0.02f));
        man.Add(Coloured(Ball(0.085f), new Vector3(0.5f, 0.3f, 0.2f)), Matrices.At(0, -0.03f, 0.05f));
        man.Add(shapes.Box(new Vector3(0, 0.02f, 0.11f), new Vector3(0.17f, 0.055f, 0.06f), 0.012f, Surface.Glass));
        man.Add(shapes.Box(new Vector3(0, -0.065f, 0.12f), new Vector3(0.06f, 0.07f, 0.05f), 0.012f, Surface.Rubber));
        ChartMesh chest = shapes.Revolve([(-0.6f, 0.2f), (-0.25f, 0.23f), (-0.15f, 0.18f), (-0.1f, 0.06f), (0, 0.05f)], 10, Surface.Canvas);
        // Squashing Y before the turn makes the chest flat from front to back; after the turn it
        // would shorten the man instead.
        man.Add(chest, Matrix4x4.CreateScale(1, 0.62f, 1) * Matrices.TurnX(-90));
        man.Add(shapes.Box(new Vector3(0, -0.25f, -0.19f), new Vector3(0.27f, 0.62f, 0.06f), 0.02f, Surface.Dark));
        return man.OnlyNearby();
    }

    public ChartMesh Housing(GunTurretFile turret) => Coloured(Ball(turret.Radius), BlackGreen * 3);

    /// <summary>A pylon from the middle of a store up to the wing or fuselage.</summary>
    public ChartMesh Pylon(float length, float height) => shapes.Skin(
        (turn, up) => new Vector3(0.04f * Sin(turn * Tau), up * height, length / 2 * Cos(turn * Tau) * (0.8f + 0.2f * up)), Shapes.Range(0, 1, 12), [0, 1], Surface.Paint);

    /// <summary>The origin is the muzzle of a barrel, and the middle of every other store.</summary>
    public ChartMesh Store(string kind, float length, float radius)
    {
        float front = length / 2;
        return kind switch
        {
            "barrel" => shapes.Revolve([(-length, radius * 1.3f), (-length * 0.4f, radius * 1.3f), (-length * 0.38f, radius), (0, radius),
                (0, radius * 0.6f), (-0.05f, 0)], 8, Surface.Steel),
            "bomb" => Finned(Body(nose: 0.25f, tail: 0.45f, Olive), (-0.38f, 0.22f, 1.35f)),
            "torpedo" => Finned(Body(nose: 0.06f, tail: 0.3f, new Vector3(0.12f)), (-0.45f, 0.09f, 1.2f)),
            "rocket" => Finned(Body(nose: 0.25f, tail: 0.15f, new Vector3(0.2f)), (-0.4f, 0.2f, 2.3f)),
            "missile" => Finned(Body(nose: 0.15f, tail: 0.02f, White), (-0.43f, 0.13f, 3.6f), (0.1f, 0.15f, 3.9f)),
            "pod" => Pod(),
            _ => throw new ContentException($"There is no store '{kind}'. Choose barrel, bomb, torpedo, rocket, missile or pod.")
        };

        // Nose and tail are fractions of the length. A bomb 2 long tapers from -1 to -0.1 and
        // starts its nose at 0.5. The part between them must be at least 0.08 long, or the profile
        // would run backwards. Tails up to 0.2 end bluntly, at 80% of the radius.
        ChartMesh Body(float nose, float tail, Vector3 colour)
        {
            float shoulder = front - nose * length;
            ChartMesh body = shapes.Revolve(
            [
                (-front, 0), (-front, radius * (tail > 0.2f ? 0.2f : 0.8f)), (tail * length - front, radius), (shoulder - 0.08f, radius),
                (shoulder, radius), (shoulder + 0.4f * nose * length, 0.88f * radius), (shoulder + 0.78f * nose * length, 0.52f * radius), (front, 0)
            ], 14, own: true);
            // The band stands 2% proud of the body so that it is not hidden in it, and gets its
            // yellow before the body's colour is applied to the rest.
            body.Add(Coloured(shapes.Revolve([(shoulder - 0.08f, radius * 1.02f), (shoulder - 0.02f, radius * 1.02f)], 14, own: true), Yellow).OnlyNearby());
            return Coloured(body, colour);
        }

        // Fins: middle and chord are given in lengths of the store, the span in its radii.
        ChartMesh Finned(ChartMesh body, params (float At, float Chord, float Span)[] sets)
        {
            foreach ((float at, float chord, float span) in sets)
            {
                float half = chord * length / 2, reach = span * radius;
                // One sheet spans both sides of the store and forms two opposite fins, so the two
                // rolls below give a cross of four.
                ChartMesh fins = shapes.Extruded([new(half, 0), new(-half * 0.3f, reach), new(-half, reach), new(-half, -reach),
                    new(-half * 0.3f, -reach)], -0.006f, 0.006f, Surface.Steel);
                foreach (int roll in (int[])[45, -45])
                    body.Add(fins, Matrices.TurnY(-90) * Matrices.TurnZ(roll) * Matrices.At(0, 0, at * length));
            }

            return body;
        }

        ChartMesh Pod()
        {
            ChartMesh pod = Coloured(shapes.Revolve([(-front, 0), (-front, radius * 0.85f), (-front * 0.8f, radius), (front * 0.6f, radius),
                (front, radius * 0.8f), (front, 0)], 16, own: true), White * 0.5f);
            ChartMesh mouth = shapes.Revolve([(0, radius * 0.17f), (0.006f, radius * 0.17f), (0.006f, 0)], 6, Surface.Dark);
            // Eight mouths form a ring and the ninth sits in the middle. Moving before turning
            // swings them around the pod's axis; at 0.54 of the radius, neighbours lie 0.41 apart
            // and are 0.34 wide, so they do not overlap.
            for (int i = 0; i < 9; i++)
                pod.Add(mouth, Matrices.At(i == 8 ? 0 : radius * 0.54f, 0, front) * Matrices.TurnZ(i * 45));
            return pod;
        }
    }

    /// <summary>
    /// Rounding and the lower bound make the radius exactly zero at the poles, where the sine of PI
    /// in floats is slightly off and would leave a tiny or negative radius.
    /// </summary>
    private ChartMesh Ball(float radius) =>
        shapes.Revolve([.. Shapes.Range(0, PI, 8).Select(angle => (-radius * Cos(angle), Max(0, Round(radius * Sin(angle), 4))))], 12, own: true);

    /// <summary>Gives charts without a colour a fixed one, so that the livery leaves them out.</summary>
    private static ChartMesh Coloured(ChartMesh mesh, Vector3 colour)
    {
        // Changes the mesh it is given and returns that same mesh. Swatch charts and charts that
        // already have a look are left alone.
        foreach (Chart chart in mesh.ChartTransforms.Keys.Where(chart => !chart.Swatch))
            chart.Look ??= spot => new Texel(colour * (0.8f + 0.4f * Noise.Fbm(spot.Position * 7, 2)), 1, 0.5f, 0, 0, 0);
        return mesh;
    }
}
