/*
 * Checks how GameWorld runs entities and their components: order of ticks, life-cycle hooks,
 * pooling, quarter ticks and the end of subscriptions. Each test gets a new SceneHost and a
 * GameWorldRunner, whose world it fills and steps with Tick or, where scaled time matters, through
 * the host's frames. Part writes its hooks into the shared _log or hands its tick to a callback,
 * Slow and Shown count quarter ticks, and Ears counts what it hears. Parts come from a pool, so a
 * reference kept after removal may already belong to another entity.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class GameWorldTests : IDisposable
{
    /// <summary>
    /// Field initializers run before the constructor body, so the host exists when the root object
    /// is created.
    /// </summary>
    private readonly SceneHost _host = new(new StepClock());
    private readonly List<string> _log = [];

    public GameWorldTests() => Scene.Create("Root").Add<GameWorldRunner>();

    public void Dispose() => _host.Dispose();

    private static GameWorld World => GameWorldRunner.World!;

    [Fact]
    public void Components_run_by_order_and_equal_ones_as_they_came()
    {
        GameEntity entity = World.CreateEntity(null);
        foreach ((string name, int order) in new[] { ("a", 0), ("first", -100), ("b", 0) })
            entity.Add(Make(name, order));
        entity.Activate();
        entity.Add(Make("c", 0));
        // Drops the entries of the activation hooks, so that only ticks are compared.
        _log.Clear();

        World.Tick(0.01f);

        // A lower order runs earlier, so -100 overtakes a. Among equals the order of adding
        // counts, also for c, which came after activation.
        Assert.Equal(["tick first", "tick a", "tick b", "tick c"], _log);
    }

    [Fact]
    public void A_whole_life_runs_every_hook_once_and_ends_in_the_pool()
    {
        GameEntity entity = World.CreateEntity(null);
        Part part = entity.Add(Make("part", 0));
        // The child is added while its parent is still in OnActivate, the hardest moment for the
        // order of hooks.
        part.OnStart = p => p.AddChild(Make("child", 0));
        entity.Activate();
        World.DestroyEntity(entity);
        // The second call must add nothing to the log.
        World.DestroyEntity(entity);

        // The child runs through its first two hooks inside the parent's OnActivate. Listening
        // then starts with the child, and on the way out the child is again first, both in going
        // deaf and in going off.
        Assert.Equal(
            ["pre part", "on part", "pre child", "on child", "listen child", "listen part",
             "deaf child", "deaf part", "off child", "off part"], _log);
        Assert.Equal(EntityState.Destroyed, entity.State);
        Assert.Null(part.Entity);
    }

    [Fact]
    public void Removing_a_component_that_has_gone_with_its_parent_leaves_its_next_owner_alone()
    {
        GameEntity first = World.CreateEntity(null), second = World.CreateEntity(null);
        Part parent = first.Add(Make("parent", 0)), child = parent.AddChild(Make("child", 0));
        first.Activate();
        second.Activate();
        first.Remove(parent);
        // Removing the parent put both parts back into the pool, and the two new ones are taken
        // from there. Either may be the old child, so the test looks for it in both.
        Assert.Contains(child, (Part[])[second.Add(Make("a", 0)), second.Add(Make("b", 0))]);
        _log.Clear();

        // The reference is stale: the child now belongs to second, so first must leave it alone
        // and run no hook.
        first.Remove(child);

        Assert.Empty(_log);
        Assert.Same(second, child.Entity);
    }

    [Fact]
    public void Under_random_changes_from_inside_ticks_only_the_living_tick_in_their_order_and_nobody_twice()
    {
        // The fixed seed makes a failure repeatable.
        var random = new Rand(7);
        List<GameEntity> entities = [];
        var ticked = new HashSet<Part>(ReferenceEqualityComparer.Instance);
        int faults = 0, lastOrder = 0;

        void OnTick(Part part)
        {
            // A tick is a fault if the part's entity is not active, the part is disabled or has
            // already run in this step, or a part of higher order ran before it.
            if (part.Entity is not { State: EntityState.Active } || !part.Enabled || !ticked.Add(part) || part.Order < lastOrder)
                faults++;
            lastOrder = part.Order;

            GameEntity entity = part.Entity!;
            // A number without a case, or with a guard that fails, changes nothing. The guards
            // keep an entity from losing its last component and the world from running empty.
            switch (random.Range(0, 12))
            {
                case 0 when entity.Components.Count < 20:
                    // Give the component no order of its own. In the game, all objects of a class have the same order, so a pooled one that is
                    // reused within a tick keeps it.
                    entity.Add(Make("x", order: null, OnTick));
                    break;
                case 1:
                    entity.Components[random.Range(0, entity.Components.Count)].SetEnabled(random.Chance(0.5f));
                    break;
                case 2 when entity.Components.Count > 1:
                    entity.Remove(entity.Components[random.Range(0, entity.Components.Count)]);
                    break;
                case 3 when entities.Count > 5:
                    entities.Remove(entity);
                    World.DestroyEntity(entity);
                    break;
            }
        }

        for (int step = 0; step < 2000; step++)
        {
            // Replaces what the ticks destroyed, so that each step starts with 12 entities. The
            // few possible orders give many equal ones.
            while (entities.Count < 12)
            {
                GameEntity entity = World.CreateEntity(null);
                for (int i = 0; i < 4; i++)
                    entity.Add(Make("x", random.Range(-2, 3), OnTick));
                entity.Activate();
                entities.Add(entity);
            }

            ticked.Clear();
            lastOrder = int.MinValue;
            World.Tick(0.01f);
        }

        Assert.Equal(0, faults);
        int expected = entities.Sum(e => e.Components.Count(c => c.Enabled));
        int ticks = 0;
        // From here on the parts only count, so the number of living ones stays the same.
        foreach (Part part in entities.SelectMany(entity => entity.Components).Cast<Part>())
            part.Ticked = _ => ticks++;

        World.Tick(0.01f);
        // Measured after one settling tick, as that may still work off the last changes. The 99
        // ticks that follow must not allocate a byte.
        long allocated = GC.GetAllocatedBytesForCurrentThread();
        for (int frame = 1; frame < 100; frame++)
            World.Tick(0.01f);
        Assert.Equal(allocated, GC.GetAllocatedBytesForCurrentThread());
        // One tick before the measurement and 99 within it make 100.
        Assert.Equal(100 * expected, ticks);
    }

    [Fact]
    public void What_is_handed_back_twice_gets_one_owner_only()
    {
        var pool = new GenericClassPool<Part>(static () => new Part());
        Part part = pool.Get();
        pool.Return(part);
        pool.Return(part);
        // Had the second Return stored the part again, both calls would hand out the same object.
        Assert.NotSame(pool.Get(), pool.Get());
    }

    [Fact]
    public void Quarter_ticks_come_once_a_window_spread_over_eight_slots()
    {
        GameEntity entity = World.CreateEntity(null);
        var slow = Enumerable.Range(0, 16).Select(i => entity.Add(new Slow())).ToArray();
        entity.Activate();
        var windows = new List<float>();
        World.QuarterWindowElapsed += windows.Add;

        World.Tick(0.032f);
        // Sixteen components share eight slots, so numbers 0 and 8 are in the first. A slot lasts
        // 0.25 / 8 = 0.03125 s, and one tick of 0.032 s covers it.
        Assert.Equal([0, 8], slow.Index().Where(s => s.Item.Count == 1).Select(s => s.Index));

        for (int i = 0; i < 31; i++)
            World.Tick(0.032f);
        Assert.All(slow, s => Assert.Equal(4, s.Count));
        // 32 ticks of 0.032 s make 1.024 s, which holds four full windows.
        Assert.Equal([0.25f, 0.25f, 0.25f, 0.25f], windows);

        World.Tick(3);
        // Three seconds span twelve windows, but a long frame gives each component one tick and is
        // not made up for.
        Assert.All(slow, s => Assert.Equal(5, s.Count));
        Assert.Equal(5, windows.Count);
    }

    [Fact]
    public void While_game_time_stands_only_those_who_live_in_real_time_get_their_quarters()
    {
        GameEntity entity = World.CreateEntity(null);
        (Slow bot, Slow screen) = (entity.Add(new Slow()), entity.Add(new Shown()));
        entity.Activate();
        GameTime.Scale = 0;
        for (int i = 0; i < 32; i++)
            _host.StepFrame(0.032f);
        // 32 frames last 1.024 s in real time, hence four quarters for Shown, which is marked
        // IUnscaledTick, and none for the plain Slow.
        Assert.Equal((0, 4), (bot.Count, screen.Count));
    }

    /// <summary>Three cases: a component is removed alone, or with its entity, or with an entity that never became active.</summary>
    [Theory, InlineData(true, true), InlineData(true, false), InlineData(false, false)]
    public void What_a_component_hears_ends_with_it(bool isActive, bool isRemovedAlone)
    {
        GameEntity entity = World.CreateEntity(null);
        Ears ears = entity.Add<Ears>();
        // Listening starts before the entity is active, and the first count must be 5 even if it
        // never becomes so.
        ears.Begin();
        if (isActive)
            entity.Activate();
        Ears.TellAll();
        Assert.Equal(5, ears.Heard);
        ears.StopEvent();
        Ears.TellAll();
        // Four of the five sources are left after StopEvent: 5 + 4 = 9. Once the component is
        // gone, the number must stand still.
        Assert.Equal(9, ears.Heard);

        if (isRemovedAlone)
            entity.Remove(ears);
        else
            World.DestroyEntity(entity);
        Ears.TellAll();
        Assert.Equal(9, ears.Heard);
    }

    [Fact]
    public void What_is_made_anew_never_comes_back()
    {
        GameEntity entity = World.CreateEntity(null);
        Ears first = entity.Add<Ears>();
        entity.Remove(first);
        Assert.Null(first.Entity);
        // Ears is marked INotPooled, so removal must not put it where the next Add could find it.
        Assert.NotSame(first, entity.Add<Ears>());
    }

    private Part Make(string name, int? order, Action<Part>? ticked = null)
    {
        Part part = RecycleClassManager.Get<Part>();
        part.Label = name;
        // Without a given order the part keeps the one it had in its last use, which OnRecycled
        // leaves untouched.
        part.Order = order ?? part.Order;
        part.Log = _log;
        part.Ticked = ticked;
        return part;
    }

    private sealed class Part : GameComponent, IUpdatable
    {
        public string Label = "";
        public int Order;
        public List<string> Log = [];
        public Action<Part>? Ticked;
        public Action<Part>? OnStart;

        public override int UpdateOrder => Order;

        public override void PreActivate() => Log.Add("pre " + Label);

        public override void OnActivate()
        {
            Log.Add("on " + Label);
            OnStart?.Invoke(this);
        }

        public override void AddListeners() => Log.Add("listen " + Label);
        public override void RemoveListeners() => Log.Add("deaf " + Label);

        public override void OnDeactivate()
        {
            Log.Add("off " + Label);
            base.OnDeactivate();
        }

        public void Update(float dt)
        {
            // With a callback the tick is not logged, which also keeps the measured ticks free of
            // new strings.
            if (Ticked is null)
                Log.Add("tick " + Label);
            else
                Ticked(this);
        }

        public override void OnRecycled()
        {
            base.OnRecycled();
            // A pooled part would otherwise call back into the test or entity that used it before.
            Ticked = null;
            OnStart = null;
        }
    }

    /// <summary>A component that listens to events of five kinds.</summary>
    private sealed class Ears : GameComponent, INotPooled
    {
        /// <summary>
        /// The sources are static and outlive the component, so a subscription left behind would
        /// still raise Heard.
        /// </summary>
        private static readonly StableEvent Event = new();
        private static readonly PropValue<int> Value = new();
        private static readonly ObservedList<int> List = [];
        private static event Action? OfTheLanguage;

        public int Heard { get; private set; }

        public static void TellAll()
        {
            Event.Invoke();
            // Adding one makes each call a real change of the value.
            Value.Set(Value.Get() + 1);
            List.Add(1);
            OfTheLanguage!();
            VtrEventManager.FastDispatchEvent<Call>();
        }

        public void Begin()
        {
            // The empty handler keeps the event from being null once Count is taken off, so
            // TellAll can call it. The assignment also drops earlier subscribers.
            OfTheLanguage = static () => { };
            Listen(Event, Count);
            Listen(Value, (_, _) => Heard++);
            Listen(List, (_, _) => Heard++);
            // An event of the language cannot be passed as an object, so the component gets one
            // action to subscribe and one to undo it.
            Listen(() => OfTheLanguage += Count, () => OfTheLanguage -= Count);
            Listen<Call>(_ => Heard++);
        }

        /// <summary>
        /// Works because Count is a named method: a delegate made from it here equals the one given
        /// to Listen.
        /// </summary>
        public void StopEvent() => StopListening(Event, Count);

        private void Count() => Heard++;

        private sealed class Call : IVtrEvent;
    }

    private class Slow : GameComponent, IQuarterTickable
    {
        public int Count;

        public void QuarterTick(float interval) => Count++;
    }

    private sealed class Shown : Slow, IUnscaledTick;
}
