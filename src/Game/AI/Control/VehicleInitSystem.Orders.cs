using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

// How orders reach the bot of a vehicle.
public sealed partial class VehicleInitSystem
{
    /// <summary>Null unless a bot drives it.</summary>
    public IBotPathProvider? GetBotPathProvider() => basePawn?.Controller as IBotPathProvider;

    /// <summary>False unless a bot that takes orders drives it.</summary>
    public bool TryGetCommanderTask([NotNullWhen(true)] out CommanderTask? task)
    {
        task = null;
        return IsAlive && (thinkLogic as TankBotTaskLogic)?.GetContainer()?.TryGetTask(out task) == true;
    }

    /// <param name="taskType">The order.</param>
    /// <param name="position">Where to; zero keeps the last place.</param>
    /// <param name="followTransform">Whom to follow.</param>
    public override void SetCommanderTask(ECommanderTaskType taskType, Vector3 position, Transform? followTransform)
    {
        base.SetCommanderTask(taskType, position, followTransform);
        if (!TryGetCommanderTask(out CommanderTask? order))
            return;

        order.AttackTarget.Set(null);
        if (position.LengthSquared() > 0.01f)
            order.Destination.Set(position);
        order.FollowTransform.Set(followTransform);
        order.CommanderTaskType.Set(taskType);
    }

    public override void SetCommanderAttackTarget(BaseInitSystem? target)
    {
        base.SetCommanderAttackTarget(target);
        if (target is not { IsAlive: true } || !TeamManager.IsEnemy(OwnerTeam, target.OwnerTeam) || !TryGetCommanderTask(out CommanderTask? order))
            return;

        order.Destination.Set(target.GetPosition());
        order.FollowTransform.Set(null);
        order.AttackTarget.Set(target);
        order.CommanderTaskType.Set(ECommanderTaskType.Attack);
    }
}
