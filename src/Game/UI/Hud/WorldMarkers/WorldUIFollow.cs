namespace Vantrel.Core;

/// <summary>
/// Smooths a marker's movement, so that it does not tremble. Jumps to the target after a large move, and while the game is paused.
/// </summary>
public struct WorldUIFollow
{
    private Vector3 _position;
    private Vector3 _velocity;
    private bool _valid;

    /// <param name="target">Current position of the marker's object.</param>
    /// <param name="smoothTime">Approximate time to reach the target, in seconds.</param>
    /// <param name="snapDistanceSquared">Square of the distance above which a move counts as a jump.</param>
    /// <param name="dt">Seconds since the last step.</param>
    public Vector3 Step(Vector3 target, float smoothTime, float snapDistanceSquared, float dt)
    {
        if (!_valid || dt <= 0 || Vector3.DistanceSquared(_position, target) > snapDistanceSquared)
        {
            _valid = true;
            _velocity = default;
            return _position = target;
        }

        // Critically damped spring; the decay approximates exp(-x).
        float omega = 2 / smoothTime;
        float x = omega * dt;
        float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        Vector3 change = _position - target;
        Vector3 push = (_velocity + omega * change) * dt;
        Vector3 next = target + (change + push) * decay;
        _velocity = (_velocity - omega * push) * decay;
        if (Vector3.Dot(target - _position, next - target) > 0)
        {
            next = target;
            _velocity = default;
        }

        return _position = next;
    }

    public void Reset()
    {
        _valid = false;
        _velocity = default;
    }
}
