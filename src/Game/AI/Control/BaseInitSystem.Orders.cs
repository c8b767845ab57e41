using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

// Passes orders to the bot that drives a unit.
public abstract partial class BaseInitSystem
{
    /// <summary>The tasks of the bot that drives this unit, or null.</summary>
    public virtual BotTaskContainer? GetBotTasks() => null;

    /// <summary>The path of the bot that drives this unit, if any.</summary>
    public IBotPathProvider? GetBotPathProvider() => basePawn?.Controller as IBotPathProvider;

    /// <summary>Finds the order of the bot that drives this unit. False if the unit is not alive, no bot drives it, or the bot takes no orders.</summary>
    public bool TryGetCommanderTask([NotNullWhen(true)] out CommanderTask? task)
    {
        task = null;
        return IsAlive && GetBotTasks()?.TryGetTask(out task) == true;
    }

    /// <summary>
    /// Gives the unit's bot an order, and shows orders to attack, defend or follow above the unit. Without a bot that takes orders, None
    /// still removes the order that is shown, and all others have no effect.
    /// </summary>
    /// <param name="taskType">The order.</param>
    /// <param name="position">Where to go; zero keeps the last destination.</param>
    /// <param name="followTransform">Whom to follow.</param>
    public virtual void SetCommanderTask(ECommanderTaskType taskType, Vector3 position, Transform? followTransform)
    {
        bool isTaken = TryGetCommanderTask(out CommanderTask? order);
        if (isTaken || taskType == ECommanderTaskType.None)
            ShowOrder(taskType);
        if (!isTaken)
            return;

        order!.AttackTarget.Set(null);
        if (position.LengthSquared() > 0.01f)
            order.Destination.Set(position);
        order.FollowTransform.Set(followTransform);
        order.CommanderTaskType.Set(taskType);
    }

    public virtual void SetCommanderAttackTarget(BaseInitSystem? target)
    {
        if (target is not { IsAlive: true } || !TeamManager.IsEnemy(OwnerTeam, target.OwnerTeam) || !TryGetCommanderTask(out CommanderTask? order))
            return;

        ShowOrder(ECommanderTaskType.Attack);
        order.Destination.Set(target.GetPosition());
        order.FollowTransform.Set(null);
        order.AttackTarget.Set(target);
        order.CommanderTaskType.Set(ECommanderTaskType.Attack);
    }

    private void ShowOrder(ECommanderTaskType taskType)
    {
        switch (taskType)
        {
            case ECommanderTaskType.None or ECommanderTaskType.Move:
                GetIdentity()?.HideSetTacticAction();
                break;
            case ECommanderTaskType.Defence:
                GetIdentity()?.SetTacticAction(EClientTacticAction.Defence);
                break;
            case ECommanderTaskType.Attack:
                GetIdentity()?.SetTacticAction(EClientTacticAction.Attack);
                break;
            case ECommanderTaskType.Follow:
                GetIdentity()?.SetTacticAction(EClientTacticAction.FollowMe);
                break;
        }
    }
}
