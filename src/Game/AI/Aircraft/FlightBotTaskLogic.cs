namespace Vantrel.Core;

/// <summary>A pilot who fights: he patrols, attacks and takes orders, and steers along the way that his present task has planned.</summary>
public sealed class FlightBotTaskLogic : FlightBotLogic
{
    private const float FirstWay = 500;

    private BotTaskContainer? _container;
    private FlightAutopilot _autopilot = null!;
    private FlightPathFollowerBase _pathFollower = null!;

    private bool IsHelicopter => _autopilot.flightCausualType == eFlightCausualType.Helicopter;

    /// <summary>Null once he has let go.</summary>
    public BotTaskContainer? GetContainer() => _container;

    public FlightPathFollowerBase GetPathFollower() => _pathFollower;

    public override void Initialize(FlightBotThinkData data)
    {
        base.Initialize(data);
        _autopilot = data.autopilot = new FlightAutopilot(data.flightSimulation);
        _pathFollower = data.pathFollower = IsHelicopter ? new HelicopterPathFollower() : new FlighterPathFollower();
        _pathFollower.destination = _autopilot.planeRig.Position + _autopilot.planeTrans.Forward * FirstWay;
        _container = RecycleClassManager.Get<BotTaskContainer>();
        _container.Vehicle = data.flightInitSystem;
        if (IsHelicopter)
        {
            Teach<HelicopterPatrolHandler, HelicopterPatrolTask>();
            Teach<HelicopterAttackHandler, HelicopterAttackTask>();
        }
        else
        {
            Teach<FighterPatrolHandler, FighterPatrolTask>();
            Teach<FighterAirAttackHandler, FighterAirAttackTask>();
        }

        Teach<FlightCommanderHandler, CommanderTask>();
    }

    public override void Think(FlightBotThinkData botThink)
    {
        // He never touches the throttle, so a helicopter has to be held below the place where it started.
        RigidBody body = _autopilot.planeRig;
        if (IsHelicopter && body.Position.Y > botThink.flightInitSystem.Transform.Position.Y && body.Velocity.Y > 0)
            body.Velocity = body.Velocity with { Y = 0 };
        _autopilot.FlyTowards(_pathFollower.GetCurrentTarget(body.Position));
    }

    public override void OnQuarterTicked(float deltaTime) => _container?.Tick(deltaTime);

    public override void OnAttacked(BaseInitSystem attacker) => _container?.OnAttacked(attacker);

    public override void OnDestroyed()
    {
        if (_container is null)
            return;

        // Whoever takes over must not find the triggers held.
        thinkData.flightInitSystem.flightComponents.SetFirePressed(false, false, false);
        RecycleClassManager.Return(_container);
        _container = null;
    }

    private void Teach<THandler, TTask>() where THandler : AbstractFlightTaskHandler, new() where TTask : AbstractBotTask, new()
    {
        _container!.AddHandler<THandler>().SetFlightContext(_autopilot, _pathFollower, thinkData);
        _container.AddTask<TTask>();
    }
}
