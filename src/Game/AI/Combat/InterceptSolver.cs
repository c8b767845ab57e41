namespace Vantrel.Core;

/// <summary>How bots shoot at what flies.</summary>
public static class InterceptSolver
{
    private const int Refinements = 3;
    private const float MaxFlightTime = 8;

    /// <summary>Where to point a gun so that its shell meets a target that keeps its course: ahead of that, and above it by the drop.</summary>
    public static Vector3 AimPoint(Vector3 muzzle, BulletData shell, Vector3 target, Vector3 targetVelocity)
    {
        float seconds = 0;
        for (int i = 0; i < Refinements; i++)
            seconds = MathF.Min(BallisticSolver.TimeAtDistance(Vector3.Distance(muzzle, target + targetVelocity * seconds), shell.velocity, shell.GetDrag()), MaxFlightTime);

        // A shell makes its first move as it is fired, and so is a move early.
        return target + targetVelocity * MathF.Max(seconds - BulletManager.DeltaTime, 0) + Vector3.UnitY * (shell.GetGravityDamper() * seconds * seconds / 2);
    }
}
