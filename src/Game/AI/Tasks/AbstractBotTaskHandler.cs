namespace Vantrel.Core;

/// <summary>Carries out one kind of task for a bot, while no other task is more urgent.</summary>
public abstract class AbstractBotTaskHandler : IRecyable
{
    public BaseInitSystem? Vehicle { get; set; }

    /// <summary>The task to carry out: the last one added of the type that this handler is for.</summary>
    public AbstractBotTask? botTask { get; set; }

    /// <summary>The class of the tasks that this handler carries out.</summary>
    public abstract Type GetHandlerTaskType();

    /// <summary>
    /// Urgency of the task; 0 if it cannot be done now. Called several times a second. The scale: 0.1 patrol, 0.75 a far enemy,
    /// 1.5 a near enemy, 2 or 3 an order to move or to attack.
    /// </summary>
    public abstract float GetTaskWeight();

    /// <summary>Begins or resumes the task.</summary>
    public abstract void Enter();

    /// <summary>Called four times a second while the task is active.</summary>
    public abstract void Update(float deltaTime);

    /// <summary>Leaves the task.</summary>
    public virtual void Exit() { }

    /// <summary>Called when the bot has noticed who shot at it, whether the task is active or not.</summary>
    public virtual void OnAttacked(BaseInitSystem attacker) { }

    /// <summary>What the bot is doing, for developers.</summary>
    public virtual string GetDebugLabel() => GetType().Name;

    public virtual void OnRecycled()
    {
        Vehicle = null;
        botTask = null;
    }
}

/// <summary>Provides the present target of a bot.</summary>
public interface IBotTargetProvider
{
    BaseInitSystem? GetCurrentTarget();
}
