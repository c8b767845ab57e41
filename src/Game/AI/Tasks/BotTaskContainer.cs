using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>
/// The tasks of one bot (utility AI). Four times a second the one of the greatest weight takes over; the gunners of tanks and ships fight
/// on their own.
/// </summary>
public sealed class BotTaskContainer : IRecyable
{
    private readonly List<AbstractBotTask> _botTasks = [];
    private readonly OrderedDictionary<Type, AbstractBotTaskHandler> _taskHandlerMap = [];
    private AbstractBotTaskHandler? _curHandler;

    public BaseInitSystem? Vehicle { get; set; }

    /// <summary>The gunners of a ground vehicle or ship. Null for other units, and for bots that do not fight on their own.</summary>
    public BotTurretLayer? TurretLayer { get; private set; }

    /// <summary>Adds the handler of a task type. Add the tasks only afterwards, or the handler would not get them.</summary>
    public T AddHandler<T>() where T : AbstractBotTaskHandler, new()
    {
        T handler = RecycleClassManager.Get<T>();
        handler.Vehicle = Vehicle;
        _taskHandlerMap.Add(handler.GetHandlerTaskType(), handler);
        return handler;
    }

    /// <summary>Adds a task for the bot. Of equally urgent tasks, the one that was added first wins.</summary>
    public T AddTask<T>() where T : AbstractBotTask, new()
    {
        T task = RecycleClassManager.Get<T>();
        task.Owner = this;
        _botTasks.Add(task);
        if (_taskHandlerMap.TryGetValue(typeof(T), out AbstractBotTaskHandler? handler))
            handler.botTask = task;
        return task;
    }

    /// <summary>The first task of exactly this class.</summary>
    public bool TryGetTask<T>([NotNullWhen(true)] out T? task) where T : AbstractBotTask =>
        (task = (T?)_botTasks.Find(static known => known.GetType() == typeof(T))) is not null;

    public void InitTurretLayer() => TurretLayer = Vehicle is VehicleInitSystem tank ? new BotTurretLayer(tank) : null;

    /// <summary>Runs the most urgent task and the gunners. Called four times a second.</summary>
    public void Tick(float deltaTime)
    {
        if (Vehicle is not { IsLoaded: true })
            return;

        RefreshPriorityTask();
        _curHandler?.Update(deltaTime);
        TurretLayer?.Update(deltaTime);
    }

    /// <summary>Called every frame: guns fire as soon as they are ready.</summary>
    public void FireTick()
    {
        if (Vehicle is { IsLoaded: true })
            TurretLayer?.FireTick();
    }

    public void OnAttacked(BaseInitSystem attacker)
    {
        foreach (AbstractBotTaskHandler handler in _taskHandlerMap.Values)
            handler.OnAttacked(attacker);
        TurretLayer?.OnAttacked(attacker);
    }

    /// <summary>The target of the active task, or else that of the gunners.</summary>
    public BaseInitSystem? GetCurrentTarget() => (_curHandler as IBotTargetProvider)?.GetCurrentTarget() ?? TurretLayer?.GetTarget();

    /// <summary>Handlers by task type, in the order in which they were added.</summary>
    public IReadOnlyDictionary<Type, AbstractBotTaskHandler> GetHandlers() => _taskHandlerMap;

    public AbstractBotTaskHandler? GetCurrentHandler() => _curHandler;

    /// <summary>What the bot is doing, for developers.</summary>
    public string GetDebugLabel() => _curHandler?.GetDebugLabel() ?? "-";

    public void OnRecycled()
    {
        Vehicle = null;
        foreach (AbstractBotTask task in _botTasks)
            RecycleClassManager.Return(task);
        foreach (AbstractBotTaskHandler handler in _taskHandlerMap.Values)
            RecycleClassManager.Return(handler);
        _botTasks.Clear();
        _taskHandlerMap.Clear();
        _curHandler = null;
        TurretLayer?.Reset();
        TurretLayer = null;
    }

    private void RefreshPriorityTask()
    {
        AbstractBotTaskHandler? chosen = null;
        float best = 0;
        foreach (AbstractBotTask task in _botTasks)
        {
            if (_taskHandlerMap.TryGetValue(task.GetType(), out AbstractBotTaskHandler? handler) && handler.GetTaskWeight() is var weight && weight > best)
                (chosen, best) = (handler, weight);
        }

        // If no task can be done now, the bot goes on with the last one.
        if (chosen is null || chosen == _curHandler)
            return;

        _curHandler?.Exit();
        _curHandler = chosen;
        _curHandler.Enter();
    }
}
