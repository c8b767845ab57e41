namespace Vantrel.Engine;

/// <summary>
/// A recorded movement of a node tree: where its nodes stand at each moment, how far blend shapes are
/// open, and what else happens on the way.
/// </summary>
public sealed class AnimationClip : EngineObject
{
    public AnimationClip(string name, float length)
    {
        Name = name;
        Length = length;
    }

    /// <summary>In seconds.</summary>
    public float Length { get; }

    /// <summary>Whether the clip starts again at its end, unless the player says otherwise.</summary>
    public bool Loops { get; init; }

    public NodeTrack[] Nodes { get; init; } = [];
    public ShapeTrack[] Shapes { get; init; } = [];

    /// <summary>Sorted by time.</summary>
    public ClipEvent[] Events { get; init; } = [];
}

/// <summary>The movement of one node. Without keys, the position, rotation or scale stays as the model has it.</summary>
public sealed class NodeTrack(string path)
{
    /// <summary>Names from the animated object down to the node, "Hips/Spine"; empty for the object itself.</summary>
    public string Path { get; } = path;

    internal ReadOnlySpan<char> NodeName => Path.AsSpan(Path.LastIndexOf('/') + 1);

    public Keyframes<Vector3>? Position { get; init; }
    public Keyframes<Quaternion>? Rotation { get; init; }
    public Keyframes<Vector3>? Scale { get; init; }
}

/// <summary>The weight of one blend shape of the mesh on a node, 0 closed to 1 fully open.</summary>
public sealed class ShapeTrack(string path, int shape, Keyframes<float> weight)
{
    /// <inheritdoc cref="NodeTrack.Path"/>
    public string Path { get; } = path;

    /// <summary>Number of the shape in its mesh, from 0.</summary>
    public int Shape { get; } = shape;

    public Keyframes<float> Weight { get; } = weight;
}

/// <summary>Something that happens at a moment of a clip, such as a foot that touches the ground.</summary>
public readonly record struct ClipEvent(float Time, string Name);
