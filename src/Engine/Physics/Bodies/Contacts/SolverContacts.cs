using Jitter2;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.DataStructures;
using Jitter2.Dynamics;
using Jitter2.LinearMath;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Vantrel.Engine;

/// <summary>
/// Collision filter of the solver: decides which shapes push each other, and adds contacts with the fixed ground, which the solver does not
/// hold. With many bodies the solver calls it from several threads at once.
/// </summary>
internal sealed class SolverContacts : IBroadPhaseFilter, INarrowPhaseFilter
{
    /// <summary>Ground contacts get keys of their own, far from those that the solver gives to its shapes.</summary>
    private const ulong GroundKey = 1ul << 63;

    /// <summary>Minimum cosine between contact normal and face normal for a flat contact.</summary>
    private const float FlatCosine = 0.98f;

    /// <summary>Depth in metres above which a slanted contact is real, and not a ghost collision at a seam.</summary>
    private const float MaxSeamDepth = 0.6f;

    [ThreadStatic]
    private static List<NearTriangle>? _sides;

    private readonly PhysicsWorld _world;
    private readonly World _solver;
    private readonly SolverBody _ground;
    private readonly GroundProxy _proxy = new();
    private readonly ContactEventQueue _events = new();

    /// <summary>Pairs of bodies that are held by a joint and do not push each other.</summary>
    private readonly HashSet<(int, int)> _ignoredPairs = [];

    /// <summary>
    /// Friction and bounciness for the contacts of this sub-step, written after detection: while threads detect contacts, any of them may
    /// make the solver's memory grow and move.
    /// </summary>
    private readonly List<(Arbiter Contact, float Friction, float Bounciness)> _surfaces = [];
    private readonly Lock _gate = new();

    public SolverContacts(PhysicsWorld world)
    {
        _world = world;
        _solver = world.Solver;
        _ground = _solver.NullBody;
        _solver.DynamicTree.AddProxy(_proxy, active: false);
        _solver.BroadPhaseFilter = this;
        _solver.NarrowPhaseFilter = this;
        _solver.PreSubStep += _ => ApplyMaterials();
    }

    public void BeginStep(List<Joint> joints)
    {
        _events.BeginStep();
        _ignoredPairs.Clear();
        foreach (Joint joint in joints)
        {
            if (joint.IgnoredPair is ({ } a, { } b))
                _ignoredPairs.Add(PairOf(a, b));
        }
    }

    public void BeginSubStep() => _events.BeginSubStep();
    public void Report() => _events.Dispatch();

    /// <summary>Broad phase: two shapes have come near each other. False if the solver need not test them.</summary>
    public bool Filter(IDynamicTreeProxy a, IDynamicTreeProxy b)
    {
        if (a == _proxy || b == _proxy)
        {
            if ((a == _proxy ? b : a) is SolverShape { RigidBody: { MotionType: MotionType.Dynamic, IsActive: true } } shape)
                CollideWithGround(shape);
            return false;
        }

        return a is SolverShape x && b is SolverShape y && _world.Queries.Layers.ShouldCollide(x.Collider, y.Collider)
            && (_ignoredPairs.Count == 0 || !_ignoredPairs.Contains(PairOf(x.Body, y.Body)));
    }

    /// <summary>Narrow phase: two moving shapes touch.</summary>
    public bool Filter(RigidBodyShape a, RigidBodyShape b, ref JVector pointA, ref JVector pointB, ref JVector normal, ref float depth)
    {
        var x = (SolverShape)a;
        var y = (SolverShape)b;
        _solver.GetOrCreateArbiter(x.ShapeId, y.ShapeId, x.RigidBody, y.RigidBody, out Arbiter contact);
        QueueMaterial(contact, x.Collider.Material, y.Collider.Material);
        if (x.Body.HasContactHooks || y.Body.HasContactHooks)
            _events.Add(x.Collider, y.Collider, x.Body, y.Body, pointA, normal, depth);
        return true;
    }

    private void CollideWithGround(SolverShape shape)
    {
        SolverBody body = shape.RigidBody;
        LayerMatrix layers = _world.Queries.Layers;
        int mask = (layers.GetMask(shape.Collider.Object.Layer) | shape.Collider.IncludeLayers) & ~shape.Collider.ExcludeLayers;
        var box = new Bounds(shape.WorldBoundingBox.Min, shape.WorldBoundingBox.Max);
        StaticTriangleCache ground = shape.TriangleCache;
        ground.Prepare(_world.Queries, box, body.Velocity, mask);

        shape.GetCenter(out JVector middle);
        Vector3 center = JVector.Transform(middle, body.Orientation) + body.Position;
        OrientedBox turned = shape.BoxAt(body.Position, body.Orientation);
        ReadOnlySpan<NearTriangle> triangles = ground.Triangles;
        for (int pack = 0; pack < ground.PackCount; pack++)
        {
            for (uint met = ground.Overlap(pack, box, turned); met != 0; met &= met - 1)
            {
                ref readonly NearTriangle near = ref triangles[pack * BvhNode.Width + BitOperations.TrailingZeroCount(met)];
                if (near.Face == StaticTriangleCache.WholeBox)
                    CollideWithBox(shape, body, center, near.Collider, box);
                else
                    CollideWithTriangle(shape, body, center, near);
            }
        }
    }

    private void CollideWithBox(SolverShape shape, SolverBody body, Vector3 center, Collider collider, in Bounds around)
    {
        List<NearTriangle> sides = _sides ??= new(12);
        sides.Clear();
        collider.CollectTriangles(around, SweptBox.Around(around), sides);
        foreach (ref readonly NearTriangle triangle in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(sides))
            CollideWithTriangle(shape, body, center, triangle);
    }

    private void CollideWithTriangle(SolverShape shape, SolverBody body, Vector3 center, in NearTriangle triangle)
    {
        // A triangle pushes a shape only from its front side, and only once the shape's nearest corner has reached its plane.
        Vector3 face = triangle.Normal;
        if (Vector3.Dot(center - triangle.A, face) < 0)
            return;

        JVector towards = -JVector.ConjugatedTransform(face, body.Orientation);
        shape.SupportMap(towards, out JVector corner);
        Vector3 deepest = JVector.Transform(corner, body.Orientation) + body.Position;
        float depthBelowFace = Vector3.Dot(triangle.A - deepest, face);
        if (depthBelowFace < 0)
            return;

        var form = new TriangleForm(triangle.A, triangle.B, triangle.C);
        if (!NarrowPhase.MprEpa(form, shape, JQuaternion.Identity, body.Orientation, JVector.Zero, body.Position,
                out JVector onGround, out JVector onShape, out JVector normal, out float depth))
            return;

        // The normal points from the triangle to the shape. At an internal edge it may slant, and hulls would catch on flat ground (ghost
        // collisions): in shallow contacts, the face's own normal replaces it.
        bool isSlanted = Vector3.Dot(normal, face) < FlatCosine;
        if (isSlanted && depthBelowFace < MaxSeamDepth && triangle.IsInternalEdgeAt(onGround))
        {
            float below = Vector3.Dot(triangle.A - (Vector3)onShape, face);
            if (below <= 0)
                return;

            normal = face;
            depth = MathF.Min(below, depth * 1.5f + 0.01f);
            onGround = onShape + normal * depth;
        }

        var manifold = new CollisionManifold();
        manifold.BuildManifold(form, shape, JQuaternion.Identity, body.Orientation, JVector.Zero, body.Position, onGround, onShape, normal);
        if (manifold.Count == 0)
            return;

        ulong key = GroundKey | (ulong)(uint)triangle.Collider.Id << 32 | (uint)triangle.Face;
        _solver.GetOrCreateArbiter(key, shape.ShapeId, _ground, body, out Arbiter contact);
        QueueMaterial(contact, triangle.Collider.Material, shape.Collider.Material);
        _solver.RegisterContact(key, shape.ShapeId, _ground, body, normal, ref manifold);
        if (shape.Body.HasContactHooks)
            _events.Add(triangle.Collider, shape.Collider, null, shape.Body, onGround, normal, depth);
    }

    private void QueueMaterial(Arbiter contact, PhysicsMaterial? a, PhysicsMaterial? b)
    {
        (float friction, float bounciness) = (ContactMaterial.Friction(a, b), ContactMaterial.Bounciness(a, b));
        lock (_gate)
            _surfaces.Add((contact, friction, bounciness));
    }

    private void ApplyMaterials()
    {
        foreach ((Arbiter contact, float friction, float bounciness) in _surfaces)
        {
            ref ContactData data = ref contact.Handle.Data;
            (data.Friction, data.Restitution) = (friction, bounciness);
        }

        _surfaces.Clear();
    }

    private static (int, int) PairOf(RigidBody a, RigidBody b) => a.Id < b.Id ? (a.Id, b.Id) : (b.Id, a.Id);

    private readonly struct TriangleForm(Vector3 a, Vector3 b, Vector3 c) : ISupportMappable
    {
        public void SupportMap(in JVector direction, out JVector result)
        {
            Vector3 d = direction;
            float alongA = Vector3.Dot(a, d), alongB = Vector3.Dot(b, d), alongC = Vector3.Dot(c, d);
            result = alongA > alongB ? alongA > alongC ? a : c : alongB > alongC ? b : c;
        }

        public void GetCenter(out JVector point) => point = (a + b + c) / 3;
    }

    /// <summary>Stands for all fixed ground: a box so large that every moving shape is always near it.</summary>
    private sealed class GroundProxy : IDynamicTreeProxy
    {
        int IPartitionedSetIndex.SetIndex { get; set; } = -1;

        public int NodePtr { get; set; }
        public JVector Velocity => JVector.Zero;
        public JBoundingBox WorldBoundingBox { get; } = new(new JVector(-1e5f), new JVector(1e5f));
    }
}
