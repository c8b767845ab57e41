namespace Vantrel.Core;

/// <summary>
/// PID controller with anti-windup by conditional integration, and a filtered derivative. Used by suspensions, autopilots and bots.
/// </summary>
public sealed class PIDController
{
    private const float DefaultTimeStep = 0.016f;

    public float gain_P;
    public float gain_I;
    public float gain_D;
    public float outputMin = float.NegativeInfinity;
    public float outputMax = float.PositiveInfinity;
    public float integralMin = -100;
    public float integralMax = 100;

    /// <summary>Smoothing of the derivative, from 0 to 1: the weight of its previous value.</summary>
    public float dFilter;

    private float _errPrev;
    private float _dPrev;
    private float _integral;
    private bool _lastOutputClamped;

    public float GetFactorFromPIDController(float deltaTime, Vector3 gains, float error) =>
        GetFactorFromPIDController(deltaTime, gains.X, gains.Y, gains.Z, error);

    public float GetFactorFromPIDController(float deltaTime, float gain_P, float gain_I, float gain_D, float error)
    {
        (this.gain_P, this.gain_I, this.gain_D) = (gain_P, gain_I, gain_D);
        return GetFactorFromPIDController(deltaTime, error);
    }

    public float GetFactorFromPIDController(float deltaTime, float error) => CalculatePIDOutput(deltaTime, error);

    /// <summary>Calculates one step with the current gains.</summary>
    public float CalculatePIDOutput(float deltaTime, float error)
    {
        if (!(deltaTime > 0 && float.IsFinite(deltaTime)))
            deltaTime = DefaultTimeStep;

        // Anti-windup: while the output is at its limit, the integral must not grow further, or the output takes long to return.
        bool grows = _integral >= 0 ? error >= 0 : error <= 0;
        if (!(_lastOutputClamped && grows))
            _integral = Math.Clamp(_integral + deltaTime * error, integralMin, integralMax);

        float change = (error - _errPrev) / deltaTime;
        if (dFilter > 0)
            change += Math.Min(dFilter, 1) * (_dPrev - change);

        float wanted = gain_P * error + gain_I * _integral + gain_D * change;
        float output = Math.Clamp(wanted, outputMin, outputMax);
        _dPrev = change;
        _errPrev = error;
        _lastOutputClamped = MathF.Abs(wanted - output) > 1e-6f * MathF.Max(MathF.Abs(wanted), MathF.Abs(output));
        return output;
    }

    /// <summary>Forgets all previous errors, for a new start. Gains and limits stay.</summary>
    public void ResetAll()
    {
        _errPrev = 0;
        _dPrev = 0;
        _integral = 0;
        _lastOutputClamped = false;
    }

    public void ResetIntegral() => _integral = 0;
}
