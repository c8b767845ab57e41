namespace Vantrel.Engine;

public sealed partial class QueryScene
{
    private readonly List<Collider> _triggers = [];
    private List<TriggerPair> _inside = [];
    private List<TriggerPair> _insideBefore = [];

    /// <summary>To be called when a collider becomes a trigger or stops being one.</summary>
    internal void TriggerChanged(Collider collider)
    {
        if (collider.IsTrigger)
            _triggers.Add(collider);
        else
            _triggers.Remove(collider);
    }

    /// <summary>Compares which colliders are inside triggers now and in the step before, and tells both sides what has changed.</summary>
    private void RunTriggers()
    {
        (_inside, _insideBefore) = (_insideBefore, _inside);
        _inside.Clear();
        Span<int> stack = stackalloc int[BvhTraversal.StackSize(_moving.Boxes)];
        foreach (Collider trigger in _triggers)
        {
            if (!trigger.IsOn)
                continue;

            SweptBox around = SweptBox.Around(trigger.Pose.Bounds);
            if (!trigger.IsStatic)
                FindInside(trigger, _fixed, around);
            var parts = new BvhTraversal(_moving.Boxes, around, stack[..BvhTraversal.StackSize(_moving.Boxes)]);
            while (parts.Next(0, out int part))
            {
                // Skip the colliders of the trigger's own body: they are always together.
                if (trigger.BodyId == 0 || _moving[part].BodyId != trigger.BodyId)
                    FindInside(trigger, _moving[part].Colliders, _moving[part].ToLocal(around));
            }
        }

        _inside.Sort(TriggerPair.Compare);

        // Both lists are sorted, so one merge finds what only one of them has.
        int now = 0;
        int before = 0;
        while (now < _inside.Count || before < _insideBefore.Count)
        {
            int order = now == _inside.Count ? 1 : before == _insideBefore.Count ? -1 : TriggerPair.Compare(_inside[now], _insideBefore[before]);
            if (order < 0)
                Tell(_inside[now], hasEntered: true);
            else if (order > 0)
                Tell(_insideBefore[before], hasEntered: false);

            now += order <= 0 ? 1 : 0;
            before += order >= 0 ? 1 : 0;
        }
    }

    private void FindInside(Collider trigger, ColliderTree<Collider> tree, in SweptBox sweep)
    {
        var walk = new BvhTraversal(tree.Boxes, sweep, stackalloc int[BvhTraversal.StackSize(tree.Boxes)]);
        while (walk.Next(0, out int item))
        {
            Collider other = tree[item];
            // Two triggers find each other; the one with the lower id reports.
            if (!other.IsOn || other == trigger || other.IsTrigger && other.Id < trigger.Id
                || other.IsStatic && trigger.IsStatic || !Layers.ShouldCollide(trigger, other) || !other.Overlaps(trigger))
                continue;

            _inside.Add(trigger.Id < other.Id ? new TriggerPair(trigger, other) : new TriggerPair(other, trigger));
        }
    }

    private static void Tell(in TriggerPair pair, bool hasEntered)
    {
        // Raise no events for colliders that were removed meanwhile.
        if (pair.First.IsGone || pair.Second.IsGone)
            return;

        Tell(pair.First, pair.Second, hasEntered);
        Tell(pair.Second, pair.First, hasEntered);
    }

    private static void Tell(Collider collider, Collider other, bool hasEntered)
    {
        CallHooks(collider.Object, other, hasEntered);
        if (collider.AttachedBody is { } body && body.Object != collider.Object)
            CallHooks(body.Object, other, hasEntered);
    }

    private static void CallHooks(SceneObject on, Collider other, bool hasEntered)
    {
        // Loop by index, since a hook may add or remove components.
        for (int i = 0; i < on.Components.Count; i++)
        {
            SceneComponent component = on.Components[i];
            if (component is not ITriggerHooks hooks || !component.IsWorking)
                continue;

            try
            {
                if (hasEntered)
                    hooks.OnTriggerEnter(other);
                else
                    hooks.OnTriggerExit(other);
            }
            catch (Exception e)
            {
                EngineLog.Error($"A trigger hook of {component.GetType().Name} on '{on.Name}' failed: {e.Message}", e);
            }
        }
    }

    private readonly record struct TriggerPair(Collider First, Collider Second)
    {
        public static int Compare(TriggerPair a, TriggerPair b) =>
            a.First.Id != b.First.Id ? a.First.Id.CompareTo(b.First.Id) : a.Second.Id.CompareTo(b.Second.Id);
    }
}
