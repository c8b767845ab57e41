using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Vantrel.Engine;

public sealed partial class RigidBody
{
    // All colliders of the body in order of creation, so that two runs build the same solver bodies.
    private readonly List<Collider> _colliders = [];

    /// <summary>Colliders that the solver can have a shape for.</summary>
    private readonly List<Collider> _candidates = [];
    private readonly List<SolverShape> _shapes = [];
    private Vector3 _center;
    private int _jointCount;
    private bool _isStale;
    private bool _isMassStale = true;

    /// <summary>The working wheels of this body.</summary>
    internal WheelSet? Wheels { get; private set; }

    /// <summary>Half the smallest side of the body's shapes, in metres.</summary>
    internal float InnerRadius { get; private set; }

    /// <summary>Box in which ground can touch or carry the body.</summary>
    internal Bounds ContactBounds
    {
        get
        {
            Bounds bounds = Bounds.Empty;
            foreach (SolverShape shape in _shapes)
                bounds = bounds.Union(new Bounds(shape.WorldBoundingBox.Min, shape.WorldBoundingBox.Max));
            return Wheels is null ? bounds.Grown(0.1f) : bounds.Grown(Wheels.Reach);
        }
    }

    /// <summary>Wakes the body and clears its contacts, so that they are detected anew.</summary>
    internal void ForgetContacts()
    {
        _solverBody?.SetActivationState(true);
        _solverBody?.ClearContactCache();
    }

    /// <summary>Makes a collider move with this body from now on.</summary>
    internal void AttachCollider(Collider collider)
    {
        int at = _colliders.FindIndex(c => c.Id > collider.Id);
        _colliders.Insert(at < 0 ? _colliders.Count : at, collider);
        ColliderChanged(collider);
    }

    internal void DetachCollider(Collider collider)
    {
        _colliders.Remove(collider);
        ColliderChanged(collider);
    }

    /// <summary>Must be called when one of the body's colliders was switched on or off, or has another form.</summary>
    internal void ColliderChanged(Collider collider)
    {
        // Ignore colliders that do not matter to the solver, since this runs for every plate that is switched on or off.
        if (FindShape(collider) is { } shape)
            shape.IsStale = _isStale = true;
        else if (collider is WheelCollider || SolverShape.HasForm(collider))
            _isStale = true;
    }

    internal void ChangeJointCount(int by)
    {
        _jointCount += by;
        _isStale = true;
        Refresh();
    }

    /// <summary>Updates the solver's shapes before each step: layers may have changed, and turrets may have turned.</summary>
    internal void RefreshForStep()
    {
        foreach (Collider collider in _candidates)
            _isStale |= SolverShape.IsPushing(collider) != (FindShape(collider) is not null);

        Refresh();
        foreach (SolverShape shape in _shapes)
            shape.Follow(this);
        if (_solverBody is not null)
            _solverBody.AffectedByGravity = UseGravity;

        HasContactHooks = false;
        foreach (SceneComponent component in Object.ComponentList)
            HasContactHooks |= component is ICollisionHooks;
    }

    /// <summary>Applies pending changes of colliders, joints and mass. Costs nothing without any.</summary>
    private void Refresh()
    {
        if (_world is null)
            return;

        if (_isStale)
        {
            _isStale = false;
            Wheels = WheelSet.Of(this, _colliders);
            _candidates.Clear();
            _candidates.AddRange(_colliders);
            _candidates.RemoveAll(static collider => !SolverShape.HasForm(collider));
            bool isSolid = _jointCount > 0 || Wheels is not null || _candidates.Exists(SolverShape.IsPushing);
            if (isSolid && _solverBody is null)
                CreateSolverBody();
            else if (!isSolid && _solverBody is not null)
                RemoveSolverBody();

            if (isSolid)
                RefreshShapes();
            _world.SetMoving(this, !IsFollowing);
        }

        if (_isMassStale && _solverBody is not null)
            RefreshMass();
    }

    private void CreateSolverBody()
    {
        _solverBody = _world!.Solver.CreateRigidBody();
        _solverBody.Tag = this;
        _solverBody.Damping = (0, 0);
        _solverBody.MotionType = _isKinematic ? MotionType.Kinematic : MotionType.Dynamic;
        _solverBody.AllowedMotion = AllowedMotion;
        _solverBody.Velocity = _velocity;
        _solverBody.AngularVelocity = _angularVelocity;
        _isMassStale = true;
        SyncSolverBody();
    }

    private void RemoveSolverBody()
    {
        if (_solverBody is null)
            return;

        if (!_isKinematic)
            (_velocity, _angularVelocity) = (_solverBody.Velocity, _solverBody.AngularVelocity);
        _world!.Solver.Remove(_solverBody);
        _solverBody = null;
        foreach (SolverShape shape in _shapes)
            _world.ReturnTriangleCache(shape.TriangleCache);
        _shapes.Clear();
    }

    private void RefreshShapes()
    {
        for (int i = _shapes.Count - 1; i >= 0; i--)
        {
            SolverShape shape = _shapes[i];
            if (!shape.IsStale && _candidates.Contains(shape.Collider) && SolverShape.IsPushing(shape.Collider))
                continue;

            _solverBody!.RemoveShape(shape, MassInertiaUpdateMode.Preserve);
            _shapes.RemoveAt(i);
            _world!.ReturnTriangleCache(shape.TriangleCache);
            _isMassStale = true;
        }

        foreach (Collider collider in _candidates)
        {
            if (!SolverShape.IsPushing(collider) || FindShape(collider) is not null || SolverShape.Create(collider, this) is not { } shape)
                continue;

            shape.TriangleCache = _world!.RentTriangleCache();
            _shapes.Add(shape);
            _solverBody!.AddShape(shape, MassInertiaUpdateMode.Preserve);
            _isMassStale = true;
        }
    }

    /// <summary>
    /// The calculated inertia is that of the shapes about their common centre, whatever centre of mass the game sets: a low centre keeps a
    /// vehicle upright but does not make it harder to turn.
    /// </summary>
    private void RefreshMass()
    {
        _isMassStale = false;
        var inertia = JSymmetricMatrix.Zero;
        var center = JVector.Zero;
        float volume = 0;
        InnerRadius = float.PositiveInfinity;
        foreach (SolverShape shape in _shapes)
        {
            shape.Place(Vector3.Zero);
            shape.CalculateMassInertia(out JSymmetricMatrix part, out JVector middle, out float size);
            inertia += part;
            center += middle * size;
            volume += size;
            InnerRadius = Math.Min(InnerRadius, shape.InnerRadius);
        }

        if (volume > 0)
        {
            center *= 1 / volume;
            inertia -= volume * (JSymmetricMatrix.Identity * center.LengthSquared() - JSymmetricMatrix.Outer(center));
            inertia *= _mass / volume;
        }

        Vector3 before = _center;
        _center = _centerOfMass ?? center;
        foreach (SolverShape shape in _shapes)
            shape.Place(_center);

        // If the shapes give no valid inertia, take that of a ball with a radius of half a metre.
        if (volume <= 0 || !JSymmetricMatrix.Inverse(inertia, out _))
            inertia = JSymmetricMatrix.Identity * (0.1f * _mass);
        if (_inertiaTensor is { } moments)
            inertia = JSymmetricMatrix.Zero with { M11 = moments.X, M22 = moments.Y, M33 = moments.Z };
        _solverBody!.SetMassInertia(inertia, _mass);
        if (_center != before)
            SyncSolverBody();
    }

    /// <summary>Layers that collide with the body's shapes, as a mask.</summary>
    private int LayersBelow(LayerMatrix layers)
    {
        int mask = 0;
        foreach (SolverShape shape in _shapes)
            mask |= (layers.GetMask(shape.Collider.Object.Layer) | shape.Collider.IncludeLayers) & ~shape.Collider.ExcludeLayers;
        return mask;
    }

    private SolverShape? FindShape(Collider collider)
    {
        foreach (SolverShape shape in _shapes)
        {
            if (shape.Collider == collider)
                return shape;
        }

        return null;
    }
}
