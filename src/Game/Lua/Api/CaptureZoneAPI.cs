namespace Vantrel.Core;

/// <summary>The capture zones of the battle.</summary>
[LuaApi]
public static class CaptureZoneAPI
{
    /// <summary>Makes a round zone that nobody holds yet.</summary>
    /// <param name="name">What the player reads on the map.</param>
    /// <param name="position">Position of the centre.</param>
    /// <param name="radius">In metres.</param>
    /// <returns>The zone's id.</returns>
    public static long AddCaptureZone(string name, Vector3 position, float radius)
    {
        long id = CaptureZoneManager.Instance.AddCaptureZone(name, position, radius);
        LuaOwner.RegisterCleanup((nameof(AddCaptureZone), id), () => CaptureZoneManager.Instance.RemoveCaptureZone(id));
        return id;
    }

    /// <summary>Takes a zone off the map.</summary>
    public static void RemoveCaptureZone(long id)
    {
        LuaOwner.RemoveCleanup((nameof(AddCaptureZone), id));
        CaptureZoneManager.Instance.RemoveCaptureZone(id);
    }

    /// <summary>Advances the capture of a zone by a side. An amount of 1 captures a neutral zone at once.</summary>
    public static void CapturingZone(long id, TeamManager.Team team, float amount) => CaptureZoneManager.Instance.CapturingZone(id, team, amount);

    /// <summary>Sets the state of a zone directly.</summary>
    /// <param name="id">The zone.</param>
    /// <param name="progress">From 0 to 1.</param>
    /// <param name="capturingTeam">The side that captures or holds the zone.</param>
    /// <param name="stage">Whether the zone is neutral, being captured or held.</param>
    public static void SetCapturingZoneStatus(long id, float progress, TeamManager.Team capturingTeam, ECaptureStage stage) =>
        CaptureZoneManager.Instance.SetCapturingZoneStatus(id, progress, capturingTeam, stage);

    /// <summary>The zone with this id, if there is one.</summary>
    public static CaptureZoneInfo? GetCaptureZone(long id) => CaptureZoneManager.Instance.GetCaptureZone(id);

    /// <summary>The zone of this name, if there is one.</summary>
    public static CaptureZoneInfo? GetCaptureZoneFromName(string name) => CaptureZoneManager.Instance.GetCaptureZoneFromName(name);

    /// <summary>All zones in the order in which they were made.</summary>
    public static CaptureZoneInfo[] GetCaptureZoneInfos() => [.. CaptureZoneManager.Instance.GetCaptureZoneInfos()];

    /// <summary>The same zones as GetCaptureZoneInfos.</summary>
    public static IReadOnlyList<CaptureZoneInfo> GetCaptureZoneInfoList() => CaptureZoneManager.Instance.GetCaptureZoneInfos();
}
