namespace Vantrel.Core;

/// <summary>
/// All entities, and the ticks of their components. A component that joins or leaves during a tick does so when the tick ends, so lists
/// never change while they are iterated.
/// </summary>
public sealed class GameWorld
{
    public const int QuarterSlotCount = 8;
    public const float QuarterInterval = 0.25f;

    private readonly List<IUpdatable> _updatables = [];
    private readonly List<IFixedUpdatable> _fixedUpdatables = [];
    private readonly List<ILateUpdatable> _lateUpdatables = [];
    private readonly QuarterWindow _gameQuarter = new(), _realQuarter = new();
    private readonly List<GameComponent> _pending = [];
    private readonly Dictionary<long, GameEntity> _entities = [];
    private int _quarterSlotCursor;
    private bool _isTicking;
    private long _nextEntityId = 1;

    /// <summary>Raised when a quarter of a second of game time has passed, with the length in seconds.</summary>
    public event Action<float>? QuarterWindowElapsed;

    /// <summary>Raised when a quarter of a second of real time has passed, with the length in seconds.</summary>
    public event Action<float>? RealQuarterWindowElapsed;

    public IReadOnlyDictionary<long, GameEntity> Entities => _entities;

    public GameEntity CreateEntity(Transform? root)
    {
        GameEntity entity = RecycleClassManager.Get<GameEntity>();
        entity.Init(_nextEntityId++, root);
        _entities.Add(entity.Id, entity);
        return entity;
    }

    public void DestroyEntity(GameEntity? entity)
    {
        // An entity that was destroyed before is no longer in the table: do not return it to the pool twice.
        if (entity is null || !_entities.Remove(entity.Id))
            return;

        entity.Destroy();
        RecycleClassManager.Return(entity);
    }

    public GameEntity? GetEntity(long id) => _entities.GetValueOrDefault(id);

    public void Tick(float dt)
    {
        _isTicking = true;
        for (int i = 0; i < _updatables.Count; i++)
        {
            IUpdatable item = _updatables[i];
            if (!item.Enabled)
                continue;

            try
            {
                item.Update(dt);
            }
            catch (Exception e)
            {
                Report("Update", e);
            }
        }

        if (_gameQuarter.Advance(dt))
            Announce(QuarterWindowElapsed);
        if (_realQuarter.Advance(GameTime.RealDelta))
            Announce(RealQuarterWindowElapsed);
        EndTick();
    }

    public void FixedTick(float fixedDt)
    {
        _isTicking = true;
        for (int i = 0; i < _fixedUpdatables.Count; i++)
        {
            IFixedUpdatable item = _fixedUpdatables[i];
            if (!item.Enabled)
                continue;

            try
            {
                item.FixedUpdate(fixedDt);
            }
            catch (Exception e)
            {
                Report("FixedUpdate", e);
            }
        }

        EndTick();
    }

    public void LateTick(float dt)
    {
        _isTicking = true;
        for (int i = 0; i < _lateUpdatables.Count; i++)
        {
            ILateUpdatable item = _lateUpdatables[i];
            if (!item.Enabled)
                continue;

            try
            {
                item.LateUpdate(dt);
            }
            catch (Exception e)
            {
                Report("LateUpdate", e);
            }
        }

        EndTick();
    }

    public void RegisterComponent(GameComponent component) => Reconcile(component);

    /// <summary>Registers a component for its ticks, or removes it, depending on its state and that of its entity.</summary>
    public void Reconcile(GameComponent component)
    {
        if (_isTicking)
        {
            _pending.Add(component);
            return;
        }

        bool belongs = component.Enabled && component.Entity is { State: EntityState.Active };
        if (belongs && !component.IsTickRegistered)
            Register(component);
        else if (!belongs && component.IsTickRegistered)
            Unregister(component);
    }

    /// <summary>Destroys every entity. Ids continue to count.</summary>
    public void Shutdown()
    {
        // Destroy them in order of their ids: owners are older than the entities they have created, and may still need them.
        foreach (GameEntity entity in _entities.Values.OrderBy(static entity => entity.Id).ToArray())
            entity.Destroy();
        _entities.Clear();

        // Unregister the destroyed components: one that stayed marked as registered in its pool would never tick again.
        EndTick();
        QuarterWindowElapsed = RealQuarterWindowElapsed = null;
        _gameQuarter.Reset();
        _realQuarter.Reset();
        _quarterSlotCursor = 0;
    }

    private static void Announce(Action<float>? windowElapsed)
    {
        try
        {
            windowElapsed?.Invoke(QuarterInterval);
        }
        catch (Exception e)
        {
            Report("QuarterWindowElapsed", e);
        }
    }

    private void EndTick()
    {
        _isTicking = false;
        foreach (GameComponent component in _pending)
            Reconcile(component);
        _pending.Clear();
    }

    private void Register(GameComponent component)
    {
        component.IsTickRegistered = true;
        if (component is IUpdatable updatable)
            OrderedInsert(_updatables, updatable);
        if (component is IFixedUpdatable fixedUpdatable)
            OrderedInsert(_fixedUpdatables, fixedUpdatable);
        if (component is ILateUpdatable lateUpdatable)
            OrderedInsert(_lateUpdatables, lateUpdatable);
        if (component is IQuarterTickable quarterTickable)
        {
            // Staggered updates: distribute the components over the slots, so that forty bots are not all updated in one frame.
            component.QuarterSlot = _quarterSlotCursor;
            _quarterSlotCursor = (_quarterSlotCursor + 1) % QuarterSlotCount;
            OrderedInsert(QuarterOf(component).Slots[component.QuarterSlot], quarterTickable);
        }
    }

    private void Unregister(GameComponent component)
    {
        component.IsTickRegistered = false;
        if (component is IUpdatable updatable)
            _updatables.Remove(updatable);
        if (component is IFixedUpdatable fixedUpdatable)
            _fixedUpdatables.Remove(fixedUpdatable);
        if (component is ILateUpdatable lateUpdatable)
            _lateUpdatables.Remove(lateUpdatable);
        if (component is IQuarterTickable quarterTickable && component.QuarterSlot >= 0)
        {
            QuarterOf(component).Slots[component.QuarterSlot].Remove(quarterTickable);
            component.QuarterSlot = -1;
        }
    }

    private QuarterWindow QuarterOf(GameComponent component) => component is IUnscaledTick ? _realQuarter : _gameQuarter;

    /// <summary>Inserts an item in ascending update order, behind items of the same order.</summary>
    private static void OrderedInsert<T>(List<T> list, T item) where T : ITickEnabled
    {
        int order = item.UpdateOrder;
        int low = 0;
        int high = list.Count;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (order < list[middle].UpdateOrder)
                high = middle;
            else
                low = middle + 1;
        }

        list.Insert(low, item);
    }

    internal static void Report(string pass, Exception e) => GameLog.Error(LogModule.System, $"[GameWorld] {pass} error: {e}");
}
