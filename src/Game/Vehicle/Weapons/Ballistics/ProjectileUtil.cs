namespace Vantrel.Core;

public static class ProjectileUtil
{
    /// <summary>Where a shell is that left the origin with a velocity some seconds ago.</summary>
    public static Vector3 Pos(float t, float g, Vector3 v, float drag) => BallisticSolver.Position(t, g, v, drag);
}
