/*
 * Ties a soldier's bot to a pooled task container, which lives from activation to deactivation.
 * Quarter ticks and hits are only passed on to it. The handlers' weights give the ranking: 1.75 or
 * 2 for an order, 0.75 or 1.5 for an attack, 0.1 for a patrol.
 */
namespace Vantrel.Core.FPS;

public struct ArmyBotTaskLogicConfig
{
    public ArmyInitSystem armyInitSystem;
}

/// <summary>The tasks of a soldier's bot: orders first, then attacks if he is an attacker, and otherwise patrols.</summary>
public sealed class ArmyBotTaskLogic : GameComponent<ArmyBotTaskLogicConfig>, IQuarterTickable
{
    private BotTaskContainer? _container;

    public BotTaskContainer? GetContainer() => _container;

    public override void OnActivate()
    {
        base.OnActivate();
        _container = RecycleClassManager.Get<BotTaskContainer>();
        _container.Vehicle = Config.armyInitSystem;
        _container.AddHandler<ArmyPatrolHandler>();
        // Other soldiers still shoot while under an order, because ArmyCommanderHandler finds its
        // own targets.
        if (Config.armyInitSystem.isAttackBot)
        {
            _container.AddHandler<ArmyAttackHandler>();
            _container.AddTask<AttackBotTask>();
        }

        _container.AddTask<PatrolBotTask>();
        _container.AddHandler<ArmyCommanderHandler>();
        _container.AddTask<CommanderTask>();
    }

    public void QuarterTick(float interval) => _container?.Tick(interval);

    public void OnAttacked(BaseInitSystem attacker) => _container?.OnAttacked(attacker);

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        RecycleClassManager.Return(_container);
        // Later ticks and hits must not reach a container that is back in the pool.
        _container = null;
    }
}
