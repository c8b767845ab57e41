namespace Vantrel.Engine;

/// <summary>
/// Where a scene object stands. Local values are kept; world values are computed when someone reads them.
/// </summary>
public sealed class Transform
{
    private readonly List<Transform> _children = [];
    private Transform? _parent;
    private Vector3 _localPosition;
    private Quaternion _localRotation = Quaternion.Identity;
    private Vector3 _localScale = Vector3.One;
    private Matrix4x4 _matrix = Matrix4x4.Identity;
    private Quaternion _rotation = Quaternion.Identity;
    // A stale transform has only stale ones below it, so moving one twice before anybody looks costs nothing.
    private bool _stale;

    internal Transform(SceneObject owner) => Object = owner;

    public SceneObject Object { get; }

    /// <summary>
    /// Changes whenever the world pose may have changed. Keep it together with a world value that you read:
    /// while the number stays the same, so does the value.
    /// </summary>
    public int Version { get; private set; }

    public Transform? Parent
    {
        get => _parent;
        set => SetParent(value);
    }

    public IReadOnlyList<Transform> Children => _children;
    public int ChildCount => _children.Count;

    public Vector3 LocalPosition
    {
        get => _localPosition;
        set { _localPosition = value; Moved(); }
    }

    public Quaternion LocalRotation
    {
        get => _localRotation;
        set { _localRotation = value; Moved(); }
    }

    public Vector3 LocalScale
    {
        get => _localScale;
        set { _localScale = value; Moved(); }
    }

    /// <summary>Local turn about X, Y and Z in degrees; see <see cref="Turn.Euler(Vector3)"/>.</summary>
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
        set => LocalRotation = Parent is null ? value : Quaternion.Normalize(Quaternion.Conjugate(Parent.Rotation) * value);
    }

    /// <summary>The size along its own axes that it shows in the world.</summary>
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

    /// <summary>From local to world, for row vectors: <c>Vector3.Transform(local, Matrix)</c>.</summary>
    public ref readonly Matrix4x4 Matrix
    {
        get { Refresh(); return ref _matrix; }
    }

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Vector3 ToWorld(Vector3 localPoint) => Vector3.Transform(localPoint, Matrix);

    public Vector3 ToLocal(Vector3 worldPoint) =>
        Matrix4x4.Invert(Matrix, out Matrix4x4 inverse) ? Vector3.Transform(worldPoint, inverse) : Vector3.Zero;

    /// <summary>Turns a direction into the world; its length stays as it is.</summary>
    public Vector3 DirectionToWorld(Vector3 local) => Vector3.Transform(local, Rotation);

    public Vector3 DirectionToLocal(Vector3 world) => Vector3.Transform(world, Quaternion.Conjugate(Rotation));

    public void SetPose(Vector3 position, Quaternion rotation)
    {
        if (Parent is null)
        {
            SetLocalPose(position, rotation);
            return;
        }

        Rotation = rotation;
        Position = position;
    }

    public void SetLocalPose(Vector3 position, Quaternion rotation)
    {
        _localPosition = position;
        _localRotation = rotation;
        Moved();
    }

    public void LookAt(Vector3 worldPoint, Vector3? up = null) => Rotation = Turn.Look(worldPoint - Position, up);

    /// <summary>Hangs this object below another one, or on top for null. Its children come along.</summary>
    public void SetParent(Transform? parent, bool keepWorldPose = true)
    {
        if (parent == Parent)
            return;

        Object.ThrowIfGone();
        for (Transform? above = parent; above is not null; above = above.Parent)
        {
            if (above == this)
                throw new ArgumentException($"'{Object.Name}' cannot hang below itself.");
        }

        Vector3 position = Position;
        Quaternion rotation = Rotation;
        Vector3 scale = Scale;

        Object.Host.Detach(Object);
        parent?.Object.ThrowIfGone();
        Link(parent);
        if (keepWorldPose)
        {
            Vector3 above = parent?.Scale ?? Vector3.One;
            _localScale = new Vector3(Ratio(scale.X, above.X), Ratio(scale.Y, above.Y), Ratio(scale.Z, above.Z));
            SetPose(position, rotation);
        }

        MakeStale();
        Object.Host.Attach(Object);

        static float Ratio(float size, float parentSize) => parentSize == 0 ? size : size / parentSize;
    }

    /// <summary>Finds an object below by names, "Turret/Gun" for one two levels down.</summary>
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

    public bool IsBelow(Transform other)
    {
        for (Transform? at = this; at is not null; at = at.Parent)
        {
            if (at == other)
                return true;
        }

        return false;
    }

    /// <summary>Its place among its brothers and sisters, which hooks and searches follow.</summary>
    public int SiblingIndex
    {
        get => Parent?._children.IndexOf(this) ?? 0;
        set
        {
            if (Parent is null)
                return;
            Parent._children.Remove(this);
            Parent._children.Insert(Math.Clamp(value, 0, Parent._children.Count), this);
        }
    }

    internal void Link(Transform? parent)
    {
        _parent?._children.Remove(this);
        _parent = parent;
        parent?._children.Add(this);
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

    private void Moved()
    {
        Object.ThrowIfGone();
        MakeStale();
    }

    private void MakeStale()
    {
        if (_stale)
            return;

        _stale = true;
        Version++;
        foreach (Transform child in _children)
            child.MakeStale();
    }

    private void Refresh()
    {
        if (!_stale)
            return;

        Matrix4x4 local = Matrix4x4.CreateFromQuaternion(_localRotation);
        local.M11 *= _localScale.X; local.M12 *= _localScale.X; local.M13 *= _localScale.X;
        local.M21 *= _localScale.Y; local.M22 *= _localScale.Y; local.M23 *= _localScale.Y;
        local.M31 *= _localScale.Z; local.M32 *= _localScale.Z; local.M33 *= _localScale.Z;
        local.Translation = _localPosition;

        if (Parent is { } parent)
        {
            _matrix = local * parent.Matrix;
            _rotation = parent._rotation * _localRotation;
        }
        else
        {
            _matrix = local;
            _rotation = _localRotation;
        }

        _stale = false;
    }
}
