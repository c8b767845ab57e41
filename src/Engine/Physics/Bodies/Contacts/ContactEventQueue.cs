using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Collects contacts from the solver's threads and calls the hooks after the step. Sorting them makes the order of the hooks independent of
/// thread timing.
/// </summary>
internal sealed class ContactEventQueue
{
    /// <summary>A pair ends only after this many steps without contact, or touching vehicles would report hundreds of begins.</summary>
    private const int StepsToEnd = 2;

    private const int MaxPoints = 8;

    private readonly Lock _gate = new();
    private readonly List<ContactEvent> _touches = [];
    private readonly SortedDictionary<(int, int), Pair> _pairs = [];
    private readonly List<(int, int)> _ended = [];
    private readonly Collision _collision = new();
    private int _step;
    private int _subStep;

    public void BeginStep()
    {
        _step++;
        _subStep = 0;
    }

    public void BeginSubStep() => _subStep++;

    /// <param name="bodyA">Null for fixed ground, which always comes first.</param>
    /// <param name="normal">From the first collider to the second.</param>
    public void Add(Collider a, Collider b, RigidBody? bodyA, RigidBody bodyB, Vector3 point, Vector3 normal, float depth)
    {
        Vector3 speed = SpeedAt(bodyB, point) - SpeedAt(bodyA, point);
        int idA = bodyA?.Id ?? a.Id;
        var touch = new ContactEvent(idA, bodyB.Id, _subStep, a, b, bodyA, bodyB, new ContactPoint(point, normal, depth), speed);
        if (idA > bodyB.Id)
            touch = new ContactEvent(bodyB.Id, idA, _subStep, b, a, bodyB, bodyA, new ContactPoint(point, -normal, depth), -speed);
        lock (_gate)
            _touches.Add(touch);
    }

    /// <summary>Calls the hooks for the contacts of the last step. Must be called after the step, on the scene's thread.</summary>
    public void Dispatch()
    {
        _touches.Sort(ContactEvent.Compare);
        Span<ContactEvent> touches = CollectionsMarshal.AsSpan(_touches);
        for (int start = 0; start < touches.Length;)
        {
            int end = start + 1;
            while (end < touches.Length && touches[end].IsSamePair(touches[start]))
                end++;

            // Hooks may add or remove bodies. That is safe: the list of contacts does not change until the next step.
            Tell(touches[start..end]);
            start = end;
        }

        _touches.Clear();
        TellEnded();
        _collision.Clear();
    }

    private void Tell(ReadOnlySpan<ContactEvent> touches)
    {
        ContactEvent first = touches[0];
        (int, int) key = (first.IdA, first.IdB);
        bool isNew = !_pairs.TryGetValue(key, out Pair? pair);
        if (pair is null)
            _pairs.Add(key, pair = new Pair(first.A, first.B, first.BodyA, first.BodyB));
        pair.LastStep = _step;

        Call(first.BodyA, touches, isSecond: false, isNew);
        Call(first.BodyB, touches, isSecond: true, isNew);
    }

    private void Call(RigidBody? body, ReadOnlySpan<ContactEvent> touches, bool isSecond, bool isNew)
    {
        if (body is not { IsGone: false, HasContactHooks: true })
            return;

        ContactEvent first = touches[0];
        _collision.Fill(isSecond ? first.B : first.A, isSecond ? first.A : first.B, isSecond ? first.BodyA : first.BodyB, isSecond ? -first.Speed : first.Speed);
        foreach (ContactEvent touch in touches)
        {
            // Only the points of the first sub-step: later ones repeat them, with the impact already solved.
            if (touch.SubStep != first.SubStep || _collision.Contacts.Count == MaxPoints)
                break;
            _collision.Add(isSecond ? touch.Contact : touch.Contact with { Normal = -touch.Contact.Normal });
        }

        if (isNew)
            Call(body, static (hooks, c) => hooks.OnCollisionEnter(c));
        else
            Call(body, static (hooks, c) => hooks.OnCollisionStay(c));
    }

    private void TellEnded()
    {
        foreach (((int, int) key, Pair pair) in _pairs)
        {
            if (_step - pair.LastStep < StepsToEnd)
                continue;

            // Keep pairs of sleeping bodies: the solver reports no contacts for them.
            bool isAsleep = pair.A.Exists() && pair.B.Exists() && pair.BodyA is null or { IsSleeping: true } && pair.BodyB is null or { IsSleeping: true };
            if (isAsleep)
                pair.LastStep = _step;
            else
                _ended.Add(key);
        }

        foreach ((int, int) key in _ended)
        {
            _pairs.Remove(key, out Pair? pair);
            End(pair!.BodyA, pair.A, pair.B, pair.BodyB);
            End(pair.BodyB, pair.B, pair.A, pair.BodyA);
        }

        _ended.Clear();
    }

    private void End(RigidBody? body, Collider own, Collider other, RigidBody? otherBody)
    {
        if (body is not { IsGone: false })
            return;

        _collision.Fill(own, other, otherBody, Vector3.Zero);
        Call(body, static (hooks, c) => hooks.OnCollisionExit(c));
    }

    private void Call(RigidBody body, Action<ICollisionHooks, Collision> hook)
    {
        IReadOnlyList<SceneComponent> components = body.Object.Components;
        for (int i = 0; i < components.Count; i++)
        {
            if (components[i] is not ICollisionHooks hooks || !components[i].IsWorking)
                continue;

            try
            {
                hook(hooks, _collision);
            }
            catch (Exception e)
            {
                EngineLog.Error($"A collision hook of {components[i].GetType().Name} on '{body.Object.Name}' failed: {e.Message}", e);
            }
        }
    }

    private static Vector3 SpeedAt(RigidBody? body, Vector3 point)
    {
        if (body?.SolverBody is not { } solverBody)
            return Vector3.Zero;
        return (Vector3)solverBody.Velocity + Vector3.Cross(solverBody.AngularVelocity, point - (Vector3)solverBody.Position);
    }

    private sealed class Pair(Collider a, Collider b, RigidBody? bodyA, RigidBody? bodyB)
    {
        public readonly Collider A = a;
        public readonly Collider B = b;
        public readonly RigidBody? BodyA = bodyA;
        public readonly RigidBody? BodyB = bodyB;
        public int LastStep;
    }

    /// <param name="Contact">Its normal points from the first side to the second.</param>
    /// <param name="Speed">Velocity of the second side relative to the first.</param>
    private readonly record struct ContactEvent(
        int IdA, int IdB, int SubStep, Collider A, Collider B, RigidBody? BodyA, RigidBody? BodyB, ContactPoint Contact, Vector3 Speed)
    {
        public bool IsSamePair(in ContactEvent other) => IdA == other.IdA && IdB == other.IdB;

        public static int Compare(ContactEvent x, ContactEvent y)
        {
            int order = x.IdA.CompareTo(y.IdA);
            if (order == 0)
                order = x.IdB.CompareTo(y.IdB);
            if (order == 0)
                order = x.SubStep.CompareTo(y.SubStep);
            if (order == 0)
                order = y.Contact.Depth.CompareTo(x.Contact.Depth);
            if (order == 0)
                order = x.Contact.Point.X.CompareTo(y.Contact.Point.X);
            return order != 0 ? order : x.Contact.Point.Z.CompareTo(y.Contact.Point.Z);
        }
    }
}
