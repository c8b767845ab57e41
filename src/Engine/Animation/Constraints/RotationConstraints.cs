namespace Vantrel.Engine;

[Flags]
public enum RigAxes { None = 0, X = 1, Y = 2, Z = 4, All = X | Y | Z }

/// <summary>What a constraint follows, and how strongly. Weights that add up to more than 1 are normalised.</summary>
public readonly record struct RigSource(Transform Transform, float Weight);

/// <summary>Rotates one node by the weighted mean of several sources.</summary>
public abstract class RotationConstraint : RigConstraint
{
    public Transform? Constrained;

    /// <summary>Axes about which the node turns. Its angles about the other axes stay.</summary>
    public RigAxes Axes = RigAxes.All;

    public List<RigSource> Sources { get; } = [];

    internal override IEnumerable<Transform?> Turned => [Constrained];

    internal override void Apply(float weight)
    {
        if (Constrained is not { Object.IsGone: false } node)
            return;

        Quaternion sum = default;
        float total = 0;
        foreach (RigSource source in Sources)
        {
            Quaternion asked = ComputeRotation(node, source.Transform);
            sum += asked * (asked.W < 0 ? -source.Weight : source.Weight);
            total += source.Weight;
        }

        if (total <= 0)
            return;

        Quaternion now = node.LocalRotation, wanted = now * Quaternion.Slerp(Quaternion.Identity, Quaternion.Normalize(sum), MathF.Min(total, 1));
        if (Axes != RigAxes.All)
        {
            Vector3 kept = Turn.Angles(now), angles = Turn.Angles(wanted);
            wanted = Turn.Euler(Has(RigAxes.X) ? angles.X : kept.X, Has(RigAxes.Y) ? angles.Y : kept.Y, Has(RigAxes.Z) ? angles.Z : kept.Z);
        }

        node.LocalRotation = Quaternion.Normalize(Quaternion.Slerp(now, wanted, weight));
    }

    /// <summary>Local rotation that one source alone would add to the node.</summary>
    private protected abstract Quaternion ComputeRotation(Transform node, Transform source);

    private bool Has(RigAxes axis) => (Axes & axis) != 0;
}

/// <summary>Points an axis of a node at its sources, by the shortest way: the roll about that axis stays as the pose has it.</summary>
public sealed class MultiAimConstraint : RotationConstraint
{
    public Vector3 AimAxis = Vector3.UnitZ;

    /// <summary>Axis about which the node turns if a source is right behind it.</summary>
    public Vector3 UpAxis = Vector3.UnitY;

    /// <summary>Largest rotation, in degrees.</summary>
    public float Limit = 180;

    private protected override Quaternion ComputeRotation(Transform node, Transform source)
    {
        Vector3 direction = node.DirectionToLocal(source.Position - node.Position), across = Vector3.Cross(AimAxis, direction);
        float degrees = MathF.Atan2(across.Length(), Vector3.Dot(AimAxis, direction)) * Turn.ToDegrees;
        return Turn.About(across.LengthSquared() > 1e-12f ? across : UpAxis, MathF.Min(degrees, Limit));
    }
}

/// <summary>Gives a node the world rotation of its sources.</summary>
public sealed class MultiRotationConstraint : RotationConstraint
{
    /// <summary>Rotation of the node relative to a source.</summary>
    public Quaternion Offset = Quaternion.Identity;

    private protected override Quaternion ComputeRotation(Transform node, Transform source) => Quaternion.Conjugate(node.Rotation) * source.Rotation * Offset;
}
