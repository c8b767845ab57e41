using static Vantrel.ContentBuilder.SdfShapes;

namespace Vantrel.ContentBuilder;

/// <summary>
/// The inside of a turret, made from the turret's own armour and the positions of gun and crew: walls with vision slits, breech, sight, seats, racks,
/// radio and lamp. The origin is the middle of the ring.
/// </summary>
public sealed class TurretInterior
{
    private const float Wall = 0.05f, BasketDepth = 0.85f;

    // Colours in linear light. W is less than 1 for parts that glow.
    private static readonly Vector4 Steel = new(0.09f, 0.095f, 0.1f, 1), Bright = new(0.4f, 0.4f, 0.4f, 1), Black = new(0.02f, 0.02f, 0.02f, 1),
        Brass = new(0.62f, 0.4f, 0.12f, 1), Leather = new(0.16f, 0.07f, 0.03f, 1), Red = new(0.45f, 0.03f, 0.02f, 1),
        Bulb = new(1, 0.8f, 0.5f, 0), Dial = new(0.2f, 0.15f, 0.05f, 0);

    private readonly List<(Sdf Solid, float Cell, Func<Vector3, Vector4> Paint)> _parts = [];
    private readonly Sdf _room, _walls;
    private readonly Vector4 _gearPaint;
    private readonly Vector3 _trunnion;
    private readonly float _ring, _calibre;

    public TurretInterior(Tank tank, InteriorFile file)
    {
        Mount mount = tank.Main;
        (_trunnion, _ring, _calibre) = (mount.Trunnion - mount.Ring, mount.File.Turret!.Ring.Z, mount.File.Gun.Calibre / 1000);
        (_gearPaint, Eye) = (new Vector4(PersonFile.Paint(file.Gear), 1), file.Eye);
        Sdf[] blocks = [.. mount.Turret.Bodies.Select(body => Inside(body, mount.Ring))];
        _room = SmoothUnion(0.02f, [Upright(default, _ring - Wall, -BasketDepth, 0.2f), .. blocks]);

        // Vision slits all round at eye level, each along a line of sight from the player's eyes.
        Sdf slits = SmoothUnion(0, [.. ((float[])[-8, -45, -90, 50, 95, 170])
            .Select(yaw => RoundedBox(new(0, 0, 1.2f), new(0.13f, 0.032f, 1.1f), 0.02f).Turned(new(0, yaw, 0)).Moved(Eye))]);
        _walls = _room.Grown(0.07f).SmoothSubtract(_room, 0.005f).SmoothSubtract(slits, 0.01f);
        Vector4 wall = new(PersonFile.Paint(file.Walls), 1), floor = new(PersonFile.Paint(file.Floor), 1);
        _parts.Add((_walls, 0.024f, p => Vector4.Lerp(floor, wall, Noise.SmoothStep(-0.45f, -0.4f, p.Y))));
        Add(_room.Grown(0.02f).SmoothSubtract(_room.Grown(-0.022f), 0.004f).SmoothIntersect(slits.Grown(0.03f), 0.004f)
            .SmoothSubtract(slits.Grown(-0.004f), 0.004f), 0.011f, Black);

        Lamp = Under(Eye.X * -0.3f, Eye.Z + 0.25f) - Vector3.UnitY * 0.06f;
        Add(Ellipsoid(Lamp + Vector3.UnitY * 0.04f, new(0.045f, 0.04f, 0.045f)), 0.007f, Bulb);
        Add(Upright(Lamp, 0.062f, 0.04f, 0.075f), 0.008f, Steel);
        AddRing();
        AddGun();
        AddSight();
        AddRadio();
        AddRacks();
        foreach (CrewFile crew in tank.File.Crew.Where(crew => crew.Turret))
            AddSeat(crew.At);
    }

    /// <summary>Viewpoint of the player.</summary>
    public Vector3 Eye { get; }

    public Vector3 Lamp { get; }

    public Mesh ToMesh(string name)
    {
        Sdf whole = SmoothUnion(0, [p => -_room(p), .. _parts.Skip(2).Select(part => part.Solid)]);
        var corners = new List<(Vector3 Place, Vector3 Normal, Vector4 Colour)>();
        var indices = new List<int>();
        foreach ((var some, int[] triangles) in _parts.AsParallel().AsOrdered().Select(Wrap).ToArray())
        {
            int first = corners.Count;
            indices.AddRange(triangles.Select(corner => first + corner));
            corners.AddRange(some);
        }

        return new Mesh([.. corners.Select(corner => corner.Place)], [.. indices])
        {
            Name = name,
            Normals = [.. corners.Select(corner => corner.Normal)],
            Colors = [.. corners.Select(corner => new Color(corner.Colour.X, corner.Colour.Y, corner.Colour.Z, corner.Colour.W))]
        };

        ((Vector3, Vector3, Vector4)[], int[]) Wrap((Sdf Solid, float Cell, Func<Vector3, Vector4> Paint) part)
        {
            // Leave out the outside of the walls, which is never seen.
            (Vector3[] points, int[] triangles) = new SurfaceNets(part.Solid, part.Cell).Where(p => _room(p) < Wall);
            return ([.. points.Select(p =>
            {
                Vector3 normal = part.Solid.NormalAt(p, part.Cell * 0.4f);
                float open = (Math.Clamp(whole(p + normal * 0.03f) / 0.03f, 0, 1) + Math.Clamp(whole(p + normal * 0.12f) / 0.12f, 0, 1)) / 2;
                return (p, normal, part.Paint(p) * new Vector4(new Vector3(0.25f + 0.75f * open), 1));
            })], triangles);
        }
    }

    /// <summary>The free space inside a block. A cupola is open towards the turret below it.</summary>
    private static Sdf Inside(ConvexBody block, Vector3 origin)
    {
        HalfSpace[] planes = [.. block.Plates.Select(plate => plate.Plane)];
        bool isOnTop = block.Corners().Min(corner => corner.Y) > origin.Y + 0.3f;
        return p =>
        {
            float distance = float.MinValue;
            foreach (HalfSpace plane in planes)
                distance = Max(distance, plane.Height(p + origin) + (isOnTop && plane.Normal.Y < -0.9f ? -0.15f : Wall));
            return distance;
        };
    }

    private static Sdf Upright(Vector3 axis, float radius, float bottom, float top) =>
        p => Max(float.Hypot(p.X - axis.X, p.Z - axis.Z) - radius, Max(axis.Y + bottom - p.Y, p.Y - axis.Y - top));

    /// <summary>A cylinder along Z.</summary>
    private static Sdf Pipe(Vector3 from, float length, float radius) =>
        p => Max(float.Hypot(p.X - from.X, p.Y - from.Y) - radius, Max(from.Z - p.Z, p.Z - from.Z - length));

    /// <summary>A handwheel about Z, with its spokes and handle.</summary>
    private static Sdf Wheel(float radius) => SmoothUnion(0.006f,
        p => float.Hypot(float.Hypot(p.X, p.Y) - radius, p.Z) - 0.011f, CapsuleChain(0.008f, new(-radius, 0, 0), new(radius, 0, 0)),
        CapsuleChain(0.008f, new(0, -radius, 0), new(0, radius, 0)),
        CapsuleChain(0.02f, default, new(0, 0, 0.12f)), CapsuleChain(0.014f, new(radius * 0.7f, radius * 0.7f, 0), new(radius * 0.7f, radius * 0.7f, -0.08f)));

    private void Add(Sdf solid, float cell, Vector4 paint) => _parts.Add((solid, cell, _ => paint));

    private Vector3 Under(float x, float z) => WallFrom(new Vector3(x, 0.3f, z), Vector3.UnitY);

    private Vector3 WallFrom(Vector3 place, Vector3 direction)
    {
        for (int step = 0; step < 40; step++)
            place -= direction * _room(place);
        return place;
    }

    /// <summary>The toothed ring that the turret turns on, and a cable along the roof.</summary>
    private void AddRing()
    {
        Add(p => Max(Abs(p.Y) - 0.035f, Abs(float.Hypot(p.X, p.Z) - _ring + 0.05f) - 0.04f - 0.008f * Sin(Atan2(p.X, p.Z) * 70)), 0.014f, Steel);
        Add(CapsuleChain(0.008f, [.. Enumerable.Range(0, 7).Select(i => Under(Lamp.X + i * 0.09f, Lamp.Z + 0.03f * i * i / 3) - Vector3.UnitY * 0.008f)]), 0.007f, Black);
    }

    /// <summary>Cradle with its recoil cylinders, the breech with a round in it, and the guard behind.</summary>
    private void AddGun()
    {
        Vector3 face = _trunnion - Vector3.UnitZ * 0.8f;
        Sdf cradle = SmoothUnion(0.015f,
            Pipe(face + Vector3.UnitZ * 0.25f, 0.8f, 0.125f), Pipe(face + new Vector3(0.1f, -0.15f, 0.2f), 0.8f, 0.055f).Mirrored(),
            RoundedBox(_trunnion - Vector3.UnitZ * 0.05f, new(0.3f, 0.24f, 0.1f), 0.04f), Pipe(face + Vector3.UnitZ * 0.42f, 0.06f, 0.14f));
        Sdf guard = SmoothUnion(0.01f,
            CapsuleChain(0.016f, face + new Vector3(0.19f, -0.05f, 0.35f), face + new Vector3(0.19f, -0.05f, -0.5f), face + new Vector3(0, -0.05f, -0.5f)).Mirrored(),
            RoundedBox(face + new Vector3(-0.19f, -0.15f, -0.08f), new(0.009f, 0.1f, 0.4f), 0.006f));
        Add(SmoothUnion(0, cradle, guard), 0.012f, _gearPaint);
        Add(RoundedBox(face + Vector3.UnitZ * 0.14f, new(0.145f, 0.15f, 0.16f), 0.025f)
            .SmoothSubtract(RoundedBox(face + new Vector3(0, 0.06f, -0.02f), new(_calibre * 0.9f, 0.13f, 0.09f), 0.05f), 0.008f),
            0.008f, (Steel * 1.6f) with { W = 1 });
        Add(SmoothUnion(0, RoundedBox(face + new Vector3(0, -0.13f, 0.04f), new(0.085f, 0.06f, 0.07f), 0.01f),
            CapsuleChain(0.012f, face + new Vector3(0.15f, -0.08f, 0.15f), face + new Vector3(0.18f, 0.16f, 0.02f))), 0.007f, Bright);
        Add(Pipe(face + Vector3.UnitZ * 0.05f, 0.05f, _calibre * 0.68f).SmoothSubtract(Sphere(face + Vector3.UnitZ * 0.042f, 0.014f), 0.003f), 0.005f, Brass);
        Add(Sphere(face + new Vector3(0.18f, 0.17f, 0.015f), 0.024f), 0.006f, Red);
    }

    /// <summary>The gunner's telescope beside the gun, and his two handwheels.</summary>
    private void AddSight()
    {
        Vector3 eyepiece = _trunnion + new Vector3(-0.3f, -0.01f, -0.55f);
        Add(SmoothUnion(0.008f, Pipe(eyepiece, 0.7f, 0.028f), Pipe(eyepiece + Vector3.UnitZ * 0.08f, 0.1f, 0.042f),
            CapsuleChain(0.02f, eyepiece + Vector3.UnitZ * 0.13f, eyepiece + new Vector3(-0.06f, 0, 0.13f)),
            CapsuleChain(0.009f, eyepiece + Vector3.UnitZ * 0.25f, Under(eyepiece.X, eyepiece.Z + 0.25f))), 0.006f, Steel);
        Add(SmoothUnion(0.01f, Pipe(eyepiece - Vector3.UnitZ * 0.04f, 0.05f, 0.038f).SmoothSubtract(Sphere(eyepiece - Vector3.UnitZ * 0.045f, 0.028f), 0.005f),
            RoundedBox(eyepiece + new Vector3(0, 0.075f, -0.01f), new(0.065f, 0.022f, 0.022f), 0.02f)), 0.005f, Black);
        Add(Sphere(eyepiece - Vector3.UnitZ * 0.005f, 0.017f), 0.004f, new Vector4(0.1f, 0.16f, 0.22f, 0));
        Add(SmoothUnion(0, Wheel(0.1f).Moved(eyepiece + new Vector3(-0.22f, -0.2f, 0.02f)),
            Wheel(0.085f).Turned(new(0, 90, 0)).Moved(eyepiece + new Vector3(0.02f, -0.3f, 0.1f))), 0.006f, (Red * 0.6f) with { W = 1 });
        Add(RoundedBox(eyepiece + new Vector3(-0.24f, -0.22f, 0.22f), new(0.09f, 0.11f, 0.09f), 0.03f), 0.012f, _gearPaint);
    }

    /// <summary>Adds a radio on the commander's wall, with two dials that glow, and an extinguisher opposite.</summary>
    private void AddRadio()
    {
        Vector3 set = WallFrom(new Vector3(0, 0.2f, 0.22f), -Vector3.UnitX) + Vector3.UnitX * 0.1f, front = set + Vector3.UnitX * 0.1f;
        Add(RoundedBox(set, new(0.1f, 0.11f, 0.2f), 0.012f), 0.01f, (_gearPaint * 0.5f) with { W = 1 });
        Add(SmoothUnion(0, Ellipsoid(front + new Vector3(0, 0.035f, 0.1f), new(0.008f, 0.04f, 0.04f)),
            RoundedBox(front + new Vector3(0, 0.045f, -0.07f), new(0.006f, 0.022f, 0.07f), 0.005f)), 0.004f, Dial);
        Add(SmoothUnion(0, [.. Enumerable.Range(-2, 5).Select(knob => Ellipsoid(front + new Vector3(0.008f, -0.055f, knob * 0.07f), new(0.018f, 0.017f, 0.017f)))]), 0.005f, Black);

        Vector3 bottle = WallFrom(new Vector3(0, 0.25f, 0.62f), Vector3.UnitX) - Vector3.UnitX * 0.1f;
        Add(SmoothUnion(0.02f, CapsuleChain(0.055f, bottle - Vector3.UnitY * 0.12f, bottle + Vector3.UnitY * 0.08f),
            CapsuleChain(0.016f, bottle, bottle + Vector3.UnitY * 0.19f)), 0.009f, Red);
    }

    /// <summary>Rounds stand along the loader's side, and lie across the back of the turret.</summary>
    private void AddRacks()
    {
        Sdf round = SmoothUnion(0.01f, Upright(default, _calibre * 0.6f, 0, 0.55f),
            TaperedCapsule(new(0, 0.55f, 0), new(0, 0.7f, 0), _calibre * 0.5f, _calibre * 0.46f),
            TaperedCapsule(new(0, 0.7f, 0), new(0, 0.85f, 0), _calibre * 0.46f, 0.006f));
        for (int i = 0; i < 7; i++)
        {
            Vector3 foot = Vector3.Transform(new Vector3(0, -0.42f, _ring - 0.2f), Matrices.TurnY(62 + i * 11));
            _parts.Add((round.Moved(foot), 0.012f, p => p.Y < foot.Y + 0.57f ? Brass : p.Y < foot.Y + 0.8f ? (Black * 2) with { W = 1 } : Bright));
        }

        for (int row = 0; row < 3; row++)
        {
            var foot = new Vector3(-0.42f, 0.12f + row * 0.13f, WallFrom(new Vector3(0, 0.4f, 0), -Vector3.UnitZ).Z + 0.14f);
            _parts.Add((round.Turned(new(0, 0, -90)).Moved(foot), 0.012f, p => p.X < foot.X + 0.57f ? Brass : Steel));
        }

        Add(p => Max(Max(Abs(Abs(p.Y + 0.18f) - 0.17f) - 0.015f, Abs(float.Hypot(p.X, p.Z) - _ring + 0.265f) - 0.01f), Abs(p.Z + 0.05f) * 1.3f - p.X), 0.01f, _gearPaint);
    }

    private void AddSeat(Vector3 seat)
    {
        Add(SmoothUnion(0, RoundedBox(seat, new(0.15f, 0.035f, 0.15f), 0.033f),
            RoundedBox(seat + new Vector3(0, 0.26f, -0.17f), new(0.13f, 0.065f, 0.028f), 0.026f)), 0.012f, Leather);
        Add(CapsuleChain(0.016f, seat + new Vector3(0, 0.26f, -0.2f), seat + new Vector3(0, -0.05f, -0.19f), seat - Vector3.UnitY * 0.06f,
            seat with { Y = -BasketDepth }), 0.011f, _gearPaint);
    }
}
