using Vantrel.Core;

namespace Vantrel.Data;

/// <summary>How a map is fought over for its zones.</summary>
[StoredName("Vantrel.Data.CaptureZoneModeConfig"), LuaApi]
public sealed class CaptureZoneModeConfig : LuaGameConfig
{
    public CaptureZone[] captureZones = [];

    /// <summary>Which zones can be reached from which. One that no chain leads to can never be taken.</summary>
    public ZoneChain[] zoneChains = [];

    /// <summary>From where the player sees the field while picking a vehicle.</summary>
    public TransformInfo backgroundCameraTransformInfo = new();

    public override EConfigType GetConfigType() => EConfigType.CaptureZone;
    public override string GetSaveFolder() => "CaptureZone";
    public override string GetName() => displayName.GetDisplayName();
}

[LuaApi]
public sealed class CaptureZone
{
    /// <summary>Its outline, shown while the player picks a place.</summary>
    public Vector3[] zonePoints = [];
    public ZoneCapturePoint zoneCapturePoint = new();

    /// <summary>Where units of whoever holds the zone appear.</summary>
    public TransformInfo[] spawnTransformInfos = [];
}

[LuaApi]
public sealed class ZoneCapturePoint
{
    public string pointName = "";
    public Vector3 position;

    /// <summary>In metres.</summary>
    public float radius;
    public TeamManager.Team defaultOwner = TeamManager.Team.none;
}

/// <summary>Who holds the first zone may take the second. Both are names.</summary>
[LuaApi]
public sealed class ZoneChain
{
    public string fromZone = "";
    public string toZone = "";
}

[LuaApi]
public sealed class TransformInfo
{
    public Vector3 pos;

    /// <summary>In degrees.</summary>
    public Vector3 eulerAngle;

    /// <summary>Sets this as the camera pose for when no other camera is active.</summary>
    [NotForLua]
    public void ApplyToBackground() => CamManager.Instance.SetBackgroundPose(pos, Turn.Euler(eulerAngle));
}
