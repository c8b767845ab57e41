/*
 * Steers an aircraft at an enemy aircraft or at random points around its start. Each Think first
 * lets the base class fly towards the point chosen earlier, then sets the point for the next step
 * and the triggers. Initialize therefore has to choose a first point, and OnDestroyed has to
 * remove the spawn listener that Initialize added.
 */
using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

/// <summary>Simple dogfight logic: flies at the first enemy aircraft and fires when it is ahead, or else flies to random points.</summary>
public sealed class SimpleFlightBotLogic : TargetPointFlightBotLogic
{
    private const float CHANGE_WAY_POINT_INTEVERAL = 10;
    private const float WAY_POINT_RANGE = 2500;
    private const float MIN_HEIGHT = 300;
    private const float GroundProbe = 500, MinClearance = 150, MinDistance = 400, FireAngle = 15;

    private Vector3 _startPos;
    private float _secondsOnWay, _groundHeight;
    private BaseInitSystem? _enemy;

    public override void Initialize(FlightBotThinkData data)
    {
        base.Initialize(data);
        _startPos = data.flightInitSystem.Anchor.Position;
        FindEnemy();
        ChangeWayPoint();
        GameEventManager.OnNewVehicleSpawned.AddListener(OnVehicleVehicleSpawned);
    }

    public override void OnDestroyed() => GameEventManager.OnNewVehicleSpawned.RemoveListener(OnVehicleVehicleSpawned);

    /// <summary>
    /// The base class stops helicopters from climbing above their starting height.
    /// </summary>
    public override float GetHelicoperHeightLimit() => _startPos.Y;

    public override void Think(FlightBotThinkData botThink)
    {
        base.Think(botThink);
        Vector3 position = autopilot.planeRig.Position;
        bool seesGround = Physics.Raycast(position, -Vector3.UnitY, out RayHit ground, GroundProbe, TerrainMask);
        // Without ground within 500 m below, the height counts as 0, so points are then kept at
        // 300 or higher.
        _groundHeight = seesGround ? ground.Point.Y : 0;

        bool fires = false;
        // Within 400 m of the enemy or 150 m of the ground, the chase pauses: the last point stays
        // until the waypoint timer, which runs only outside a chase, passes 10 seconds.
        if (_enemy.Exists() && _enemy.GetBotPoint()?.Position is { } point && !(seesGround && ground.Distance <= MinClearance) && VectorMath.Horizontal(point - position).Length() > MinDistance)
        {
            fires = Turn.Between(autopilot.planeTrans.Forward, point - position) < FireAngle;
            // Only the steering point is raised: with ground at 200 and an enemy at 350, the
            // aircraft steers at 500, while turrets and the firing angle use 350.
            SetTargetPoint(point with { Y = MathF.Max(point.Y, _groundHeight + MIN_HEIGHT) });
            botThink.flightInitSystem.flightComponents.turretTarget!.Position = point;
        }
        else if ((_secondsOnWay += Physics.FixedStep) > CHANGE_WAY_POINT_INTEVERAL)
        {
            ChangeWayPoint();
        }

        botThink.flightInitSystem.flightComponents.SetFirePressed(fires, fires, fires, torpedoes: false);
    }

    private void OnVehicleVehicleSpawned(BaseInitSystem vehicle) => FindEnemy();

    /// <summary>
    /// Takes the first match, not the nearest, and keeps the former enemy if there is none.
    /// </summary>
    private void FindEnemy() => _enemy = Identity.GlobalTeamList.Select(static identity => identity.baseInitSystem).OfType<FlightInitSystem>()
        .FirstOrDefault(aircraft => aircraft.OwnerTeam != thinkData.team && !aircraft.IsDestroyed) ?? _enemy;

    private void ChangeWayPoint()
    {
        Vector2 offset = Rand.Game.InCircle() * WAY_POINT_RANGE;
        SetTargetPoint(new Vector3(_startPos.X + offset.X, MathF.Max(_startPos.Y, _groundHeight + MIN_HEIGHT), _startPos.Z + offset.Y));
        _secondsOnWay = 0;
    }
}
