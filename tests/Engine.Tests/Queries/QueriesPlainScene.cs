using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>
/// Reference for queries by brute force: every triangle of every collider in double precision, without trees, without SIMD and without any formula of
/// the engine's queries.
/// </summary>
internal sealed class BruteForceScene
{
    public sealed record Triangle(D3 A, D3 B, D3 C, Collider Collider)
    {
        public D3 Normal { get; } = D3.Cross(B - A, C - A).Normalized;
    }

    public sealed record Hit(int Id, double Distance, bool IsBack);

    public List<Triangle> Triangles { get; } = [];

    /// <summary>Copies the active colliders in the current poses of their objects.</summary>
    public static BruteForceScene Of(IEnumerable<Collider> colliders)
    {
        var scene = new BruteForceScene();
        foreach (Collider collider in colliders)
        {
            if (collider.IsWorking)
                scene.Add(collider);
        }

        return scene;
    }

    /// <summary>Null if rounding decides, for instance because the ray passes close to an edge.</summary>
    public List<Hit>? Cast(Vector3 from, Vector3 dir, double distance, in QueryParameters query)
    {
        D3 start = from;
        D3 way = dir;
        var hits = new List<Hit>();
        foreach (Triangle t in Triangles)
        {
            if ((query.LayerMask >> t.Collider.Object.Layer & 1) == 0)
                continue;

            double facing = D3.Dot(t.Normal, way);
            double at = D3.Dot(t.A - start, t.Normal) / facing;
            if (Math.Abs(facing) < 1e-9 || at < -0.001 || at > distance + 0.001)
                continue;

            D3 point = start + way * at;
            double inside = Math.Min(Side(t.A, t.B), Math.Min(Side(t.B, t.C), Side(t.C, t.A)));
            if (inside < -0.001)
                continue;
            if (inside < 0.001 || Math.Abs(facing) < 0.01 || at < 0.001 || at > distance - 0.001)
                return null;
            if (facing < 0 || query.HitBackFaces)
                hits.Add(new Hit(t.Collider.Id, at, facing > 0));

            // Distance of the point from the edge, positive inside.
            double Side(D3 a, D3 b) => D3.Dot(D3.Cross(t.Normal, (b - a).Normalized), point - a);
        }

        if (!query.HitMultipleFaces)
            hits = [.. hits.GroupBy(h => h.Id).Select(g => g.MinBy(h => h.Distance)!)];
        return [.. hits.OrderBy(h => h.Distance)];
    }

    /// <summary>
    /// Distance at which a moving shape first comes within a radius of a triangle that faces it. Null if it already does at the start.
    /// </summary>
    /// <param name="core">Distance of a point from the unmoved shape.</param>
    public double? Sweep(Func<D3, double> core, double reach, double radius, Vector3 center, Vector3 dir, double distance, int layerMask)
    {
        double nearest = double.PositiveInfinity;
        D3 way = dir;
        foreach (Triangle t in Triangles)
        {
            if ((layerMask >> t.Collider.Object.Layer & 1) == 0 || D3.Dot(t.Normal, way) >= 0)
                continue;

            // Conservative advancement: the distance to a convex shape is also a safe step.
            double at = 0;
            while (at <= Math.Min(distance, nearest))
            {
                D3 moved = way * at;
                double gap = DistanceToPlane(t, moved + center) - reach;
                if (gap < 0.01)
                    gap = Math.Max(gap, DistanceTo(t, p => core(p - moved)) - radius);
                if (gap < 1e-4)
                {
                    if (at == 0)
                        return null;
                    nearest = Math.Min(nearest, at);
                    break;
                }

                at += gap;
            }
        }

        return nearest;
    }

    /// <summary>The smallest distance between a shape and the triangles of a collider.</summary>
    public double Distance(Collider collider, Func<D3, double> core) =>
        Triangles.Where(t => t.Collider == collider).Min(t => DistanceTo(t, core));

    private static double DistanceToPlane(Triangle t, D3 point) => Math.Abs(D3.Dot(point - t.A, t.Normal));

    /// <summary>The distance is a convex function over the triangle, so a nested ternary search finds its minimum.</summary>
    private static double DistanceTo(Triangle t, Func<D3, double> core)
    {
        return Lowest(u => Lowest(v => core(t.A + (t.B - t.A) * (u * (1 - v)) + (t.C - t.A) * (u * v))));

        static double Lowest(Func<double, double> value)
        {
            double low = 0;
            double high = 1;
            for (int i = 0; i < 26; i++)
            {
                double first = low + (high - low) / 3;
                double second = high - (high - low) / 3;
                if (value(first) < value(second))
                    high = second;
                else
                    low = first;
            }

            return value((low + high) / 2);
        }
    }

    private void Add(Collider collider)
    {
        switch (collider)
        {
            case BoxCollider box:
                for (int axis = 0; axis < 3; axis++)
                {
                    for (int side = -1; side <= 1; side += 2)
                    {
                        Vector3 out1 = Vector3.Zero, right = Vector3.Zero, up = Vector3.Zero;
                        out1[axis] = side;
                        right[(axis + 1) % 3] = side;
                        up[(axis + 2) % 3] = 1;
                        Vector3 a = Corner(out1 - right - up), b = Corner(out1 + right - up), c = Corner(out1 + right + up), d = Corner(out1 - right + up);
                        Add(collider, a, b, c);
                        Add(collider, a, c, d);
                    }
                }

                Vector3 Corner(Vector3 unit) => box.Center + unit * box.Size / 2;
                break;
            case MeshCollider { Mesh: { } mesh }:
                for (int i = 0; i < mesh.Indices.Length; i += 3)
                    Add(collider, mesh.Positions[mesh.Indices[i]], mesh.Positions[mesh.Indices[i + 1]], mesh.Positions[mesh.Indices[i + 2]]);
                break;
            case TerrainCollider { Field: { } field }:
                for (int z = 0; z < field.CellsZ; z++)
                {
                    for (int x = 0; x < field.CellsX; x++)
                    {
                        if (field.IsHole(x, z))
                            continue;
                        Add(collider, field.Corner(x, z), field.Corner(x, z + 1), field.Corner(x + 1, z));
                        Add(collider, field.Corner(x + 1, z), field.Corner(x, z + 1), field.Corner(x + 1, z + 1));
                    }
                }

                break;
        }
    }

    private void Add(Collider collider, Vector3 a, Vector3 b, Vector3 c)
    {
        Matrix4x4 m = collider.Transform.Matrix;
        bool isMirrored = m.GetDeterminant() < 0;
        Triangles.Add(new Triangle(D3.Moved(a, m), D3.Moved(isMirrored ? c : b, m), D3.Moved(isMirrored ? b : c, m), collider));
    }
}

/// <summary>A vector in double precision.</summary>
internal readonly record struct D3(double X, double Y, double Z)
{
    public double Length => Math.Sqrt(Dot(this, this));
    public D3 Normalized => this * (1 / Length);

    public static double Dot(D3 a, D3 b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z;
    public static D3 Cross(D3 a, D3 b) => new(a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X);

    public static D3 Moved(Vector3 p, in Matrix4x4 m) => new(
        (double)p.X * m.M11 + (double)p.Y * m.M21 + (double)p.Z * m.M31 + m.M41,
        (double)p.X * m.M12 + (double)p.Y * m.M22 + (double)p.Z * m.M32 + m.M42,
        (double)p.X * m.M13 + (double)p.Y * m.M23 + (double)p.Z * m.M33 + m.M43);

    public static D3 operator +(D3 a, D3 b) => new(a.X + b.X, a.Y + b.Y, a.Z + b.Z);
    public static D3 operator -(D3 a, D3 b) => new(a.X - b.X, a.Y - b.Y, a.Z - b.Z);
    public static D3 operator *(D3 a, double k) => new(a.X * k, a.Y * k, a.Z * k);
    public static implicit operator D3(Vector3 v) => new(v.X, v.Y, v.Z);
}
