namespace Vantrel.Core;

/// <summary>Motion of an aircraft relative to the air. Angles are in radians.</summary>
/// <param name="Speed">In metres per second.</param>
/// <param name="AngleOfAttack">Positive when the air comes from below.</param>
/// <param name="Sideslip">Positive when it comes from the right.</param>
/// <param name="Bank">To either side, from 0 to π/2.</param>
/// <param name="PitchRate">Positive while the nose rises.</param>
/// <param name="YawRate">Positive while the nose turns to the right.</param>
/// <param name="RollRate">Positive while the right wing rises.</param>
public readonly record struct Airflow(float Speed, float AngleOfAttack, float Sideslip, float Bank, float PitchRate, float YawRate, float RollRate)
{
    public static Airflow Of(RigidBody body)
    {
        Quaternion toBody = Quaternion.Conjugate(body.Rotation);
        Vector3 direction = Vector3.Transform(VectorMath.NormalizeOrZero(body.Velocity), toBody);
        Vector3 turning = Vector3.Transform(body.AngularVelocity, toBody);
        float wingRise = Vector3.Transform(Vector3.UnitY, toBody).X;
        return new Airflow(body.Velocity.Length(), Asin(-direction.Y), Asin(direction.X), MathF.Abs(Asin(wingRise)), -turning.X, turning.Y, turning.Z);
    }

    /// <summary>Clamps sines to the range from -1 to 1.</summary>
    internal static float Asin(float sine) => MathF.Asin(Math.Clamp(sine, -1, 1));
}
