using Vantrel.Core;

namespace Vantrel.Data;

/// <summary>A configuration of a game mode for one map.</summary>
[LuaApi]
public abstract class LuaGameConfig : SerializedGameConfig
{
    public string mapGuid = "";
    public LocalizedName displayName = new();
}

/// <summary>Waves of enemies that a scripted mode sends against the player.</summary>
[StoredName("Vantrel.Data.WaveMissionConfig"), LuaApi]
public sealed class WaveMissionConfig : LuaGameConfig
{
    /// <summary>For those who write records; players see the display name.</summary>
    public string missionName = "";
    public MissionWave[] waves = [];

    public override EConfigType GetConfigType() => EConfigType.WaveMission;
    public override string GetSaveFolder() => "Mission/Wave";
    public override string GetName() => missionName;
}

[LuaApi]
public sealed class MissionWave
{
    /// <summary>Names of vehicles, any of which can come in this wave.</summary>
    public string[] vehicles = [];
    public int count;

    /// <summary>Seconds after the previous wave.</summary>
    public float delay;
}
