using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

// How orders reach the bot of a unit.
public abstract partial class BaseInitSystem
{
    /// <summary>The tasks of the bot that drives this unit; null if no bot drives it, or one without tasks.</summary>
    public virtual BotTaskContainer? GetBotTasks() => null;

    /// <summary>Null unless a bot drives it.</summary>
    public IBotPathProvider? GetBotPathProvider() => basePawn?.Controller as IBotPathProvider;

    /// <summary>False unless a bot that takes orders drives it.</summary>
    public bool TryGetCommanderTask([NotNullWhen(true)] out CommanderTask? task)
    {
        task = null;
        return IsAlive && GetBotTasks()?.TryGetTask(out task) == true;
    }

    /// <summary>Gives its bot an order, and shows that above the unit. Without a bot that takes orders it only takes away what is shown.</summary>
    /// <param name="taskType">The order.</param>
    /// <param name="position">Where to; zero keeps the last place.</param>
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
