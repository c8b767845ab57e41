namespace Vantrel.Core;

/// <summary>Lets a mark trail the thing that it belongs to, so that it does not tremble. After a jump it is there at once, and while time stands still.</summary>
public struct WorldUIFollow
{
    private Vector3 _position;
    private Vector3 _velocity;
    private bool _valid;

    /// <param name="target">Where the thing is now.</param>
    /// <param name="smoothTime">About how long the mark needs, in seconds.</param>
    /// <param name="snapDistanceSquared">What moves further than this at once has jumped.</param>
    /// <param name="dt">The time since the last step.</param>
    public Vector3 Step(Vector3 target, float smoothTime, float snapDistanceSquared, float dt)
    {
        if (!_valid || dt <= 0 || Vector3.DistanceSquared(_position, target) > snapDistanceSquared)
        {
            _valid = true;
            _velocity = default;
            return _position = target;
        }

        // A spring that is damped just so much that it does not swing.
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
