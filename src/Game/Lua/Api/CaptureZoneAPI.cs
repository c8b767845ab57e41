namespace Vantrel.Core;

/// <summary>The capture zones of the battle.</summary>
public static class CaptureZoneAPI
{
    /// <returns>The zone's id.</returns>
    public static long AddCaptureZone(string name, Vector3 position, float radius) => CaptureZoneManager.Instance.AddCaptureZone(name, position, radius);
    public static void RemoveCaptureZone(long id) => CaptureZoneManager.Instance.RemoveCaptureZone(id);

    /// <summary>A side works on a zone. An amount of 1 gives it an empty zone at once.</summary>
    public static void CapturingZone(long id, TeamManager.Team team, float amount) => CaptureZoneManager.Instance.CapturingZone(id, team, amount);

    public static void SetCapturingZoneStatus(long id, float progress, TeamManager.Team capturingTeam, ECaptureStage stage) =>
        CaptureZoneManager.Instance.SetCapturingZoneStatus(id, progress, capturingTeam, stage);

    public static CaptureZoneInfo? GetCaptureZone(long id) => CaptureZoneManager.Instance.GetCaptureZone(id);
    public static CaptureZoneInfo? GetCaptureZoneFromName(string name) => CaptureZoneManager.Instance.GetCaptureZoneFromName(name);

    /// <summary>All zones in the order in which they came, in an array of the caller's own.</summary>
    public static CaptureZoneInfo[] GetCaptureZoneInfos() => [.. CaptureZoneManager.Instance.GetCaptureZoneInfos()];
    public static IReadOnlyList<CaptureZoneInfo> GetCaptureZoneInfoList() => CaptureZoneManager.Instance.GetCaptureZoneInfos();
}
