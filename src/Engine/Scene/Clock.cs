using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>Real time as a scene host sees it.</summary>
public interface IClock
{
    /// <summary>Seconds since the clock was made.</summary>
    double RealNow { get; }

    /// <summary>True if time advances only with frames, so that two runs are equal.</summary>
    bool IsStepped { get; }

    void Advance(double dt);
}

/// <summary>Real time of this computer.</summary>
public sealed class WallClock : IClock
{
    private readonly long _start = Stopwatch.GetTimestamp();

    public double RealNow => Stopwatch.GetElapsedTime(_start).TotalSeconds;
    public bool IsStepped => false;
    public void Advance(double dt) { }
}

/// <summary>Deterministic clock: advances by exactly the length of each frame, however long the frame really takes.</summary>
public sealed class StepClock : IClock
{
    public double RealNow { get; private set; }
    public bool IsStepped => true;
    public void Advance(double dt) => RealNow += dt;
}
