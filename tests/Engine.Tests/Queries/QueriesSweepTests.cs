using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Sweeps, overlaps and closest points.</summary>
public sealed class QueriesSweepTests : IDisposable
{
    private const int Everything = ~0;

    private readonly SceneHost _host = new(new StepClock());
    private readonly Rand _rand = new(11);

    public enum Form { Ball, Capsule, Box }

    public void Dispose() => _host.Dispose();

    [Theory]
    [InlineData(Form.Ball)]
    [InlineData(Form.Capsule)]
    [InlineData(Form.Box)]
    public void Sweeps_stop_where_a_plain_search_finds_the_first_touch(Form form)
    {
        List<Collider> colliders = BuildHeap();
        BruteForceScene plain = BruteForceScene.Of(colliders);
        int hits = 0;
        for (int i = 0; i < 150; i++)
        {
            Probe probe = RandomProbe(form, within: 8);
            Vector3 dir = Vector3.Normalize(_rand.InSphere() * 4 - probe.Center);
            float distance = _rand.Range(2f, 14f);
            if (colliders.Exists(c => IsInside(c, probe.Center)) ||
                plain.Sweep(probe.Core, probe.Reach, probe.Radius, probe.Center, dir, distance, Everything) is not { } expected ||
                Math.Abs(expected - distance) < 0.01)
                continue;

            RayHit hit = default;
            bool isHit = probe.Cast(dir, distance, new Span<RayHit>(ref hit)) > 0;
            Assert.True(isHit == expected < distance, $"Sweep {i}: {(isHit ? "a" : "no")} hit at {hit.Distance}, expected {expected} of {distance}.");
            if (!isHit)
                continue;

            hits++;
            // The flatter the contact, the more a tiny gap changes the distance along the path.
            float facing = MathF.Max(0.05f, -Vector3.Dot(hit.Normal, dir));
            Assert.True(Math.Abs(hit.Distance - expected) < 0.001 / facing, $"Sweep {i}: {hit.Distance} instead of {expected}.");
            Assert.True(Vector3.Dot(hit.Normal, dir) < 1e-3f, $"Sweep {i}: the normal points away.");
            // The hit point lies on the moved shape and on the collider that it hit.
            Assert.True(Math.Abs(probe.Core(hit.Point - dir * hit.Distance) - probe.Radius) < 0.01, $"Sweep {i}: the point is not on the form.");
            Assert.True(plain.Distance(hit.Collider!, p => (p - (D3)hit.Point).Length) < 0.01, $"Sweep {i}: the point is not on the thing.");
        }

        Assert.True(hits > 60, $"Only {hits} sweeps hit anything.");
    }

    [Theory]
    [InlineData(Form.Ball)]
    [InlineData(Form.Capsule)]
    [InlineData(Form.Box)]
    public void Overlaps_are_those_of_a_plain_search(Form form)
    {
        List<Collider> colliders = BuildHeap();
        BruteForceScene plain = BruteForceScene.Of(colliders);
        var found = new Collider[64];
        int touching = 0;
        for (int i = 0; i < 100; i++)
        {
            Probe probe = RandomProbe(form, within: 4);
            Collider[] overlaps = found[..probe.Overlap(found)];
            foreach (Collider collider in colliders)
            {
                double gap = plain.Distance(collider, probe.Core) - probe.Radius;
                if (gap != 0 && Math.Abs(gap) < 0.002)
                    continue;

                // Boxes are solid: a shape inside overlaps them without touching a side.
                bool isInside = IsInside(collider, probe.Center);
                bool expected = gap <= 0 || isInside;
                touching += expected ? 1 : 0;
                Assert.True(overlaps.Contains(collider) == expected, $"Overlap {i} with {collider.GetType().Name}: gap {gap}, inside {isInside}.");
            }
        }

        Assert.True(touching > 40, $"Only {touching} overlaps.");
    }

    [Fact]
    public void Round_colliders_are_met_by_rays_and_sweeps_as_the_solids_they_are()
    {
        SceneObject pole = Scene.Create("pole");
        pole.Transform.SetPose(new Vector3(3, 1, 2), Turn.Euler(20, 30, 40));
        pole.Transform.LocalScale = new Vector3(2, 1, 1);
        // The scale stretches the capsule to a radius of 0.5 and a length of 4 along its own X axis.
        var capsule = pole.Add<CapsuleCollider>(c => (c.Radius, c.Height, c.Axis) = (0.5f, 2, 0));
        _host.Service<QueryScene>().Sync();
        Vector3 half = pole.Transform.Right * 1.5f;

        int met = 0;
        for (int i = 0; i < 4000; i++)
        {
            Vector3 from = capsule.Transform.Position + Vector3.Normalize(_rand.InSphere()) * 8;
            Vector3 dir = Vector3.Normalize(capsule.Transform.Position + _rand.InSphere() * 2 - from);
            float radius = i % 3 == 0 ? 0 : _rand.Range(0.1f, 1f);
            Vector3 axis = i % 3 == 2 ? _rand.InSphere() * 2 : Vector3.Zero;
            double expected = March(from, axis, dir, 0.5 + radius, capsule.Transform.Position - half, capsule.Transform.Position + half);

            RayHit hit = default;
            var hits = new Span<RayHit>(ref hit);
            int count = radius == 0 ? Physics.RaycastAll(from, dir, hits, 30, Everything)
                : Physics.CapsuleCastAll(from, from + axis, radius, dir, hits, 30, Everything);
            if (double.IsNaN(expected))
                continue;

            Assert.Equal(expected < 30, count > 0);
            if (count > 0)
            {
                met++;
                Assert.Equal(expected, hit.Distance, 0.003);
            }
        }

        Assert.True(met > 2000);

        // Conservative advancement. NaN if the shapes come so near without touching that rounding decides.
        static double March(Vector3 from, Vector3 axis, Vector3 dir, double reach, Vector3 a, Vector3 b)
        {
            double nearest = double.PositiveInfinity;
            for (double at = 0; at < 30;)
            {
                double gap = double.PositiveInfinity;
                double low = 0;
                double high = 1;
                for (int i = 0; i < 40; i++)
                {
                    double first = low + (high - low) / 3, second = high - (high - low) / 3;
                    double one = ToSegment(first), two = ToSegment(second);
                    gap = Math.Min(one, two) - reach;
                    (low, high) = one < two ? (low, second) : (first, high);
                }

                nearest = Math.Min(nearest, gap);
                if (gap < 1e-5)
                    return at;
                at += gap;

                double ToSegment(double share)
                {
                    D3 point = (D3)from + (D3)axis * share + (D3)dir * at;
                    D3 way = (D3)b - a;
                    return (point - a - way * Math.Clamp(D3.Dot(point - a, way) / D3.Dot(way, way), 0, 1)).Length;
                }
            }

            return nearest < 0.001 ? double.NaN : double.PositiveInfinity;
        }
    }

    [Theory]
    [InlineData(Form.Ball)]
    [InlineData(Form.Capsule)]
    [InlineData(Form.Box)]
    public void What_bounces_off_a_plate_does_not_strike_it_again(Form form)
    {
        // A hull of six sheets, and shells whose next sweep starts while they still touch it, often near an edge.
        SceneObject hull = Scene.Create("hull");
        hull.Transform.SetPose(new Vector3(50, 5, 50), Turn.Euler(4, 50, 7));
        hull.Add<MeshCollider>(m => m.Mesh = BoxMesh(new Vector3(1.7f, 0.7f, 3.3f)));
        _host.Service<QueryScene>().Sync();

        int bounced = 0;
        for (int i = 0; i < 5000; i++)
        {
            Vector3 target = hull.Transform.ToWorld(new Vector3(_rand.Range(-1.7f, 1.7f), 0.7f, _rand.Range(-3.3f, 3.3f)));
            Vector3 dir = Vector3.Normalize(new Vector3(_rand.Range(-1f, 1f), _rand.Range(-0.8f, -0.2f), _rand.Range(-1f, 1f)));
            Probe shell = Small(form, target - dir * 10);
            RayHit hit = default;
            if (shell.Cast(dir, 20, new Span<RayHit>(ref hit)) == 0)
                continue;

            Vector3 away = Vector3.Reflect(dir, hit.Normal);
            Probe bouncing = Small(form, shell.Center + dir * (hit.Distance + 0.01f) + away * 0.01f);
            bounced++;
            Assert.True(bouncing.Cast(away, 50, new Span<RayHit>(ref hit)) == 0, $"Shell {i} struck again at {hit.Distance}, normal {hit.Normal}.");
        }

        Assert.True(bounced > 3000);
    }

    [Fact]
    public void A_sweep_that_begins_in_something_solid_stops_at_once()
    {
        Scene.Create("block").Add<BoxCollider>(b => b.Size = new Vector3(10));
        SceneObject shell = Scene.Create("shell");
        shell.Transform.Position = new Vector3(40, 0, 0);
        shell.Add<MeshCollider>(m => m.Mesh = BoxMesh(new Vector3(5)));
        _host.Service<QueryScene>().Sync();

        Assert.True(Cast(new Vector3(1, 1, 1), 0.5f, out RayHit hit));
        Assert.Equal((0, new Vector3(1, 1, 1), -Vector3.UnitX), (hit.Distance, hit.Point, hit.Normal));
        Assert.True(Cast(new Vector3(-5.2f, 0, 0), 0.5f, out hit));
        Assert.Equal(0, hit.Distance);
        // Meshes are one-sided: a sweep from inside sees only back faces.
        Assert.False(Cast(new Vector3(40, 0, 0), 0.5f, out _));

        static bool Cast(Vector3 from, float radius, out RayHit hit)
        {
            hit = default;
            return Physics.SphereCastAll(from, radius, Vector3.UnitX, new Span<RayHit>(ref hit), 20, Everything) > 0;
        }
    }

    [Fact]
    public void A_ball_from_afar_meets_a_flat_side_as_flat()
    {
        SceneObject plate = Scene.Create("plate");
        plate.Add<MeshCollider>(m => m.Mesh = BoxMesh(new Vector3(2, 1, 0.01f)));
        for (int i = 0; i < 300; i++)
        {
            plate.Transform.Rotation = Turn.Euler(_rand.Range(-30f, 30f), _rand.Range(-60f, 60f), 0);
            _host.Service<QueryScene>().Sync();

            // The shot meets the middle of the side, where two triangles join: rounding decides which of them is hit first, and tilts the normal by
            // as little.
            Vector3 from = new(_rand.Range(-2f, 2f), _rand.Range(0f, 5f), -300);
            RayHit hit = default;
            Assert.Equal(1, Physics.SphereCastAll(from, 0.04f, Vector3.Normalize(-from), new Span<RayHit>(ref hit), 400, Everything));
            Assert.True(Vector3.Dot(hit.Normal, -plate.Transform.Forward) > 0.995f, $"Ball {i} meets {hit.Normal} in place of {-plate.Transform.Forward} at {hit.Point}.");
        }
    }

    [Fact]
    public void The_closest_point_lies_on_the_surface_or_is_the_point_itself_inside()
    {
        List<Collider> colliders = BuildHeap();
        BruteForceScene plain = BruteForceScene.Of(colliders);
        foreach (Collider collider in colliders)
        {
            Vector3 point = collider.Transform.Position + Vector3.Normalize(_rand.InSphere()) * 9;
            Vector3 closest = collider.ClosestPoint(point);
            Assert.Equal(plain.Distance(collider, p => (p - (D3)point).Length), Vector3.Distance(point, closest), 0.002);
            Assert.True(plain.Distance(collider, p => (p - (D3)closest).Length) < 0.002);
            Assert.True(float.IsNaN(collider.ClosestPoint(new Vector3(float.NaN)).X));
        }

        var ball = Scene.Create("ball").Add<SphereCollider>(s => s.Radius = 2);
        Assert.Equal(new Vector3(0, 2, 0), ball.ClosestPoint(new Vector3(0, 7, 0)));
        Assert.Equal(new Vector3(0, 1, 0), ball.ClosestPoint(new Vector3(0, 1, 0)));
    }

    private static bool IsInside(Collider collider, Vector3 point)
    {
        if (collider is not BoxCollider box)
            return false;

        Vector3 local = Vector3.Abs(box.Transform.ToLocal(point) - box.Center);
        return local.X < box.Size.X / 2 && local.Y < box.Size.Y / 2 && local.Z < box.Size.Z / 2;
    }

    private Probe RandomProbe(Form form, float within)
    {
        Vector3 center = _rand.InSphere() * within;
        return form switch
        {
            Form.Ball => Probe.Ball(center, _rand.Range(0.05f, 1f)),
            Form.Capsule => Probe.Capsule(center, _rand.InSphere(), _rand.Range(0.1f, 0.6f)),
            _ => Probe.Box(center, new Vector3(_rand.Range(0.1f, 1f), _rand.Range(0.1f, 1f), _rand.Range(0.1f, 1f)), Turn.Euler(_rand.InSphere() * 180))
        };
    }

    private static Probe Small(Form form, Vector3 center) => form switch
    {
        Form.Ball => Probe.Ball(center, 0.04f),
        Form.Capsule => Probe.Capsule(center, new Vector3(0, 0.05f, 0.02f), 0.03f),
        _ => Probe.Box(center, new Vector3(0.03f, 0.04f, 0.05f), Quaternion.Identity)
    };

    /// <summary>Boxes and meshes close together, some stretched and mirrored.</summary>
    private List<Collider> BuildHeap()
    {
        var colliders = new List<Collider>();
        for (int i = 0; i < 12; i++)
        {
            SceneObject thing = Scene.Create("thing");
            thing.Transform.SetPose(_rand.InSphere() * 4, Turn.Euler(_rand.InSphere() * 180));
            if (i % 3 == 0)
            {
                colliders.Add(thing.Add<BoxCollider>(b => b.Size = new Vector3(_rand.Range(0.2f, 3f), 1, _rand.Range(0.2f, 3f))));
                continue;
            }

            thing.Transform.LocalScale = new Vector3(_rand.Range(0.5f, 2f), i % 2 == 0 ? -1 : 1, 1);
            var corners = new Vector3[12];
            for (int k = 0; k < corners.Length; k++)
                corners[k] = _rand.InSphere() * 2;
            colliders.Add(thing.Add<MeshCollider>(m => m.Mesh = new Mesh(corners, [.. Enumerable.Range(0, corners.Length)])));
        }

        _host.Service<QueryScene>().Sync();
        return colliders;
    }

    private static Mesh BoxMesh(Vector3 half)
    {
        var corners = new Vector3[8];
        for (int i = 0; i < 8; i++)
            corners[i] = new Vector3((i & 1) * 2 - 1, (i & 2) - 1, (i & 4) / 2 - 1) * half;
        return new Mesh(corners, [0, 4, 6, 0, 6, 2, 1, 3, 7, 1, 7, 5, 0, 1, 5, 0, 5, 4, 2, 6, 7, 2, 7, 3, 0, 2, 3, 0, 3, 1, 4, 5, 7, 4, 7, 6]);
    }

    /// <summary>A shape, and its reference description: the distance of a point from its core, and its radius around the core.</summary>
    private sealed record Probe(Form Form, Vector3 Center, Vector3 Half, Quaternion Rotation, float Radius)
    {
        public double Reach => Half.Length() + Radius;

        public static Probe Ball(Vector3 center, float radius) => new(Form.Ball, center, Vector3.Zero, Quaternion.Identity, radius);
        public static Probe Capsule(Vector3 center, Vector3 half, float radius) => new(Form.Capsule, center, half, Quaternion.Identity, radius);
        public static Probe Box(Vector3 center, Vector3 half, Quaternion rotation) => new(Form.Box, center, half, rotation, 0);

        public int Cast(Vector3 dir, float distance, Span<RayHit> hits) => Form switch
        {
            Form.Ball => Physics.SphereCastAll(Center, Radius, dir, hits, distance, Everything),
            Form.Capsule => Physics.CapsuleCastAll(Center - Half, Center + Half, Radius, dir, hits, distance, Everything),
            _ => Physics.BoxCastAll(Center, Half, Rotation, dir, hits, distance, Everything)
        };

        public int Overlap(Span<Collider> found) => Form switch
        {
            Form.Ball => Physics.OverlapSphere(Center, Radius, found, Everything),
            Form.Capsule => Physics.OverlapCapsule(Center - Half, Center + Half, Radius, found, Everything),
            _ => Physics.OverlapBox(Center, Half, Rotation, found, Everything)
        };

        public double Core(D3 point)
        {
            D3 from = point - Center;
            if (Form != Form.Box)
            {
                D3 half = Half;
                double length = D3.Dot(half, half);
                return length == 0 ? from.Length : (from - half * Math.Clamp(D3.Dot(from, half) / length, -1, 1)).Length;
            }

            D3 x = Vector3.Transform(Vector3.UnitX, Rotation), y = Vector3.Transform(Vector3.UnitY, Rotation), z = Vector3.Transform(Vector3.UnitZ, Rotation);
            return new D3(Past(D3.Dot(from, x), Half.X), Past(D3.Dot(from, y), Half.Y), Past(D3.Dot(from, z), Half.Z)).Length;

            static double Past(double at, double half) => Math.Max(0, Math.Abs(at) - half);
        }
    }
}
