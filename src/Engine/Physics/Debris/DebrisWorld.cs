using Jitter2;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Body = Jitter2.Dynamics.RigidBody;

namespace Vantrel.Engine;

/// <summary>
/// A second solver for <see cref="Debris"/>, stepped by a job while the main solver moves the vehicles. It has its own rough copy of the
/// ground below each heap, so the two share nothing.
/// </summary>
public sealed class DebrisWorld : SceneService
{
    /// <summary>Beyond this number, the oldest pieces disappear. This many cost about 5 ms a step.</summary>
    public const int MaxPieces = 150;

    private const int SubSteps = 2;

    // The ground is a carpet of tilted blocks, too thick to fall through.
    private const int TilesAcross = 6;
    private const float TileSize = 7, TileDepth = 20;

    private readonly World _solver = new() { Gravity = new(0, -9.81f, 0), SolverIterations = (6, 2) };
    private readonly List<Heap> _heaps = [];
    private readonly List<Piece> _pieces = [];
    private readonly Dictionary<BoxCollider, Body> _pushers = [];
    private readonly HashSet<BoxCollider> _near = [];
    private readonly Collider[] _found = new Collider[16];
    private JobHandle _step;

    public int PieceCount => _pieces.Count;

    /// <summary>Comes after the physics of the vehicles, so that its job works while they are simulated.</summary>
    public override int Order => -50;

    public override void Dispose()
    {
        Jobs.Complete(_step);
        _solver.Dispose();
    }

    internal void Add(Debris debris, Vector3 push, int groundLayers, int pusherLayers)
    {
        Remove(debris);
        var heap = new Heap(debris, pusherLayers, GameTime.Now);
        _heaps.Add(heap);
        LayGround(heap, groundLayers);
        foreach (Transform node in debris.Transform.Children)
        {
            if (node.Object.Get<MeshRenderer>()?.Mesh is not { } mesh)
                continue;

            // Throw the pieces outwards, or the walls would stand like a house of cards.
            Body body = AddBox(mesh.Bounds.Size, node.Position, node.Rotation, MotionType.Dynamic);
            body.Velocity = push * Rand.Cosmetic.Range(0.15f, 0.5f) + (node.Position - debris.Transform.Position) * 0.3f + Rand.Cosmetic.InSphere();
            body.AngularVelocity = Rand.Cosmetic.InSphere() * 1.8f;
            _pieces.Add(new Piece(heap, node, body) { Before = (node.Position, node.Rotation), Now = (node.Position, node.Rotation) });
        }

        while (_pieces.Count > MaxPieces)
        {
            _pieces[0].Node.LocalScale = Vector3.Zero;
            RemovePiece(0);
        }
    }

    internal void Remove(Debris debris)
    {
        Jobs.Complete(_step);
        if (_heaps.Find(known => known.Debris == debris) is not { } heap)
            return;

        for (int i = _pieces.Count - 1; i >= 0; i--)
        {
            if (_pieces[i].Heap == heap)
                RemovePiece(i);
        }

        heap.Ground.ForEach(_solver.Remove);
        _heaps.Remove(heap);
    }

    protected internal override void OnStepBegin(float step)
    {
        FollowPushers(step);
        if (_pieces.Count > 0)
            _step = Jobs.Schedule(new StepJob(_solver, step), count: 1, batch: 1);
    }

    protected internal override void OnStep(float step)
    {
        Jobs.Complete(_step);
        foreach (Piece piece in _pieces)
            (piece.Before, piece.Now) = (piece.Now, (piece.Body.Position, piece.Body.Orientation));
    }

    protected internal override void OnFrameBegin(float stepFraction)
    {
        foreach (Piece piece in _pieces)
        {
            Debris debris = piece.Heap.Debris;
            piece.Node.SetPose(Vector3.Lerp(piece.Before.Position, piece.Now.Position, stepFraction), Quaternion.Slerp(piece.Before.Rotation, piece.Now.Rotation, stepFraction));
            piece.Node.LocalScale = new Vector3(Math.Clamp((debris.EndsAt - (GameTime.Now - piece.Heap.Since)) / MathF.Max(debris.EndsAt - debris.ShrinksAt, 0.01f), 0, 1));
        }
    }

    private void RemovePiece(int index)
    {
        _solver.Remove(_pieces[index].Body);
        _pieces.RemoveAt(index);
    }

    private Body AddBox(Vector3 size, Vector3 position, Quaternion rotation, MotionType motion)
    {
        Body body = _solver.CreateRigidBody();
        body.AddShape(new BoxShape(Vector3.Max(size, new Vector3(0.1f))));
        (body.Position, body.Orientation, body.MotionType, body.Friction) = (position, rotation, motion, 0.7f);
        return body;
    }

    private void LayGround(Heap heap, int layers)
    {
        const float above = 4;
        for (int i = 0; i < TilesAcross * TilesAcross; i++)
        {
            // Start low: rays from higher up would end on the roofs of neighbours.
            Vector3 from = heap.Debris.Transform.Position + new Vector3(i % TilesAcross - (TilesAcross - 1) / 2f, 0, i / TilesAcross - (TilesAcross - 1) / 2f) * TileSize;
            if (Physics.Raycast(from + Vector3.UnitY * above, -Vector3.UnitY, out RayHit hit, TileDepth, layers))
                heap.Ground.Add(AddBox(new Vector3(TileSize * 1.1f, TileDepth, TileSize * 1.1f),
                    hit.Point - hit.Normal * (TileDepth / 2), Turn.FromTo(Vector3.UnitY, hit.Normal), MotionType.Static));
        }
    }

    private void FollowPushers(float step)
    {
        _near.Clear();
        foreach (Heap heap in _heaps)
        {
            Vector3 middle = heap.Debris.Transform.Position;
            foreach (Collider collider in _found.AsSpan(0, Physics.OverlapCapsule(middle, middle + Vector3.UnitY, TilesAcross * TileSize / 2, _found, heap.PusherLayers)))
            {
                if (collider is BoxCollider box)
                    _near.Add(box);
            }
        }

        Array.Clear(_found);   // otherwise a single box would keep its vehicle in memory, and with it the battle

        foreach ((BoxCollider box, Body body) in _pushers)
        {
            if (!_near.Contains(box) && _pushers.Remove(box))
                _solver.Remove(body);
        }

        foreach (BoxCollider box in _near)
        {
            Matrix4x4.Decompose(box.Transform.Matrix, out Vector3 scale, out Quaternion rotation, out _);
            Vector3 middle = box.Transform.ToWorld(box.Center);
            if (!_pushers.TryGetValue(box, out Body? body))
                _pushers.Add(box, body = AddBox(box.Size * scale, middle, rotation, MotionType.Kinematic));
            (body.Orientation, body.Velocity) = (rotation, (middle - (Vector3)body.Position) / step);
        }
    }

    private readonly struct StepJob(World solver, float step) : IRangeJob
    {
        public void Execute(int from, int to)
        {
            for (int i = 0; i < SubSteps; i++)
                solver.Step(step / SubSteps, multiThread: false);
        }
    }

    private sealed record Heap(Debris Debris, int PusherLayers, float Since)
    {
        public List<Body> Ground { get; } = [];
    }

    private sealed record Piece(Heap Heap, Transform Node, Body Body)
    {
        /// <summary>Poses of the piece after the last two steps; frames show it between them.</summary>
        public (Vector3 Position, Quaternion Rotation) Before, Now;
    }
}
