namespace Vantrel.Protocol;

/// <summary>
/// Limits for numbers from outside: in messages, designs, maps and recordings. They are far above all numbers that the game itself produces, and
/// far below those with which its calculations would fail.
/// </summary>
public static class Plausible
{
    /// <summary>Largest coordinate of a position, in metres. Also the limit for speeds and directions, which are far smaller.</summary>
    public const float Furthest = 50_000;

    /// <summary>Hit points that a single hit may cost. The heaviest bombs take some thousand.</summary>
    private const int MaxDamage = 100_000;

    public static bool IsPosition(float x, float y, float z) => MathF.Abs(x) <= Furthest && MathF.Abs(y) <= Furthest && MathF.Abs(z) <= Furthest;

    public static bool IsPosition(Network.Battle.Vector3? place) => place is not null && IsPosition(place.X, place.Y, place.Z);

    /// <summary>Whether the quaternion's length is roughly 1; otherwise it describes no rotation.</summary>
    public static bool IsRotation(Network.Battle.Quaternion? turn) => turn is not null && Network.Battle.Quaternion.Dot(turn, turn) is > 0.5f and < 2;

    public static bool IsPose(Network.Battle.Vector3? place, Network.Battle.Quaternion? turn) => IsPosition(place) && IsRotation(turn);

    public static bool IsPose(Network.Battle.Transform? pose) => IsPose(pose?.Position, pose?.Rotation);

    public static bool IsDamage(int hitPoints) => hitPoints is >= 0 and <= MaxDamage;
}
