namespace Vantrel.Core;

[LuaApi]
public enum ECaptureStage { None = 0, Capturing = 1, Own = 2 }

/// <summary>A zone of the map that the sides fight for, and its state.</summary>
[LuaApi]
public sealed class CaptureZoneInfo(string zoneName, Vector3 point, float radius) : IIndex
{
    public const float maxCaptureProgress = ZoneRules.Taken;

    /// <summary>An enemy wears a zone down at half the speed at which it would take an empty one.</summary>
    public const float captureSpeed = 1, retreatSpeed = ZoneRules.RetreatSpeed;

    private long _index;

    public string zoneName { get; } = zoneName;
    public Vector3 point { get; } = point;

    /// <summary>In metres.</summary>
    public float radius { get; } = radius;

    /// <summary>From 0 to 1.</summary>
    public float currentCaptureProgress { get; set; }

    /// <summary>The side that the capture progress belongs to.</summary>
    public TeamManager.Team capturingTeam { get; set; } = TeamManager.Team.none;
    public ECaptureStage captureStage { get; set; }

    public bool IsComplete() => currentCaptureProgress >= maxCaptureProgress;

    /// <summary>Whether a side holds all of it.</summary>
    public bool IsHeldBy(TeamManager.Team team) => IsComplete() && capturingTeam == team;

    /// <summary>Advances the capture of the zone by a side.</summary>
    /// <param name="delta">What this adds to the progress in an empty zone.</param>
    public void Capturing(TeamManager.Team team, float delta)
    {
        (float progress, TeamManager.Team holder) = (currentCaptureProgress, capturingTeam);
        if (ZoneRules.Step(ref progress, ref holder, team, TeamManager.Team.none, delta * captureSpeed))
            captureStage = ECaptureStage.Capturing;
        (currentCaptureProgress, capturingTeam) = (progress, holder);
        if (IsComplete())
            captureStage = ECaptureStage.Own;
    }

    /// <summary>Sets the state of the zone directly.</summary>
    public void SetZoneStatus(float progress, TeamManager.Team team, ECaptureStage stage)
    {
        currentCaptureProgress = progress;
        capturingTeam = team;
        captureStage = stage;
    }

    public void SetIndex(long index) => _index = index;
    public long GetIndex() => _index;
}
