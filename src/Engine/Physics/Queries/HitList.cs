using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>Collects the hits of one ray or sweep in the caller's memory, sorted by distance. It normally keeps the nearest.</summary>
internal ref struct HitList
{
    /// <summary>Metres within which two hits on one side of a collider are one: a plate's two triangles meet along its diagonal.</summary>
    private const float SameHit = 0.001f;

    private readonly Span<RayHit> _hits;
    private readonly Vector3 _from;
    private readonly Vector3 _dir;
    private readonly bool _includeAllFaces;
    private readonly bool _anyHit;

    public HitList(Span<RayHit> hits, Vector3 from, Vector3 dir, float distance, in QueryParameters query, bool anyHit = false)
    {
        _hits = hits;
        _from = from;
        _dir = dir;
        _includeAllFaces = query.HitMultipleFaces;
        _anyHit = anyHit;
        IncludeBackFaces = query.HitBackFaces;
        // Without room, without direction or with a distance of NaN nothing can be hit.
        MaxDistance = hits.Length > 0 && dir.LengthSquared() > 1e-12f && distance >= 0 ? distance : -1;
    }

    /// <summary>Collider to which the hits belong that are added from now on.</summary>
    public Collider Collider { get; set; } = null!;

    public int Count { get; private set; }

    /// <summary>Hits farther away are ignored.</summary>
    public float MaxDistance { get; private set; }

    public bool IncludeBackFaces { get; }

    /// <param name="localNormal">Normal of the hit in the collider's own space, of any length.</param>
    /// <param name="isBack">Whether the ray came from behind.</param>
    public void AddLocal(float distance, Vector3 localNormal, bool isBack)
    {
        if (distance > MaxDistance)
            return;

        // Normals go through the transposed inverse, or an uneven scale would tilt them.
        ref readonly Matrix4x4 inverse = ref Collider.Pose.ToLocal;
        var normal = new Vector3(
            localNormal.X * inverse.M11 + localNormal.Y * inverse.M12 + localNormal.Z * inverse.M13,
            localNormal.X * inverse.M21 + localNormal.Y * inverse.M22 + localNormal.Z * inverse.M23,
            localNormal.X * inverse.M31 + localNormal.Y * inverse.M32 + localNormal.Z * inverse.M33);
        Add(distance, _from + _dir * distance, Vector3.Normalize(normal), isBack);
    }

    public void Add(float distance, Vector3 point, Vector3 normal, bool isBack)
    {
        if (distance > MaxDistance)
            return;

        // While the list is being filled, a negative id marks a hit from behind.
        var hit = new RayHit { Distance = distance, Point = point, Normal = normal, ColliderId = isBack ? -Collider.Id : Collider.Id };
        for (int i = 0; i < Count; i++)
        {
            if (!IsSame(_hits[i], hit))
                continue;
            if (!IsBefore(hit, _hits[i]))
                return;

            _hits[(i + 1)..Count].CopyTo(_hits[i..]);
            Count--;
            break;
        }

        if (Count == _hits.Length)
        {
            if (!IsBefore(hit, _hits[Count - 1]))
                return;
            Count--;
        }

        int at = Count++;
        for (; at > 0 && IsBefore(hit, _hits[at - 1]); at--)
            _hits[at] = _hits[at - 1];
        _hits[at] = hit;

        if (_anyHit)
            MaxDistance = -1;
        else if (Count == _hits.Length)
            MaxDistance = _hits[Count - 1].Distance;
    }

    /// <summary>Finishes the list and returns the number of hits.</summary>
    public readonly int Finish()
    {
        foreach (ref RayHit hit in _hits[..Count])
            hit.ColliderId = Math.Abs(hit.ColliderId);
        return Count;
    }

    private readonly bool IsSame(in RayHit a, in RayHit b) => _includeAllFaces
        ? a.ColliderId == b.ColliderId && MathF.Abs(a.Distance - b.Distance) < SameHit
        : Math.Abs(a.ColliderId) == Math.Abs(b.ColliderId);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static bool IsBefore(in RayHit a, in RayHit b)
    {
        if (a.Distance != b.Distance)
            return a.Distance < b.Distance;

        int idOfA = Math.Abs(a.ColliderId);
        int idOfB = Math.Abs(b.ColliderId);
        return idOfA != idOfB ? idOfA < idOfB : a.ColliderId > b.ColliderId;
    }
}
