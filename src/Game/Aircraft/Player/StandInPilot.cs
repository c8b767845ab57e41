namespace Vantrel.Core;

/// <summary>
/// Flies an aircraft while its pilot looks at something else: a helicopter hovers, an aeroplane
/// circles, and one on the ground stays there. The pilot gets the controls back as they were.
/// </summary>
public sealed class StandInPilot(FlightSimulation aircraft)
{
    private const float FullThrottle = 100;

    /// <summary>In metres: radius of the circle, distance to the point ahead on it, and minimum height above the ground.</summary>
    private const float Radius = 1000, LookAhead = 500, Clearance = 200;

    private readonly FlightAutopilot _autopilot = new(aircraft);
    private readonly Vector3 _centre = aircraft.planeRig.Position + FlightPathFollowerBase.FlatHeading(aircraft.planeRig.Transform.Right) * Radius;
    private readonly Vector3 _level = FlightPathFollowerBase.FlatHeading(aircraft.planeRig.Transform.Forward);
    private (float Throttle, bool IsRunning, bool IsHovering)? _savedControls;
    private bool _isParked;

    private bool IsHelicopter => _autopilot.flightCausualType == eFlightCausualType.Helicopter;

    /// <summary>Call once a step. The first step takes over the controls, so they stay unchanged while the game is paused.</summary>
    public void Fly()
    {
        if (_savedControls is null)
            TakeControls();
        if (_isParked)
            return;

        Vector3 position = aircraft.planeRig.Position;
        _autopilot.isHovering = IsHelicopter;
        _autopilot.FlyTowards(IsHelicopter ? position + _level * LookAhead : AheadOnCircle(position));
    }

    /// <summary>Returns the controls to the pilot.</summary>
    public void Leave()
    {
        if (_savedControls is not var (throttle, isRunning, isHovering))
            return;

        aircraft.throttle = throttle;
        aircraft.isBrake = false;
        aircraft.isEngineRunning.Set(isRunning);
        aircraft.isHovered.Set(isHovering);
    }

    private void TakeControls()
    {
        _savedControls = (aircraft.throttle, aircraft.isEngineRunning.Get(), aircraft.isHovered.Get());
        _isParked = aircraft.IsAnyColliderOnGround();
        (aircraft.throttle, aircraft.isBrake) = (_isParked ? 0 : FullThrottle, _isParked);
        if (_isParked)
        {
            aircraft.yaw = aircraft.pitch = aircraft.roll = 0;
            return;
        }

        aircraft.isEngineRunning.Set(true);
        aircraft.isHovered.Set(IsHelicopter);
    }

    private Vector3 AheadOnCircle(Vector3 position)
    {
        Vector3 outwards = FlightPathFollowerBase.FlatHeading(position - _centre);
        Vector3 ahead = _centre + Vector3.Transform(outwards, Turn.About(Vector3.UnitY, LookAhead / Radius * Turn.ToDegrees)) * Radius;
        return FlightPathFollowerBase.AtLeast(ahead, Clearance);
    }
}
