namespace Vantrel.Engine;

/// <summary>
/// Colliders that move as one rigid part: the plates of a hull, of a turret, of a gun. Their BVH lies in the part's own space, so a moving
/// vehicle costs one matrix for each part, and a plate gets its world pose only when it is needed. An object that begins to move
/// against the rest becomes a part of its own.
/// </summary>
internal sealed class MovingPart : IRigidGroup, ITreeItem
{
    /// <summary>Tolerance in metres for rounding between world and part.</summary>
    private const float Room = 0.01f;

    private readonly QueryScene _queries;
    private readonly Lock _gate = new();

    // These matrices are those of the last update, like the poses that queries see.
    private Matrix4x4 _rootMatrix;
    private Matrix4x4? _interpolatedToSimulated;
    private Matrix4x4 _toWorld = Matrix4x4.Identity;
    private Matrix4x4 _toOwn = Matrix4x4.Identity;
    private (Vector3 Sizes, Vector3 Angles) _form;
    private int _layers;
    private int _layersSeenAt = -1;

    private MovingPart(QueryScene queries, Transform root)
    {
        _queries = queries;
        Root = root;
        root.RigidGroup = this;
        root.Moved += Follow;
    }

    /// <summary>Root object, which carries all colliders.</summary>
    public Transform Root { get; }

    public ColliderTree<Collider> Colliders { get; } = new();

    /// <summary>Changes with the part's world pose. Each collider remembers the version that its own pose belongs to.</summary>
    public int PoseVersion { get; private set; }

    /// <summary>Whether the root has moved since the last update.</summary>
    public bool HasMoved { get; set; }

    public int TreeItem { get; set; }

    /// <summary>The body that all colliders of the part belong to.</summary>
    private RigidBody? Body { get; set { field = value; BodyId = value?.Id ?? 0; } }

    /// <summary>Id of the body that carries the part; 0 without one.</summary>
    public int BodyId { get; private set; }

    /// <summary>Layers of the part's colliders, as a mask.</summary>
    public int Layers
    {
        get
        {
            // Jobs read this as well, so the version that makes the value valid is written last.
            int changes = _queries.Host.LayerChanges;
            if (Volatile.Read(ref _layersSeenAt) == changes)
                return _layers;

            int layers = 0;
            foreach (Collider? collider in Colliders.Entries)
                layers |= collider is null ? 0 : 1 << collider.Object.Layer;
            _layers = layers;
            Volatile.Write(ref _layersSeenAt, changes);
            return layers;
        }
    }

    /// <summary>Bounds in the world of all the part's colliders.</summary>
    public Bounds Box
    {
        get
        {
            Bounds box = Colliders.Boxes.Bounds.Transformed(_toWorld).Grown(Room);
            return float.IsFinite(box.Min.LengthSquared() + box.Max.LengthSquared()) ? box : default;
        }
    }

    /// <summary>Finds the part that a collider moves with, or creates it.</summary>
    public static MovingPart Of(Collider collider, QueryScene queries)
    {
        Transform top = collider.AttachedBody?.Transform ?? collider.Transform;
        Transform at = collider.Transform;
        while (at != top && !IsRoot(at))
            at = at.Parent!;

        // A body moves by itself, so it leaves the group that it was a part of.
        at.RigidGroup?.Detach(at);
        return at.RigidGroup as MovingPart ?? new MovingPart(queries, at) { HasMoved = true, Body = collider.AttachedBody };

        static bool IsRoot(Transform at) => at.RigidGroup is MovingPart part && part.Root == at;
    }

    /// <summary>Transforms a sweep into the part's own space.</summary>
    public SweptBox ToLocal(in SweptBox sweep) => sweep.ToLocal(_toWorld.Translation, _toOwn, Room);

    public void Add(Collider collider)
    {
        collider.Part = this;
        collider.Tree = Colliders;
        Body = collider.AttachedBody;
        _layersSeenAt = -1;
        for (Transform at = collider.Transform; at != Root; at = at.Parent!)
            at.RigidGroup = this;
        Colliders.Add(collider, BoxOf(collider));
        Colliders.Boxes.Refit();
    }

    public void Remove(Collider collider)
    {
        Colliders.Remove(collider);
        Colliders.Boxes.Refit();
        collider.Part = null;
        collider.Tree = null;
    }

    /// <summary>Updates the bounds of a collider that has changed.</summary>
    public void Update(Collider collider)
    {
        collider.PoseVersion = 0;
        Body = collider.AttachedBody;
        Colliders.Move(collider, BoxOf(collider));
        Colliders.Boxes.Refit();
    }

    /// <summary>Updates the part to the present pose of its root.</summary>
    /// <returns>False if the pose has not changed.</returns>
    public bool UpdatePose()
    {
        HasMoved = false;
        Matrix4x4 rootMatrix = Root.Matrix;
        Matrix4x4? drawnToSimulated = Body?.InterpolatedToSimulated;
        // Compare exactly, since interpolated bodies return to the same pose to the last digit.
        if (PoseVersion != 0 && rootMatrix == _rootMatrix && drawnToSimulated == _interpolatedToSimulated)
            return false;

        Place(rootMatrix, drawnToSimulated);
        var x = new Vector3(_toWorld.M11, _toWorld.M12, _toWorld.M13);
        var y = new Vector3(_toWorld.M21, _toWorld.M22, _toWorld.M23);
        var z = new Vector3(_toWorld.M31, _toWorld.M32, _toWorld.M33);
        var form = (new Vector3(x.Length(), y.Length(), z.Length()), new Vector3(Vector3.Dot(x, y), Vector3.Dot(y, z), Vector3.Dot(z, x)));
        float tolerance = 1e-4f * _form.Sizes.Length();
        if (Vector3.Distance(form.Item1, _form.Sizes) <= tolerance && Vector3.Distance(form.Item2, _form.Angles) <= tolerance * _form.Sizes.Length())
            return true;

        // Round colliders do not grow with the scale like the rest, so all bounds are computed anew.
        _form = form;
        foreach (Collider? collider in Colliders.Entries)
        {
            if (collider is not null)
                Colliders.Move(collider, BoxOf(collider));
        }

        Colliders.Boxes.Refit();
        return true;
    }

    /// <summary>Stops following the root. Must be called when the part's last collider is gone.</summary>
    public void Unregister()
    {
        Root.Moved -= Follow;
        if (Root.RigidGroup == this)
            Root.RigidGroup = null;
    }

    /// <summary>Splits an object and all below it off into a part of its own, which keeps its pose until its next update.</summary>
    public void Detach(Transform mover)
    {
        if (mover == Root)
            return;

        mover.RigidGroup = null;
        MovingPart? loose = null;
        for (int i = Colliders.Entries.Length - 1; i >= 0; i--)
        {
            if (Colliders.Entries[i] is not { } collider || !collider.Transform.IsBelow(mover))
                continue;

            if (loose is null)
            {
                _queries.CompleteBatches();
                loose = new MovingPart(_queries, mover);
                loose.Place(MatrixOf(mover), _interpolatedToSimulated);
            }

            bool knowsPlace = collider.PoseVersion == PoseVersion;
            Remove(collider);
            collider.PoseVersion = knowsPlace ? loose.PoseVersion : 0;
            loose.Add(collider);
        }

        if (loose is not null)
            _queries.Split(this, loose);
    }

    /// <summary>Computes the world pose of a collider. Jobs may call it as well.</summary>
    public void PlaceCollider(Collider collider)
    {
        lock (_gate)
        {
            if (collider.PoseVersion == PoseVersion)
                return;

            Matrix4x4 matrix = MatrixOf(collider.Transform);
            collider.Fit(_interpolatedToSimulated is { } back ? matrix * back : matrix);
            Volatile.Write(ref collider.PoseVersion, PoseVersion);
        }
    }

    private void Place(in Matrix4x4 rootMatrix, in Matrix4x4? drawnToSimulated)
    {
        _rootMatrix = rootMatrix;
        _interpolatedToSimulated = drawnToSimulated;
        _toWorld = drawnToSimulated is { } back ? rootMatrix * back : rootMatrix;
        if (!Matrix4x4.Invert(_toWorld, out _toOwn))
            _toOwn = Matrix4x4.Identity;   // the part is scaled to nothing, like all its colliders
        PoseVersion = _queries.NextStamp();
    }

    /// <summary>Exactly the object's matrix at the last update, since nothing between the object and the root has moved.</summary>
    private Matrix4x4 MatrixOf(Transform at) => at == Root ? _rootMatrix : at.LocalMatrix * MatrixOf(at.Parent!);

    private Bounds BoxOf(Collider collider)
    {
        ref readonly ColliderPose pose = ref collider.Pose;
        Bounds box = pose.Shape.Bounds.Transformed(pose.ToWorld * _toOwn);

        // A collider that is scaled to nothing may have no finite bounds, and must not hide the others.
        return float.IsFinite(box.Min.LengthSquared() + box.Max.LengthSquared()) ? box : default;
    }

    private void Follow() => _queries.Move(this);
}
