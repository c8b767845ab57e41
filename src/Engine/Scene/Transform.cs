namespace Vantrel.Engine;

/// <summary>
/// Position, rotation and scale of a scene object. Local values are relative to the parent, and are stored; world values are calculated
/// when they are read.
/// </summary>
[LuaApi]
public sealed class Transform
{
    private static readonly List<Transform> NoChildren = [];

    private List<Transform> _children = NoChildren;
    private Transform? _parent;
    private Vector3 _localPosition;
    private Quaternion _localRotation = Quaternion.Identity;
    private Vector3 _localScale = Vector3.One;
    private Matrix4x4 _matrix;
    private Quaternion _rotation;
    private int _version;
    // Whether the world pose must be computed anew. All transforms below a stale one are stale as well, so moving it again before
    // the next read is cheap.
    private bool _isStale = true;

    /// <summary>Number of children that are not stale. A vehicle has dozens, and most of their poses are never read.</summary>
    private int _freshChildren;

    internal Transform(SceneObject owner) => Object = owner;

    public SceneObject Object { get; }

    /// <summary>
    /// Raised when the world pose changes, and not again until it has been read. Code that follows thousands of objects need not check
    /// those that stand still.
    /// </summary>
    internal event Action? Moved;

    /// <summary>The rigid group that this object is a part of.</summary>
    internal IRigidGroup? RigidGroup { get; set; }

    /// <summary>
    /// A number that changes whenever the pose in the world does. Store it with anything that you calculate from the pose, and calculate
    /// that again when the number has changed.
    /// </summary>
    public int Version
    {
        get { Refresh(); return _version; }
    }

    [NotForLua]
    public Transform? Parent
    {
        get => _parent;
        set => SetParent(value);
    }

    public IReadOnlyList<Transform> Children => _children;

    /// <summary>
    /// The children, for walks through whole trees: a loop over <see cref="Children"/> allocates enumerators.
    /// </summary>
    internal List<Transform> ChildList => _children;
    public int ChildCount => _children.Count;

    public Vector3 LocalPosition
    {
        get => _localPosition;
        set => SetLocalPose(value, _localRotation);
    }

    public Quaternion LocalRotation
    {
        get => _localRotation;
        set => SetLocalPose(_localPosition, value);
    }

    public Vector3 LocalScale
    {
        get => _localScale;
        set
        {
            Object.ThrowIfClosed();
            if (value == _localScale)
                return;

            RigidGroup?.Detach(this);
            _localScale = value;
            MakeStale();
        }
    }

    /// <summary>Local rotation about X, Y and Z in degrees; see <see cref="Turn.Euler(Vector3)"/>.</summary>
    public Vector3 LocalAngles
    {
        get => Turn.Angles(_localRotation);
        set => LocalRotation = Turn.Euler(value);
    }

    public Vector3 Position
    {
        get => Matrix.Translation;
        set => LocalPosition = Parent is null ? value : Parent.ToLocal(value);
    }

    public Quaternion Rotation
    {
        get { Refresh(); return _rotation; }
        set => LocalRotation = Parent is null ? value : Parent.TurnToLocal(value);
    }

    /// <summary>Matrix from the object's own space to that of its parent.</summary>
    internal Matrix4x4 LocalMatrix
    {
        get
        {
            Matrix4x4 local = Matrix4x4.CreateFromQuaternion(_localRotation);
            local.M11 *= _localScale.X; local.M12 *= _localScale.X; local.M13 *= _localScale.X;
            local.M21 *= _localScale.Y; local.M22 *= _localScale.Y; local.M23 *= _localScale.Y;
            local.M31 *= _localScale.Z; local.M32 *= _localScale.Z; local.M33 *= _localScale.Z;
            local.Translation = _localPosition;
            return local;
        }
    }

    /// <summary>Scale in the world, along the object's own axes.</summary>
    public Vector3 Scale
    {
        get
        {
            ref readonly Matrix4x4 m = ref Matrix;
            return new Vector3(
                new Vector3(m.M11, m.M12, m.M13).Length(),
                new Vector3(m.M21, m.M22, m.M23).Length(),
                new Vector3(m.M31, m.M32, m.M33).Length());
        }
    }

    /// <summary>Matrix from the object's local space to the world, for row vectors: <c>Vector3.Transform(local, Matrix)</c>.</summary>
    [NotForLua]
    public ref readonly Matrix4x4 Matrix
    {
        get { Refresh(); return ref _matrix; }
    }

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Transform Root
    {
        get
        {
            Transform top = this;
            while (top.Parent is { } above)
                top = above;
            return top;
        }
    }

    public Vector3 ToWorld(Vector3 localPoint) => Vector3.Transform(localPoint, Matrix);

    public Vector3 ToLocal(Vector3 worldPoint) =>
        Matrix4x4.Invert(Matrix, out Matrix4x4 inverse) ? Vector3.Transform(worldPoint, inverse) : Vector3.Zero;

    /// <summary>Converts a direction from the object's axes to those of the world. Its length stays the same.</summary>
    public Vector3 DirectionToWorld(Vector3 local) => Vector3.Transform(local, Rotation);

    public Vector3 DirectionToLocal(Vector3 world) => Vector3.Transform(world, Quaternion.Conjugate(Rotation));

    public void SetPose(Vector3 position, Quaternion rotation)
    {
        if (Parent is null)
            SetLocalPose(position, rotation);
        else
            SetLocalPose(Parent.ToLocal(position), Parent.TurnToLocal(rotation));
    }

    public void SetLocalPose(Vector3 position, Quaternion rotation)
    {
        Object.ThrowIfClosed();
        if (position == _localPosition && rotation == _localRotation)
            return;

        RigidGroup?.Detach(this);
        _localPosition = position;
        _localRotation = rotation;
        MakeStale();
    }

    public void LookAt(Vector3 worldPoint, Vector3? up = null) => Rotation = Turn.Look(worldPoint - Position, up);

    /// <summary>Makes another object the parent of this one, or none for null. The children of this object come along.</summary>
    [NotForLua]
    public void SetParent(Transform? parent, bool keepWorldPose = true)
    {
        if (parent == Parent)
            return;

        Object.ThrowIfClosed();
        parent?.Object.ThrowIfClosed();
        if (parent is not null && parent.IsBelow(this))
            throw new ArgumentException($"'{Object.Name}' cannot hang below itself.");
        if (parent is { Object.InScene: false } && Object.InScene)
            throw new ArgumentException($"'{Object.Name}' is in the scene and cannot become part of the template '{parent.Root.Object.Name}'. Put a copy there.");

        Object.Host.OnParentChanging(this);
        if (keepWorldPose)
            LinkInPlace(parent);
        else
            Link(parent);
        Object.Host.OnParentChanged(this);
    }

    /// <summary>Finds an object below this one by its path of names, such as "Turret/Gun" for one two levels down.</summary>
    public Transform? Find(string path)
    {
        Transform? at = this;
        foreach (Range part in path.AsSpan().Split('/'))
        {
            at = at.ChildNamed(path.AsSpan()[part]);
            if (at is null)
                return null;
        }

        return at;
    }

    /// <summary>Whether this is the other object, or an object anywhere below it.</summary>
    public bool IsBelow(Transform other)
    {
        for (Transform? at = this; at is not null; at = at.Parent)
        {
            if (at == other)
                return true;
        }

        return false;
    }

    /// <summary>Copies the local pose. Only for a new copy, because no other code learns of the change.</summary>
    internal void CopyLocal(Transform source)
    {
        _localPosition = source._localPosition;
        _localRotation = source._localRotation;
        _localScale = source._localScale;
        if (source.ChildCount > 0)
            _children = new List<Transform>(source.ChildCount);
    }

    /// <summary>Changes the parent and keeps the local pose; <see cref="SceneHost"/> does the rest.</summary>
    internal void Link(Transform? parent)
    {
        RigidGroup?.Detach(this);
        MakeStale();
        Unlink();
        _parent = parent;
        parent?.Take(this);
    }

    /// <summary>Detaches the transform from its parent for good. Later reads return the last pose.</summary>
    internal void Leave()
    {
        Refresh();
        Unlink();
        _parent = null;
    }

    private void Take(Transform child)
    {
        if (_children == NoChildren)
            _children = [];
        _children.Add(child);
    }

    private void Unlink()
    {
        // Search from the end, since the youngest children leave most often.
        if (_parent is null)
            return;

        _parent._children.RemoveAt(_parent._children.LastIndexOf(this));
        _parent._freshChildren -= _isStale ? 0 : 1;
    }

    private Transform? ChildNamed(ReadOnlySpan<char> name)
    {
        foreach (Transform child in _children)
        {
            if (name.SequenceEqual(child.Object.Name))
                return child;
        }

        return null;
    }

    /// <summary>Changes the parent, and keeps the looks of the object as far as possible: position, size and mirroring.</summary>
    private void LinkInPlace(Transform? parent)
    {
        Vector3 position = Position;
        Quaternion rotation = Rotation;
        Vector3 scale = Scale, mirrored = Mirrored, mirroredBefore = Parent?.Mirrored ?? Vector3.One, mirroredAbove = parent?.Mirrored ?? Vector3.One;
        Matrix4x4 seen = Matrix;

        Link(parent);
        Vector3 above = parent?.Scale ?? Vector3.One;
        _localScale = new Vector3(Ratio(scale.X, above.X), Ratio(scale.Y, above.Y), Ratio(scale.Z, above.Z)) * mirrored * mirroredAbove;
        SetPose(position, rotation);
        if (mirroredBefore != Vector3.One || mirroredAbove != Vector3.One)
            TurnAs(seen);

        static float Ratio(float size, float parentSize) => parentSize == 0 ? size : size / parentSize;
    }

    /// <summary>Below a mirrored parent rotations do not add up, so the rotation is computed from the old world matrix.</summary>
    private void TurnAs(in Matrix4x4 seen)
    {
        if (_localScale.X * _localScale.Y * _localScale.Z != 0 && Matrix4x4.Invert(Parent?.Matrix ?? Matrix4x4.Identity, out Matrix4x4 toParent))
            LocalRotation = Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(Matrix4x4.CreateScale(Vector3.One / _localScale) * seen * toParent));
    }

    /// <summary>-1 along each axis on which the object is mirrored. Mirrored twice is not mirrored.</summary>
    private Vector3 Mirrored
    {
        get
        {
            Vector3 signs = Vector3.One;
            for (Transform? at = this; at is not null; at = at.Parent)
                signs *= Vector3.CopySign(Vector3.One, at._localScale);
            return signs;
        }
    }

    private Quaternion TurnToLocal(Quaternion world) => Quaternion.Normalize(Quaternion.Conjugate(Rotation) * world);

    private void MakeStale()
    {
        if (_isStale)
            return;

        _isStale = true;
        _version++;
        if (_parent is not null)
            _parent._freshChildren--;
        Moved?.Invoke();
        for (int i = 0; _freshChildren > 0 && i < _children.Count; i++)
            _children[i].MakeStale();
    }

    private void Refresh()
    {
        if (!_isStale)
            return;

        Object.CheckThread();
        if (_parent is { } parent)
        {
            _matrix = LocalMatrix * parent.Matrix;
            _rotation = parent._rotation * _localRotation;
            parent._freshChildren++;
        }
        else
        {
            _matrix = LocalMatrix;
            _rotation = _localRotation;
        }

        _isStale = false;
    }
}
