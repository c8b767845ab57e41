/*
 * Checks four small building blocks: the event bus VtrEventManager, StableEvent, ClaimSet and the
 * priority queue. The first three tests write each call into _log and compare the whole list, so a
 * missing, extra or misplaced call fails. The bus is static and its events are pooled, so the
 * first test removes its listeners again and compares the count with the one at its start.
 */
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class EventAndValueTests
{
    private readonly List<string> _log = [];

    [Fact]
    public void The_bus_calls_the_newest_first_and_bears_listeners_that_come_and_go()
    {
        int before = VtrEventManager.ListenerCount;
        EventDispatcherDelegate<Ping> b = p => _log.Add("b" + p.Number);
        EventDispatcherDelegate<Ping> late = _ => _log.Add("late");
        EventDispatcherDelegate<Ping> a = p =>
        {
            _log.Add("a" + p.Number);
            if (p.Number != 1)
                return;

            VtrEventManager.RemoveListener(b);
            VtrEventManager.AddListener(late);
            // The outer Ping is still being handed round, so the nested dispatch takes one of its
            // own. Its number 2 makes this listener return early, which ends the recursion.
            Ping inner = RecyclableVtrEvent.Get<Ping>();
            inner.Number = 2;
            VtrEventManager.DispatchEvent(inner);
            throw new InvalidOperationException("a listener fails");
        };
        EventDispatcherDelegate<Ping> first = p => _log.Add("first" + p.Number);
        VtrEventManager.AddListener(first);
        VtrEventManager.AddListener(b);
        VtrEventManager.AddListener(a);

        Ping ping = RecyclableVtrEvent.Get<Ping>();
        ping.Number = 1;
        VtrEventManager.DispatchEvent(ping);
        // For event 1 the newest listener, a, runs first. Its inner event 2 reaches late, a and
        // first, but no longer b. Then a throws, and event 1 still goes on to first, without b,
        // which was removed, and without late, which came after the dispatch began.
        Assert.Equal(["a1", "late", "a2", "first2", "first1"], _log);

        foreach (EventDispatcherDelegate<Ping> listener in new[] { a, late, first })
            VtrEventManager.RemoveListener(listener);
        VtrEventManager.FastDispatchEvent<Ping>();
        Assert.Equal(5, _log.Count);
        Assert.Equal(before, VtrEventManager.ListenerCount);
    }

    [Fact]
    public void A_stable_event_outlives_a_failing_listener()
    {
        var happened = new StableEvent<int>();
        Action<int> gone = i => _log.Add("gone" + i);
        happened.AddListener(_ => happened.RemoveListener(gone));
        happened.AddListener(_ => throw new InvalidOperationException("on purpose"));
        happened.AddListener(gone);
        happened.Invoke(1);
        happened.Invoke(2);
        // The first listener removes gone during call 1, yet gone still hears that call, even
        // after the second listener threw. Call 2 no longer reaches it.
        Assert.Equal(["gone1"], _log);
    }

    [Fact]
    public void A_claim_holds_until_the_last_owner_lets_go()
    {
        var claims = new ClaimSet();
        claims.isHeld.OnValueChanged += (was, now) => _log.Add($"{was}>{now}");
        Assert.True(claims.Add("a"));
        Assert.False(claims.Add("a"));
        claims.Add("b");
        claims.Remove("a");
        claims.Remove("b");
        Assert.False(claims.Remove("b"));
        // The value changes only with the first claim and the last release; adding b and removing
        // a in between go unreported.
        Assert.Equal(["False>True", "True>False"], _log);
    }

    [Fact]
    public void The_priority_queue_gives_out_the_lowest()
    {
        var queue = new Vantrel.Core.PriorityQueue<int>((a, b) => a.CompareTo(b));
        int[] numbers = [5, 1, 3, 9, 1, 7, 2, 8];
        foreach (int number in numbers)
            queue.Enqueue(number);
        // ToArray runs each Dequeue just once; a lazy query would take from the queue again
        // whenever it is enumerated.
        Assert.Equal(numbers.Order(), numbers.Select(_ => queue.Dequeue()).ToArray());
        Assert.True(queue.IsEmpty);
    }

    private sealed class Ping : IVtrEvent
    {
        public int Number;

        /// <summary>
        /// Without this, a reused Ping would carry the number of its last event.
        /// </summary>
        public override void OnRecycled() => Number = 0;
    }
}
