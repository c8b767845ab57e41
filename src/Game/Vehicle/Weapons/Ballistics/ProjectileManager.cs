namespace Vantrel.Core;

/// <summary>The trajectory of one kind of shell from a level barrel.</summary>
public sealed class ProjectileManager
{
    public float Velocity { get; set; } = 300;
    public float Gravity { get; set; } = 9.8f;
    public float Drag { get; set; }

    /// <summary>Rotates a point about the right axis, then about the up axis. In degrees.</summary>
    public static Vector3 ProcessedXY(Vector3 p, float angle, float dir) => Vector3.Transform(p, Turn.Euler(angle, dir, 0));

    /// <summary>The angle between a direction and a plane, in degrees.</summary>
    public static float FireAngle(Vector3 direction, Vector3 normal) => 90 - Turn.Between(direction, normal);

    public void Load(BulletData shell) => (Velocity, Gravity, Drag) = (shell.velocity, shell.GetGravityDamper(), shell.GetDrag());

    /// <summary>Horizontal distance and drop after t seconds.</summary>
    public Vector2 XY(float t) => BallisticSolver.XY(t, Gravity, Velocity, Drag);

    /// <summary>Flight time in seconds to a distance in metres.</summary>
    public float x2t(float x) => BallisticSolver.TimeAtDistance(x, Velocity, Drag);
}
