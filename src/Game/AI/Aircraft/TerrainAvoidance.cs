using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

/// <summary>Terrain avoidance of a bot's aeroplane: pulls up in time, and goes round mountains that it could not climb over.</summary>
internal sealed class TerrainAvoidance(RigidBody body, FlightPathFollowerBase path)
{
    private const float NextStretch = 500;

    /// <summary>Up to this descent in m/s, the minimum height is margin enough. Pulling out of a faster one takes this many seconds.</summary>
    private const float SafeDescent = 50, PullOutSeconds = 4.5f;

    /// <summary>
    /// The land ahead is sampled at this many points, this many metres apart. In a turn, the heading changes by at most this many degrees
    /// between them.
    /// </summary>
    private const int Probes = 12;
    private const float ProbeSpacing = 180, TurnBetweenProbes = 15;

    /// <summary>Metres of height for each metre of distance, as long as the aeroplane is fast.</summary>
    private const float SurestClimb = 0.3f;

    /// <summary>If mountains are in the way, other headings all round are tried, this many degrees apart.</summary>
    private const int DetourAngle = 30;

    /// <summary>Direction that leads round a mountain; null unless the aeroplane makes a detour.</summary>
    private Vector3? _detour;

    /// <summary>Called every physics step. Returns the given point if the way is clear, or else another point to steer at.</summary>
    public Vector3 AvoidTerrain(Vector3 point) =>
        _detour is null && !IsTooLow() ? point : body.Position + ((_detour ?? FlatHeading(body.Velocity)) + Vector3.UnitY) * NextStretch;

    /// <summary>Looks for mountains on the way to the point. Called a few times a second.</summary>
    public void UpdateDetour(Vector3 point)
    {
        Vector3 course = FlatHeading(body.Velocity), offset = VectorMath.Horizontal(point - body.Position);
        float wanted = offset.Length() < 1 ? 0 : Turn.Signed(course, offset, Vector3.UnitY), best = wanted, mostRoom = float.MinValue;
        Try(wanted);

        // An aeroplane that has begun to go round a mountain on one side prefers that side.
        if (_detour is { } former)
            Try(Turn.Signed(course, former, Vector3.UnitY));
        for (int angle = DetourAngle; angle <= 180; angle += DetourAngle)
        {
            Try(MathF.IEEERemainder(wanted + angle, 360));
            Try(MathF.IEEERemainder(wanted - angle, 360));
        }

        // In a dive, the aeroplane pulls up before it turns.
        _detour = best == wanted || -body.Velocity.Y > SafeDescent ? null : Vector3.Transform(course, Turn.About(Vector3.UnitY, best));

        void Try(float turnAngle)
        {
            if (mostRoom < path.Floor / 2 && GetMinClearance(course, turnAngle) is var clearance && clearance > mostRoom)
                (best, mostRoom) = (turnAngle, clearance);
        }
    }

    /// <summary>Checks the height above the land now, and at the points passed while pulling out.</summary>
    private bool IsTooLow()
    {
        float floor = path.Floor + MathF.Max(0, -body.Velocity.Y - SafeDescent) * PullOutSeconds;
        return IsLowIn(0) || IsLowIn(PullOutSeconds / 2) || IsLowIn(PullOutSeconds);

        bool IsLowIn(float seconds) => body.Position.Y - GetTerrainHeight(body.Position + VectorMath.Horizontal(body.Velocity) * seconds) < floor;
    }

    /// <summary>The least height above the land ahead, with a turn by this many degrees and a climb for as long as the speed lasts.</summary>
    private float GetMinClearance(Vector3 course, float turnAngle)
    {
        float reserve = body.Velocity.LengthSquared() - FlightBotTaskLogic.MinClimbSpeed * FlightBotTaskLogic.MinClimbSpeed;
        float height = MathF.Max(0, reserve / (2 * SemiRealisticAeroCompute.Gravity)), clearance = float.MaxValue;
        Vector3 position = body.Position;
        for (int i = 1; i <= Probes; i++)
        {
            position += course * ProbeSpacing;
            clearance = MathF.Min(clearance, body.Position.Y + MathF.Min(height, i * ProbeSpacing * SurestClimb) - GetTerrainHeight(position));
            float turn = Math.Clamp(turnAngle, -TurnBetweenProbes, TurnBetweenProbes);
            (turnAngle, course) = (turnAngle - turn, Vector3.Transform(course, Turn.About(Vector3.UnitY, turn)));
        }

        return clearance;
    }
}
