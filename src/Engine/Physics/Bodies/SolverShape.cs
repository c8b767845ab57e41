using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Vantrel.Engine;

/// <summary>Solver shape of a pushing collider, placed in the frame of its body's centre of mass.</summary>
internal sealed class SolverShape : TransformedShape
{
    /// <summary>How far a collider may move or turn against its body before the solver's shape follows.</summary>
    private const float MoveTolerance = 1e-4f;

    /// <summary>Minimum thickness in metres, since the solver rejects shapes without any.</summary>
    private const float MinSize = 0.001f;

    /// <summary>
    /// Greatest distance from the body, in metres. A shape that reaches further would break the solver for all other bodies.
    /// </summary>
    private const float MaxExtent = 1e5f;

    /// <summary>
    /// Limit on the corners of a hull. The solver goes through them a thousand times to build it, and again for each contact. The game's own
    /// hulls have up to 500.
    /// </summary>
    private const int MaxCorners = 1000;

    /// <summary>
    /// Convex hulls by mesh. Computing the inertia of one takes longer than all else in a vehicle's respawn, so the next vehicle reuses it.
    /// </summary>
    private static readonly ConditionalWeakTable<Mesh, Hull> Hulls = [];

    /// <summary>Evenly spread directions, in which the outermost corners of larger meshes are found.</summary>
    private static readonly List<JVector> Directions = ShapeHelper.SampleHull(new SphereShape(1), subdivisions: 3);

    /// <summary>Corners of the meshes that have more than <see cref="MaxCorners"/>, reduced to the outermost.</summary>
    private static readonly ConditionalWeakTable<Mesh, Vector3[]> OuterCorners = [];

    private readonly Vector3 _middle;
    private Vector3 _offset;
    private Quaternion _turn = Quaternion.Identity;
    private Vector3 _center;
    private Bounds? _ownBox;

    private SolverShape(Collider collider, RigidBody body, RigidBodyShape form, Vector3 middle, float innerRadius)
        : base(form, JVector.Zero)
    {
        Collider = collider;
        Body = body;
        InnerRadius = innerRadius;
        _middle = middle;
        (_offset, _turn) = body.PoseOnBody(collider.Transform);
        SetPose(_offset, _turn);
    }

    public Collider Collider { get; }
    public RigidBody Body { get; }
    public float InnerRadius { get; }
    public StaticTriangleCache TriangleCache { get; set; } = null!;

    /// <summary>Whether the collider has changed since this shape was made.</summary>
    public bool IsStale { get; set; }

    /// <summary>Whether the solver has a shape for such a collider. It has none for open sheets, such as armour plates.</summary>
    public static bool HasForm(Collider collider) =>
        collider is BoxCollider or SphereCollider or CapsuleCollider or MeshCollider { Convex: true, Mesh.Positions.Length: >= 4 };

    /// <summary>
    /// Whether a collider that has a form pushes now. Water boxes and detection boxes, for example, are on layers that push nothing.
    /// </summary>
    public static bool IsPushing(Collider collider)
    {
        if (!collider.IsWorking || collider.IsTrigger || collider.Queries is not { } queries)
            return false;

        int partners = queries.Layers.GetMask(collider.Object.Layer) | collider.IncludeLayers;
        return (partners & ~collider.ExcludeLayers) != 0;
    }

    /// <summary>Returns null for colliders that the solver has no shape for, and for shapes beyond <see cref="MaxExtent"/>.</summary>
    public static SolverShape? Create(Collider collider, RigidBody body)
    {
        Vector3 scale = Vector3.Abs(collider.Transform.Scale);
        SolverShape? shape = collider switch
        {
            BoxCollider box => CreateBox(box, body, scale),
            SphereCollider ball => CreateBall(ball, body, scale),
            CapsuleCollider capsule => CreateCapsule(capsule, body, scale),
            MeshCollider { Mesh: { } mesh } => CreateHull(collider, body, mesh, collider.Transform.Scale),
            _ => null
        };
        if (shape is null)
            return null;

        shape.Place(Vector3.Zero);
        shape.CalculateBoundingBox(JQuaternion.Identity, JVector.Zero, out JBoundingBox bounds);
        return ((Vector3)bounds.Min).Length() < MaxExtent && ((Vector3)bounds.Max).Length() < MaxExtent ? shape : null;
    }

    /// <summary>Follows a collider that moves against its body, on a turret for example.</summary>
    public void Follow(RigidBody body)
    {
        if (Collider.Object == body.Object)
            return;

        (Vector3 position, Quaternion rotation) = body.PoseOnBody(Collider.Transform);
        bool hasMoved = Vector3.DistanceSquared(position, _offset) > MoveTolerance * MoveTolerance
            || (rotation - _turn).LengthSquared() > MoveTolerance * MoveTolerance;
        if (!hasMoved)
            return;

        SetPose(position, rotation);
        Place(_center);
    }

    /// <summary>Shifts the shape so that the given point of the body lies in the origin.</summary>
    public void Place(Vector3 center)
    {
        _center = center;
        _ownBox = null;
        Translation = _offset + Vector3.Transform(_middle, _turn) - center;
    }

    /// <summary>Box around the shape, with sides along the body's axes, for a pose of the body's centre of mass.</summary>
    public OrientedBox BoxAt(Vector3 position, Quaternion rotation)
    {
        if (_ownBox is not { } box)
        {
            CalculateBoundingBox(JQuaternion.Identity, JVector.Zero, out JBoundingBox own);
            _ownBox = box = new Bounds(own.Min, own.Max);
        }

        Vector3 half = box.Extents;
        return new OrientedBox(
            position + Vector3.Transform(box.Center, rotation),
            Vector3.Transform(new Vector3(half.X, 0, 0), rotation),
            Vector3.Transform(new Vector3(0, half.Y, 0), rotation),
            Vector3.Transform(new Vector3(0, 0, half.Z), rotation));
    }

    private static SolverShape CreateBox(BoxCollider box, RigidBody body, Vector3 scale)
    {
        Vector3 size = Vector3.Max(Vector3.Abs(box.Size) * scale, new Vector3(MinSize));
        float smallest = MathF.Min(size.X, MathF.Min(size.Y, size.Z));
        return new SolverShape(box, body, new BoxShape(size), box.Center * scale, smallest / 2);
    }

    private static SolverShape CreateBall(SphereCollider ball, RigidBody body, Vector3 scale)
    {
        float radius = MathF.Max(ball.Radius * MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z)), MinSize);
        return new SolverShape(ball, body, new SphereShape(radius), ball.Center * scale, radius);
    }

    private static SolverShape CreateCapsule(CapsuleCollider capsule, RigidBody body, Vector3 scale)
    {
        int axis = capsule.Axis;
        float radius = MathF.Max(capsule.Radius * MathF.Max(scale[(axis + 1) % 3], scale[(axis + 2) % 3]), MinSize);
        float length = MathF.Max(capsule.Height * scale[axis] - 2 * radius, MinSize);
        RigidBodyShape form = new CapsuleShape(radius, length);
        if (axis != 1)
        {
            Quaternion lie = axis == 0 ? Turn.Euler(0, 0, 90) : Turn.Euler(90, 0, 0);
            form = new TransformedShape(form, JMatrix.CreateFromQuaternion(lie));
        }

        return new SolverShape(capsule, body, form, capsule.Center * scale, radius);
    }

    private static SolverShape? CreateHull(Collider collider, RigidBody body, Mesh mesh, Vector3 scale)
    {
        if (!Hulls.TryGetValue(mesh, out Hull? hull) || hull.Scale != scale)
            Hulls.AddOrUpdate(mesh, hull = MakeHull(mesh, scale));

        return hull.Form is { } form ? new SolverShape(collider, body, form, hull.Middle, hull.InnerRadius) : null;
    }

    private static Hull MakeHull(Mesh mesh, Vector3 scale)
    {
        Vector3[] corners = mesh.Positions.Length > MaxCorners
            ? OuterCorners.GetValue(mesh, static mesh => KeepOutermost(GetFiniteCorners(mesh), MaxCorners))
            : GetFiniteCorners(mesh);
        if (corners.Length < 4)
            return new Hull(scale, null, Vector3.Zero, 0);

        corners = Array.ConvertAll(corners, corner => corner * scale);
        Vector3 size = Bounds.Of(corners).Size;
        float smallest = MathF.Min(size.X, MathF.Min(size.Y, size.Z));
        if (FormOf(corners) is { } form)
            return new Hull(scale, form, Vector3.Zero, smallest / 2);

        // Players also build flat parts, which the solver refuses. Each corner gets thickness along all axes, or a leaning sheet could
        // stay too flat. Corners are relative to the first one: far from the origin, floats are too coarse for so small a volume.
        const float thickness = 0.01f;
        Vector3 middle = corners[0];
        Vector3[] thick = [.. KeepOutermost(corners, MaxCorners / 4).Select(corner => corner - middle).SelectMany(static corner => (Vector3[])
            [corner, corner + thickness * Vector3.UnitX, corner + thickness * Vector3.UnitY, corner + thickness * Vector3.UnitZ])];
        return new Hull(scale, FormOf(thick), middle, MathF.Max(smallest, MinSize) / 2);

        static PointCloudShape? FormOf(Vector3[] corners)
        {
            try
            {
                return new PointCloudShape(MemoryMarshal.Cast<Vector3, JVector>(corners));
            }
            catch (InvalidOperationException)
            {
                return null;
            }
        }
    }

    private static Vector3[] GetFiniteCorners(Mesh mesh) => Array.FindAll(mesh.Positions, static p => float.IsFinite(p.X + p.Y + p.Z));

    private static Vector3[] KeepOutermost(Vector3[] corners, int max)
    {
        // Keep the last of equal corners: among those that are equally far out, the solver takes the last.
        if (corners.Length > max)
            corners = [.. corners.Reverse().Distinct().Reverse()];
        if (corners.Length <= max)
            return corners;

        // Measure in a cube. In a long hull, the same directions would find bow and stern, and hardly a corner of its sides.
        Bounds room = Bounds.Of(corners);
        Vector3 half = Vector3.Max(room.Extents, new Vector3(MinSize));
        var cube = new VertexSupportMap(MemoryMarshal.Cast<Vector3, JVector>(Array.ConvertAll(corners, corner => (corner - room.Center) / half)));
        return [.. Directions.Select(direction => Outermost(direction) * half + room.Center).Distinct()];

        Vector3 Outermost(JVector direction)
        {
            cube.SupportMap(direction, out JVector corner);
            return corner;
        }
    }

    private void SetPose(Vector3 offset, Quaternion turn)
    {
        _offset = offset;
        _turn = turn;
        _ownBox = null;
        Transformation = turn.IsIdentity ? JMatrix.Identity : JMatrix.CreateFromQuaternion(turn);
    }

    /// <summary>The hull of a mesh at one scale. If none can be built, the form is null, and later steps do not try again.</summary>
    private sealed record Hull(Vector3 Scale, PointCloudShape? Form, Vector3 Middle, float InnerRadius);
}
