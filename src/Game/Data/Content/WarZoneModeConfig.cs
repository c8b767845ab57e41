using Vantrel.Core;

namespace Vantrel.Data;

/// <summary>The capture zones of a war zone on a map.</summary>
[StoredName("Vantrel.Data.WarZoneModeConfig"), LuaApi]
public sealed class WarZoneModeConfig : LuaGameConfig
{
    /// <summary>For those who write records; players see the display name.</summary>
    public string warZoneName = "";
    public WarZoneCaptureZone[] captureZones = [];

    /// <summary>Pose of the camera while the player picks a vehicle.</summary>
    public TransformInfo backgroundCameraTransformInfo = new();

    public override EConfigType GetConfigType() => EConfigType.WarZone;
    public override string GetSaveFolder() => "WarZone";
    public override string GetName() => warZoneName;
}

[LuaApi]
public sealed class WarZoneCaptureZone
{
    public ZoneCapturePoint zoneCapturePoint = new();
}
