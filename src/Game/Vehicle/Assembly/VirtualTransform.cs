namespace Vantrel.Core;

/// <summary>A pose relative to a part of a unit, without a scene object of its own.</summary>
public readonly struct VirtualTransform
{
    private readonly Quaternion _localRotation;
    private readonly Vector3 _localPosition;
    private readonly Transform? _parent;

    /// <summary>Stores the current pose of <paramref name="source"/> in its parent. Later moves of the source itself have no effect.</summary>
    public VirtualTransform(Transform source)
    {
        _parent = source.Parent;
        _localRotation = source.LocalRotation;
        _localPosition = source.LocalPosition;
    }

    public VirtualTransform(Transform parent, Vector3 localPosition) : this(parent, localPosition, Quaternion.Identity) { }

    private VirtualTransform(Transform parent, Vector3 localPosition, Quaternion localRotation)
    {
        _parent = parent;
        _localPosition = localPosition;
        _localRotation = localRotation;
    }

    public Quaternion rotation => _parent is null ? _localRotation : _parent.Rotation * _localRotation;
    public Quaternion localRotation => _localRotation;
    public Vector3 position => _parent?.ToWorld(_localPosition) ?? _localPosition;
    public Vector3 forward => Vector3.Transform(Vector3.UnitZ, rotation);
    public Vector3 up => Vector3.Transform(Vector3.UnitY, rotation);

    /// <summary>The pose of the transform itself.</summary>
    public static implicit operator VirtualTransform(Transform transform) => new(transform, Vector3.Zero, Quaternion.Identity);
}

/// <summary>A free pose set by its owner: the eye of a unit, along which its missiles are guided.</summary>
public sealed class MutableVirtualTransform
{
    public Vector3 position;
    public Quaternion rotation = Quaternion.Identity;

    public Vector3 forward => Vector3.Transform(Vector3.UnitZ, rotation);
    public Vector3 up => Vector3.Transform(Vector3.UnitY, rotation);

    public void SetPositionAndRotation(Vector3 newPosition, Quaternion newRotation)
    {
        position = newPosition;
        rotation = newRotation;
    }
}
