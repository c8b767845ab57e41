using Vantrel.Core;

namespace Vantrel.Data;

/// <summary>The capture zones of a map, and the connections between them.</summary>
[StoredName("Vantrel.Data.CaptureZoneModeConfig"), LuaApi]
public sealed class CaptureZoneModeConfig : LuaGameConfig
{
    public CaptureZone[] captureZones = [];

    /// <summary>Which zones can be captured from which. A zone to which no chain leads can never be captured.</summary>
    public ZoneChain[] zoneChains = [];

    /// <summary>Pose of the camera while the player picks a vehicle.</summary>
    public TransformInfo backgroundCameraTransformInfo = new();

    public override EConfigType GetConfigType() => EConfigType.CaptureZone;
    public override string GetSaveFolder() => "CaptureZone";
    public override string GetName() => displayName.GetDisplayName();
}

[LuaApi]
public sealed class CaptureZone
{
    /// <summary>The zone's outline, shown while the player picks a place.</summary>
    public Vector3[] zonePoints = [];
    public ZoneCapturePoint zoneCapturePoint = new();

    /// <summary>Spawn points for the side that holds the zone.</summary>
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

/// <summary>A side that holds fromZone can capture toZone. Both are names of zones.</summary>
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
