namespace Vantrel.Core;

/// <summary>Task logic of a flying bot: patrols, attacks, takes orders, and steers along the path of the active task.</summary>
public sealed class FlightBotTaskLogic : FlightBotLogic
{
    private const float FirstWay = 500;

    /// <summary>Aeroplanes cruise on this many levels, this many metres apart.</summary>
    private const int Levels = 7, LevelSpacing = 20;

    /// <summary>In m/s: at or below this speed an aeroplane cannot climb, and with this reserve above it, it may climb at 45°.</summary>
    internal const float MinClimbSpeed = 70;
    private const float ClimbReserve = 50;

    /// <summary>
    /// An aeroplane never steers further aside than this, in degrees: steering at a point behind it might push the nose down.
    /// Wings carry less in a bank, so beyond the angle at which it may be aiming, it also steers higher, by up to this
    /// many metres for each metre of distance.
    /// </summary>
    private const float MaxSteerDegrees = 75, AimingAngle = 15, RiseInTurn = 0.3f;

    private BotTaskContainer? _container;
    private FlightAutopilot _autopilot = null!;
    private FlightPathFollowerBase _pathFollower = null!;

    /// <summary>Null for a helicopter, whose path follower avoids the terrain itself.</summary>
    private TerrainAvoidance? _terrainAvoidance;

    internal override BaseInitSystem? CurrentTarget => _container?.GetCurrentTarget();

    private bool IsHelicopter => _autopilot.flightCausualType == eFlightCausualType.Helicopter;

    /// <summary>The bot's tasks; null while it does not have the controls.</summary>
    public BotTaskContainer? GetContainer() => _container;

    public FlightPathFollowerBase GetPathFollower() => _pathFollower;

    public override void Initialize(FlightBotThinkData data)
    {
        base.Initialize(data);
        _autopilot = data.autopilot = new FlightAutopilot(data.flightSimulation);
        _pathFollower = data.pathFollower = IsHelicopter ? new HelicopterPathFollower() : new FlighterPathFollower { Separation = data.flightInitSystem.GetIndex() % Levels * LevelSpacing };
        _terrainAvoidance = IsHelicopter ? null : new TerrainAvoidance(_autopilot.planeRig, _pathFollower);
        _pathFollower.destination = _autopilot.planeRig.Position + _autopilot.planeTrans.Forward * FirstWay;
        _container = RecycleClassManager.Get<BotTaskContainer>();
        _container.Vehicle = data.flightInitSystem;
        AbstractFlightAttackHandler attack;
        if (IsHelicopter)
        {
            AddHandler<HelicopterPatrolHandler, HelicopterPatrolTask>();
            attack = AddHandler<HelicopterAttackHandler, HelicopterAttackTask>();
        }
        else
        {
            AddHandler<FighterPatrolHandler, FighterPatrolTask>();
            attack = AddHandler<FighterAirAttackHandler, FighterAirAttackTask>();
        }

        AddHandler<FlightCommanderHandler, CommanderTask>().Attack = attack;
        ResetControls(data.flightSimulation);
    }

    public override void Think(FlightBotThinkData botThink)
    {
        // A level helicopter never stops climbing, so it is held below the height at which it started. It sinks by leaning
        // forward, and in low gravity full power would carry it even then. The rules may change in the middle of a battle.
        RigidBody body = _autopilot.planeRig;
        if (IsHelicopter)
            botThink.flightSimulation.throttle = 100 * MathF.Min(GameDataManager.GravityScale, 1);
        if (IsHelicopter && body.Position.Y > botThink.flightInitSystem.Anchor.Position.Y && body.Velocity.Y > 0)
            body.Velocity = body.Velocity with { Y = 0 };
        Vector3 point = _pathFollower.GetCurrentTarget(body.Position);
        _autopilot.FlyTowards(_terrainAvoidance is null ? point : WithinReach(Banked(_terrainAvoidance.AvoidTerrain(point), body), body));
        (_container?.GetCurrentHandler() as AbstractFlightTaskHandler)?.WatchSights();
    }

    public override void OnQuarterTicked(float deltaTime)
    {
        _container?.Tick(deltaTime);
        _terrainAvoidance?.UpdateDetour(_pathFollower.GetCurrentTarget(_autopilot.planeRig.Position));
    }

    public override void OnAttacked(BaseInitSystem attacker) => _container?.OnAttacked(attacker);

    public override void OnDestroyed()
    {
        if (_container is null)
            return;

        // The next pilot must not find the triggers held.
        thinkData.flightInitSystem.flightComponents.SetFirePressed(false, false, false);
        RecycleClassManager.Return(_container);
        _container = null;
    }

    /// <summary>Resets the controls that a player may have changed.</summary>
    private static void ResetControls(FlightSimulation aircraft)
    {
        (aircraft.throttle, aircraft.isBrake) = (100, false);
        aircraft.isEngineRunning.Set(true);
        aircraft.isHovered.Set(false);
        aircraft.isGearDown.Set(false);
        aircraft.flapType.Set(FlapType.None);
    }

    private static Vector3 Banked(Vector3 point, RigidBody body)
    {
        Vector3 direction = point - body.Position, level = VectorMath.Horizontal(direction), heading = FlightPathFollowerBase.FlatHeading(body.Velocity);
        float bearing = Math.Clamp(Turn.Signed(heading, level, Vector3.UnitY), -MaxSteerDegrees, MaxSteerDegrees), rise = RiseInTurn * MathF.Max(0, (MathF.Abs(bearing) - AimingAngle) / (MaxSteerDegrees - AimingAngle));
        return body.Position + (Vector3.Transform(heading, Turn.About(Vector3.UnitY, bearing)) + Vector3.UnitY * rise) * level.Length() + Vector3.UnitY * direction.Y;
    }

    /// <summary>Limits the climb: an aeroplane that pulls at a point too high for its speed ends up sinking with its nose in the air.</summary>
    private static Vector3 WithinReach(Vector3 point, RigidBody body)
    {
        Vector3 offset = point - body.Position;
        if (offset.Y <= 0)
            return point;

        Vector3 level = VectorMath.Horizontal(offset);
        if (level.Length() < 1)
            level = FlightPathFollowerBase.FlatHeading(body.Velocity) * FirstWay;
        return body.Position + level with { Y = MathF.Min(offset.Y, level.Length() * GetMaxClimbSlope(body)) };
    }

    /// <summary>Metres of height for each metre of distance at the present speed. Negative when too slow: the aeroplane has to sink.</summary>
    private static float GetMaxClimbSlope(RigidBody body) => (body.Velocity.Length() - MinClimbSpeed) / ClimbReserve;

    private THandler AddHandler<THandler, TTask>() where THandler : AbstractFlightTaskHandler, new() where TTask : AbstractBotTask, new()
    {
        THandler handler = _container!.AddHandler<THandler>();
        handler.SetFlightContext(_autopilot, _pathFollower, thinkData);
        _container.AddTask<TTask>();
        return handler;
    }
}
