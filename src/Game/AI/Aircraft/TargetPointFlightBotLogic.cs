namespace Vantrel.Core;

/// <summary>Bot logic that flies an aircraft towards a given point.</summary>
public class TargetPointFlightBotLogic : FlightBotLogic
{
    /// <summary>
    /// A helicopter travels by lowering its nose: it aims this many metres below the point for each metre of distance, until it is
    /// this near.
    /// </summary>
    private const float DipPerMetre = 0.9063078f, NearDistance = 50;

    private Vector3 _targetPos;

    public FlightAutopilot autopilot { get; private set; } = null!;

    public override void Initialize(FlightBotThinkData data)
    {
        base.Initialize(data);
        autopilot = new FlightAutopilot(data.flightSimulation);
    }

    /// <summary>Height above which a helicopter stops climbing. It needs this limit, since this logic never touches the throttle.</summary>
    public virtual float GetHelicoperHeightLimit() => 0;

    public virtual void SetTargetPoint(Vector3 targetPos) => _targetPos = targetPos;

    public override void Think(FlightBotThinkData botThink)
    {
        Vector3 goal = _targetPos;
        if (autopilot.flightCausualType != eFlightCausualType.Fighter)
        {
            RigidBody body = autopilot.planeRig;
            if (body.Position.Y > GetHelicoperHeightLimit() && body.Velocity.Y > 0)
                body.Velocity = body.Velocity with { Y = 0 };

            float distance = ((goal - body.Position) with { Y = 0 }).Length();
            if (distance > NearDistance)
                goal.Y -= DipPerMetre * distance;
        }

        autopilot.FlyTowards(goal);
    }
}

/// <summary>Logic of a bot that never fights: flies to random points around the place where the aircraft started.</summary>
public sealed class TrainFlightBotLogic : TargetPointFlightBotLogic
{
    private const float CHANGE_WAY_POINT_INTEVERAL = 20;
    private const float WAY_POINT_RANGE = 2500;
    private const float FLY_HEIGHT = 300;

    private Vector3 _startPos;
    private float _secondsOnWay;

    public override void Initialize(FlightBotThinkData data)
    {
        base.Initialize(data);
        _startPos = data.flightInitSystem.Anchor.Position + Vector3.UnitY * FLY_HEIGHT;
        ChangeWayPoint();
    }

    public override float GetHelicoperHeightLimit() => _startPos.Y;

    public override void Think(FlightBotThinkData botThink)
    {
        base.Think(botThink);
        _secondsOnWay += Physics.FixedStep;
        if (_secondsOnWay > CHANGE_WAY_POINT_INTEVERAL)
            ChangeWayPoint();
    }

    private void ChangeWayPoint()
    {
        Vector2 offset = Rand.Game.InCircle() * WAY_POINT_RANGE;
        SetTargetPoint(_startPos + new Vector3(offset.X, 0, offset.Y));
        _secondsOnWay = 0;
    }
}
