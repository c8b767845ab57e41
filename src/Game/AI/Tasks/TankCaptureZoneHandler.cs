namespace Vantrel.Core;

/// <summary>Drives into a capture zone and stays there until it is taken, with the front towards the enemy.</summary>
public sealed class TankCaptureZoneHandler : AbstractTankTaskHandler
{
    /// <summary>Maximum weight of the task: lower than that of a fight, which comes first.</summary>
    private const float MaxWeight = 0.7f;

    /// <summary>Zones within this distance, in metres, are more urgent than farther ones.</summary>
    private const float NearZone = 100;

    /// <summary>In seconds.</summary>
    private const float ThreatScanInterval = 2;

    /// <summary>
    /// A zone that is not taken after this many seconds probably has an enemy in it somewhere: the bot drives on for a
    /// while, to another position in it.
    /// </summary>
    private const float MaxStandTime = 35, ShiftTime = 8;

    /// <summary>A bot stops only this many metres inside: on the very edge it would leave the zone whenever it turns.</summary>
    private const float Margin = 4;

    private CaptureZoneInfo? _zone;
    private float _threatScanTimer, _stood, _shiftUntil;
    private int _shifts;

    private CaptureZoneTask? Task => (CaptureZoneTask?)botTask;
    private CaptureZoneInfo? WantedZone => Task is { } task ? CaptureZoneManager.Instance.GetCaptureZone(task.ZoneId) : null;

    public override Type GetHandlerTaskType() => typeof(CaptureZoneTask);

    public override float GetTaskWeight()
    {
        if (WantedZone is not { } zone || zone.IsHeldBy(Tank.OwnerTeam))
            return 0;

        float weight = Task!.Weight;
        if (zone.capturingTeam != Tank.OwnerTeam && zone.capturingTeam != TeamManager.Team.none)
            weight *= 1.5f;
        if (Vector3.Distance(Tank.GetPosition(), zone.point) < NearZone)
            weight *= 1.2f;
        return MathF.Min(weight, MaxWeight);
    }

    public override void Enter()
    {
        base.Enter();
        PathFollower.intent = MovementIntent.Default;
        _threatScanTimer = 0;
        GoTo(WantedZone);
    }

    public override void Update(float deltaTime)
    {
        // The bot finishes a capture before it drives to another zone.
        if (WantedZone is { } wanted && wanted != _zone && (_zone is null || _zone.IsHeldBy(Tank.OwnerTeam) || !IsInZone()))
            GoTo(wanted);

        if (_stood > MaxStandTime)
        {
            _shifts++;
            _shiftUntil = GameTime.Now + ShiftTime;
            GoTo(_zone);
        }

        PathFollower.isStopped = GameTime.Now >= _shiftUntil && IsInZone(PathFollower.isStopped ? 0 : Margin);
        if (!IsInZone())
            return;

        _stood += deltaTime;
        _threatScanTimer -= deltaTime;
        if (_threatScanTimer > 0)
            return;

        _threatScanTimer = ThreatScanInterval;
        RefreshGroundTargets();
        if (groundTargets is [var enemy, ..])
            PathFollower.intent = new MovementIntent(enemy.GetPosition());
    }

    public override void Exit() => PathFollower.isStopped = false;

    public override string GetDebugLabel() =>
        _zone is null ? "CaptureZone [No Zone]" : $"CaptureZone [{(IsInZone() ? "InZone" : "Moving")}] → {_zone.zoneName}";

    public override void OnRecycled()
    {
        base.OnRecycled();
        _zone = null;
        _threatScanTimer = _stood = _shiftUntil = 0;
        _shifts = 0;
    }

    private bool IsInZone(float margin = 0) => _zone is not null && VectorMath.Horizontal(Tank.GetPosition() - _zone.point).Length() < _zone.radius - margin;

    private void GoTo(CaptureZoneInfo? zone)
    {
        _zone = zone;
        _stood = 0;
        PathFollower.isStopped = false;
        if (zone is null)
            return;

        // Spread the bots over a ring by the golden angle, which keeps successive positions far apart.
        const float goldenAngle = 137.5f, ring = 0.4f;
        (float sin, float cos) = MathF.SinCos((Tank.GetIndex() + _shifts) * goldenAngle * Turn.ToRadians);
        PathFollower.SetDestination(zone.point + new Vector3(cos, 0, sin) * (ring * zone.radius));
    }
}
