namespace Vantrel.Core;

public static class ProjectileUtil
{
    /// <summary>The position of a shell t seconds after it left the origin with velocity v.</summary>
    public static Vector3 Pos(float t, float g, Vector3 v, float drag) => BallisticSolver.Position(t, g, v, drag);
}
