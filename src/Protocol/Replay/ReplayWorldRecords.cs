using ProtoBuf;

namespace Network.Replay;

[ProtoContract]
public sealed class ReplayCrater : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>Width in metres.</summary>
    [ProtoMember(2)] public float Size { get; set; }
}

/// <summary>A building, a fence or a tree falls.</summary>
[ProtoContract]
public sealed class ReplayFall : WireRecord
{
    /// <summary>Position of the object's foot, which identifies the object.</summary>
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>Velocity of the vehicle that pushed the object, in m/s, or zero.</summary>
    [ProtoMember(2)] public Battle.Vector3? Push { get; set; }
    /// <summary>In km/h.</summary>
    [ProtoMember(3)] public float Speed { get; set; }
}

/// <summary>A cloud of smoke begins.</summary>
[ProtoContract]
public sealed class ReplaySmoke : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>Age in seconds when the record was written, followed by the total duration.</summary>
    [ProtoMember(2)] public float Age { get; set; }
    [ProtoMember(3)] public float Duration { get; set; }
    /// <summary>1 is a radius of 25 metres.</summary>
    [ProtoMember(4)] public float Scale { get; set; }
}

/// <summary>A smoke grenade is thrown. Its cloud is a separate record.</summary>
[ProtoContract]
public sealed class ReplaySmokeThrown : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>Horizontal unit vector.</summary>
    [ProtoMember(2)] public Battle.Vector3? Direction { get; set; }
    /// <summary>Velocity of the vehicle that threw the grenade.</summary>
    [ProtoMember(3)] public Battle.Vector3? Velocity { get; set; }
    /// <summary>How far the grenade flies on level ground if thrown from a standstill, in metres.</summary>
    [ProtoMember(4)] public float Distance { get; set; }
    [ProtoMember(5)] public float Scale { get; set; }
}

/// <summary>Time and weather, recorded at the start and whenever they are set. Between two records, the sky changes by itself.</summary>
[ProtoContract]
public sealed class ReplaySky : WireRecord
{
    /// <summary>If false, the map shows its own sun, and the other fields are missing.</summary>
    [ProtoMember(1)] public bool HasWeather { get; set; }
    /// <summary>Value of the game's enum <c>WeatherAPI</c>.</summary>
    [ProtoMember(2)] public int Weather { get; set; }
    [ProtoMember(3)] public int Year { get; set; }
    [ProtoMember(4)] public int DayOfYear { get; set; }
    [ProtoMember(5)] public int SecondOfDay { get; set; }
    /// <summary>Value of the game's enum <c>TimeProgressModeAPI</c>.</summary>
    [ProtoMember(6)] public int ProgressMode { get; set; }
    [ProtoMember(7)] public bool IsPaused { get; set; }
    /// <summary>Selected variants of the clouds; empty for none.</summary>
    [ProtoMember(8)] public string CloudVariant { get; set; } = "";
    [ProtoMember(9)] public string UpperVariant { get; set; } = "";
    [ProtoMember(10)] public double CloudWindOffsetKm { get; set; }
    /// <summary>Time, in seconds, that drives the motion of the sea.</summary>
    [ProtoMember(11)] public double ElapsedSeconds { get; set; }
}
