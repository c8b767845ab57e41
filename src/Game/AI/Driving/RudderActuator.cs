namespace Vantrel.Core;

/// <summary>Simulates the servo of a rudder: rate and angle limits, dead time, and a first-order lag.</summary>
public sealed class RudderActuator
{
    private readonly Queue<float> _delayQueue;
    private readonly float _deltaMax, _deltaRateMax, _lag, _dt;
    private float _deltaCmd, _deltaEff;

    /// <param name="deltaMaxDeg">Maximum angle to either side.</param>
    /// <param name="deltaRateMaxDeg">Maximum rate, in degrees per second.</param>
    /// <param name="lagSeconds">Time constant of the lag.</param>
    /// <param name="delaySeconds">Dead time; at least one step.</param>
    /// <param name="fixedDt">The length of a step.</param>
    public RudderActuator(float deltaMaxDeg, float deltaRateMaxDeg, float lagSeconds, float delaySeconds, float fixedDt)
    {
        (_deltaMax, _deltaRateMax) = (float.DegreesToRadians(deltaMaxDeg), float.DegreesToRadians(deltaRateMaxDeg));
        (_lag, _dt) = (MathF.Max(lagSeconds, 0.01f), MathF.Max(fixedDt, 0.001f));
        _delayQueue = new Queue<float>(new float[Math.Max(1, IntMath.Round(delaySeconds / _dt))]);
    }

    /// <summary>Takes the wanted angle, and returns the rudder's angle after this step. Both in radians.</summary>
    public float Step(float deltaRef)
    {
        float most = _deltaRateMax * _dt;
        _deltaCmd = Math.Clamp(Math.Clamp(deltaRef, _deltaCmd - most, _deltaCmd + most), -_deltaMax, _deltaMax);
        _delayQueue.Enqueue(_deltaCmd);
        return _deltaEff += (_delayQueue.Dequeue() - _deltaEff) * MathF.Min(_dt / _lag, 1);
    }

    /// <summary>Converts an angle to steering input, from -1 to 1.</summary>
    public float Normalize(float deltaEff) => Math.Clamp(deltaEff / _deltaMax, -1, 1);
}
