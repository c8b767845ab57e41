using System.Reflection;
using Jitter2;
using Jitter2.Collision;
using Jitter2.Dynamics;

namespace Vantrel.Engine;

/// <summary>
/// Simulates the rigid bodies of a scene. The solver library holds only bodies with wheels, joints or colliders that push. Their
/// shapes meet fixed ground and walls through <see cref="SolverContacts"/>, so there is one copy of the ground, the one that queries use.
/// </summary>
public sealed partial class PhysicsWorld : SceneService
{
    /// <summary>Sub-steps in each step: the solver wants at most a sixtieth of a second.</summary>
    private const int SubSteps = 3;

    /// <summary>With fewer bodies awake, waking other threads costs more than it gains. The results are the same either way.</summary>
    private const int BodiesForThreads = 100;

    /// <summary>Waking a thread takes as long as solving several vehicles.</summary>
    private const int VehiclesPerJob = 32;

    /// <summary>
    /// Distance in metres. Bodies that move further in a step are interpolated even while unseen: the pitch of their sound would
    /// waver.
    /// </summary>
    private const float MaxUnseenDistance = 0.5f;

    /// <summary>Initial slots in the solver's table of near shapes, two for each pair. The table grows by itself.</summary>
    private const int PlacesForPairs = 1024;

    // Bodies that take part in the steps, parents before children: in this order their poses are written to the scene.
    private readonly List<RigidBody> _moving = [];
    private readonly List<WheelSet> _vehicles = [];
    private readonly List<Joint> _broken = [];
    private readonly Stack<StaticTriangleCache> _spareCaches = [];
    private readonly List<InterpolationViewer> _viewers = [];
    private RenderPipeline _pipeline = null!;
    private SolverContacts _contacts = null!;
    private bool _isOrderStale;

    public Vector3 Gravity
    {
        get => Solver.Gravity;
        set
        {
            Solver.Gravity = value;
            foreach (RigidBody body in _moving)
                body.WakeUp();
        }
    }

    /// <summary>Game time that has been simulated.</summary>
    public double Time { get; private set; }

    /// <summary>Runs before <see cref="QueryScene"/>, which uses the poses that this service sets.</summary>
    public override int Order => -200;

    internal World Solver { get; } = new()
    {
        Gravity = new(0, -9.81f, 0),
        SolverIterations = (8, 2),
        SolveMode = SolveMode.Deterministic
    };

    internal QueryScene Queries { get; private set; } = null!;

    /// <summary>Every active joint, in the order in which they were enabled.</summary>
    internal List<Joint> Joints { get; } = [];

    /// <summary>Whether the solver uses more than one thread, for tests. Null lets the number of bodies decide.</summary>
    internal bool? UseThreads { get; set; }

    protected internal override void OnStart()
    {
        Queries = Host.Service<QueryScene>();
        _pipeline = Host.Service<RenderPipeline>();
        Queries.GroundChanged += WakeAround;
        _contacts = new SolverContacts(this);
        KeepTableSmall(Solver.DynamicTree);
    }

    public override void Dispose() => Solver.Dispose();

    /// <summary>Takes a triangle cache from the pool. It is the largest object of a shape, so the next shape reuses it.</summary>
    internal StaticTriangleCache RentTriangleCache() => _spareCaches.TryPop(out StaticTriangleCache? spare) ? spare : new StaticTriangleCache();

    internal void ReturnTriangleCache(StaticTriangleCache ground)
    {
        ground.Clear();
        _spareCaches.Push(ground);
    }

    /// <summary>Applies transforms that the game has changed since the last sync.</summary>
    public void SyncTransforms()
    {
        ApplyExternalMoves();
        Queries.Sync();
    }

    protected internal override void OnStepBegin(float step)
    {
        ApplyExternalMoves();
        foreach (RigidBody body in _moving)
            body.ShowSimulatedPose();
        MarkSynced();
    }

    protected internal override void OnStep(float step)
    {
        SyncTransforms();
        BeginStep(step);
        for (int i = 0; i < SubSteps; i++)
            SubStep(step / SubSteps);
        EndStep();

        Time += step;
        Queries.Sync();
        RemoveBrokenJoints();
        _contacts.Report();
    }

    protected internal override void OnFrameBegin(float stepFraction)
    {
        // Many frames have no physics step. Without this call, objects that the game moved in the last frame would jump back.
        ApplyExternalMoves();
        _viewers.Clear();
        foreach (Camera camera in _pipeline.Cameras)
            _viewers.Add(new InterpolationViewer(camera));
        foreach (RigidBody body in _moving)
            body.ShowInterpolatedPose(stepFraction, IsWatched(body));
        MarkSynced();

        // Wheels of kinematic vehicles are updated in frames, not in steps: the game may also move these vehicles while time stands still.
        foreach (RigidBody body in _moving)
        {
            if (body is { IsKinematic: true, Wheels: { } wheels })
                wheels.UpdateKinematic(Queries, Gravity);
        }
    }

    /// <summary>Includes a body in the steps, or excludes it. Bodies that only follow their objects are excluded.</summary>
    internal void SetMoving(RigidBody body, bool isMoving)
    {
        if (_moving.Contains(body) == isMoving)
            return;

        if (isMoving)
            _moving.Add(body);
        else
            _moving.Remove(body);
        _isOrderStale = true;
    }

    /// <summary>
    /// Shrinks the solver's table of pairs. It is made for thousands of crates, and each sub-step searches all of it, while a battle has
    /// some dozens of pairs. The library has no setting for this.
    /// </summary>
    private static void KeepTableSmall(DynamicTree tree)
    {
        const BindingFlags hidden = BindingFlags.Instance | BindingFlags.NonPublic;
        object? pairs = typeof(DynamicTree).GetField("potentialPairs", hidden)?.GetValue(tree);
        pairs?.GetType().GetMethod("Resize", hidden)?.Invoke(pairs, [PlacesForPairs]);
    }

    private void BeginStep(float step)
    {
        // Loop backwards: a body that has lost its last pushing collider may leave the list.
        for (int i = _moving.Count - 1; i >= 0; i--)
            _moving[i].RefreshForStep();

        SortBodies();
        foreach (Joint joint in Joints)
            joint.BeginStep(Solver);
        _contacts.BeginStep(Joints);
        _vehicles.Clear();
        foreach (RigidBody body in _moving)
        {
            body.BeginStep(step);
            if (body is { Wheels: { } wheels, IsKinematic: false })
            {
                wheels.BeginStep(Queries.Layers);
                _vehicles.Add(wheels);
            }
        }
    }

    private void SubStep(float time)
    {
        foreach (Joint joint in Joints)
            joint.ApplySpring(time);
        SolveWheels(time);
        foreach (RigidBody body in _moving)
            body.ApplyForces(time);

        bool useThreads = UseThreads ?? Solver.RigidBodies.ActiveCount >= BodiesForThreads;
        _contacts.BeginSubStep();
        Solver.Step(time, useThreads);
        foreach (RigidBody body in _moving)
        {
            body.IntegrateUnsolved(time, Gravity);
            if (body.Detection == CollisionDetection.Swept)
                body.PreventTunnelling(Queries);
        }

        foreach (Joint joint in Joints)
        {
            if (joint.HasBroken(time) && !_broken.Contains(joint))
                _broken.Add(joint);
        }
    }

    private void SolveWheels(float time)
    {
        foreach (WheelSet wheels in _vehicles)
            wheels.UpdateGroundVelocities();

        var job = new WheelJob(_vehicles, Queries, time, Gravity);
        if (UseThreads ?? _vehicles.Count >= 2 * VehiclesPerJob)
            Jobs.Complete(Jobs.Schedule(job, _vehicles.Count, VehiclesPerJob));
        else
            job.Execute(0, _vehicles.Count);

        // Apply the reactions after the job and in the order of the vehicles: the sums must not depend on which thread was faster.
        foreach (WheelSet wheels in _vehicles)
            wheels.ApplyReactionImpulses();
    }

    private void EndStep()
    {
        foreach (RigidBody body in _moving)
        {
            body.ClearForces();
            body.EndStep();
        }

        MarkSynced();
    }

    /// <summary>Whether a player would notice that a body moves in whole steps.</summary>
    private bool IsWatched(RigidBody body)
    {
        float distance = body.LastStepDistance;
        if (distance > MaxUnseenDistance)
            return true;

        foreach (InterpolationViewer onlooker in _viewers)
        {
            if (onlooker.CanSeeMotion(body.Position, distance))
                return true;
        }

        return false;
    }

    private void RemoveBrokenJoints()
    {
        foreach (Joint joint in _broken)
            joint.Remove();
        _broken.Clear();
    }

    private void ApplyExternalMoves()
    {
        foreach (RigidBody body in _moving)
            body.DetectExternalMove();
        foreach (RigidBody body in _moving)
            body.ApplyExternalMove();
    }

    private void MarkSynced()
    {
        foreach (RigidBody body in _moving)
            body.MarkSynced();
    }

    private void SortBodies()
    {
        foreach (RigidBody body in _moving)
        {
            int depth = 0;
            for (Transform? above = body.Transform.Parent; above is not null; above = above.Parent)
                depth++;
            _isOrderStale |= depth != body.Depth;
            body.Depth = depth;
        }

        if (_isOrderStale)
            _moving.Sort(static (a, b) => a.Depth != b.Depth ? a.Depth.CompareTo(b.Depth) : a.Id.CompareTo(b.Id));
        _isOrderStale = false;
    }

    /// <summary>
    /// Called when ground appeared, disappeared or changed. Clears the contacts there, since they outlive their ground: crates that were
    /// only woken would go on lying on a house that is no longer there.
    /// </summary>
    private void WakeAround(Bounds changed)
    {
        foreach (RigidBody body in _moving)
        {
            if (body.ContactBounds.Overlaps(changed))
                body.ForgetContacts();
        }
    }

    private readonly struct WheelJob(List<WheelSet> vehicles, QueryScene queries, float time, Vector3 gravity) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            for (int i = start; i < end; i++)
                vehicles[i].Solve(queries, time, gravity);
        }
    }
}
