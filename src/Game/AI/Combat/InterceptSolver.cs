namespace Vantrel.Core;

/// <summary>Solves for the aim point against moving targets.</summary>
public static class InterceptSolver
{
    private const int Refinements = 3;
    private const float MaxFlightTime = 8;

    /// <summary>
    /// The aim point for a target with constant velocity: its lead by fixed-point iteration over the flight
    /// time, plus the drop of the shell.
    /// </summary>
    public static Vector3 AimPoint(Vector3 muzzle, BulletData shell, Vector3 target, Vector3 targetVelocity)
    {
        float seconds = 0;
        for (int i = 0; i < Refinements; i++)
            seconds = MathF.Min(BallisticSolver.TimeAtDistance(Vector3.Distance(muzzle, target + targetVelocity * seconds), shell.velocity, shell.GetDrag()), MaxFlightTime);

        // A shell moves once in the frame in which it is fired, so it is one step early.
        return target + targetVelocity * MathF.Max(seconds - BulletManager.DeltaTime, 0) + Vector3.UnitY * (shell.GetGravityDamper() * seconds * seconds / 2);
    }
}
