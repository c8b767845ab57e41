namespace Vantrel.Engine;

/// <summary>
/// Simulates the spring bones of one figure. The end of each bone is a point mass at a fixed distance from the joint, moved by
/// Verlet-like integration.
/// </summary>
internal sealed class SpringSolver(List<SpringChain> chains)
{
    /// <summary>The numbers in avatar files are tuned for steps of this length.</summary>
    private const float ReferenceStep = 1f / 60;

    /// <summary>A slower frame is simulated as if it were this short, or the masses would overshoot.</summary>
    private const float MaxStep = 1f / 20;

    private readonly PointMass[] _masses =
        [.. chains.SelectMany(static chain => chain.Joints.Where(static joint => joint.Node is not null).Select(joint => new PointMass(chain, joint)))];

    private bool _isSwinging;

    /// <summary>Stops all swinging. Without this, hair would whip after a figure that has moved during a pause.</summary>
    public void Reset() => _isSwinging = false;

    public void Advance(float dt, Vector3 force)
    {
        if (dt <= 0)
            return;

        foreach (PointMass weight in _masses)
            weight.Advance(MathF.Min(dt, MaxStep), force, _isSwinging);
        _isSwinging = true;
    }

    private sealed class PointMass(SpringChain chain, SpringBone joint)
    {
        private readonly Quaternion _rest = joint.Node!.LocalRotation;

        // Position and velocity of the bone's end, in the space of the chain's centre.
        private Vector3 _place, _velocity;

        public void Advance(float dt, Vector3 force, bool isSwinging)
        {
            Transform node = joint.Node!;
            node.LocalRotation = _rest;
            Vector3 head = node.Position, resting = node.ToWorld(joint.Tail) - head;
            float length = resting.Length();
            if (length < 1e-5f)
                return;

            Vector3 origin = chain.Center?.Position ?? default;
            Quaternion frame = chain.Center?.Rotation ?? Quaternion.Identity, back = Quaternion.Conjugate(frame);
            if (!isSwinging)
                (_place, _velocity) = (Vector3.Transform(head + resting - origin, back), default);

            Vector3 pull = resting / length * joint.Stiffness + joint.Gravity + force;
            Vector3 displacement = Vector3.Transform(_velocity, frame) * (MathF.Pow(1 - joint.Drag, dt / ReferenceStep) * dt) + pull * (dt * dt / ReferenceStep);
            Vector3 tail = KeepLength(origin + Vector3.Transform(_place, frame) + displacement, head, length);
            foreach (SpringCollider collider in chain.Colliders)
                tail = PushOut(collider, tail, head, length);

            Vector3 localTail = Vector3.Transform(tail - origin, back);
            (_place, _velocity) = (localTail, (localTail - _place) / dt);
            node.Rotation = Turn.FromTo(resting, tail - head) * node.Rotation;
        }

        private static Vector3 KeepLength(Vector3 tail, Vector3 head, float length) => head + (tail - head) * (length / MathF.Max(Vector3.Distance(tail, head), 1e-6f));

        private Vector3 PushOut(SpringCollider collider, Vector3 tail, Vector3 head, float length)
        {
            if (collider.Node is not { } node)
                return tail;

            Vector3 start = node.ToWorld(collider.Start), axis = node.ToWorld(collider.End) - start;
            Vector3 nearest = start + axis * Math.Clamp(Vector3.Dot(tail - start, axis) / MathF.Max(axis.LengthSquared(), 1e-10f), 0, 1);
            float minDistance = collider.Radius + joint.Radius;
            return Vector3.DistanceSquared(tail, nearest) < minDistance * minDistance ? KeepLength(KeepLength(tail, nearest, minDistance), head, length) : tail;
        }
    }
}
