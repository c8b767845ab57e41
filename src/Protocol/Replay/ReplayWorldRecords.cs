using ProtoBuf;

namespace Network.Replay;

[ProtoContract]
public sealed class ReplayCrater : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>How wide it is, in metres.</summary>
    [ProtoMember(2)] public float Size { get; set; }
}

/// <summary>A building, a fence or a tree went down.</summary>
[ProtoContract]
public sealed class ReplayFall : WireRecord
{
    /// <summary>Its foot, by which it is found.</summary>
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>The velocity of what had hit it.</summary>
    [ProtoMember(2)] public Battle.Vector3? Push { get; set; }
    /// <summary>In km/h.</summary>
    [ProtoMember(3)] public float Speed { get; set; }
}

/// <summary>A cloud of smoke was laid.</summary>
[ProtoContract]
public sealed class ReplaySmoke : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>How old it was already, in seconds, and how old it gets.</summary>
    [ProtoMember(2)] public float Age { get; set; }
    [ProtoMember(3)] public float Duration { get; set; }
    /// <summary>1 is a radius of 25 metres.</summary>
    [ProtoMember(4)] public float Scale { get; set; }
}

/// <summary>A smoke grenade was thrown. Of its cloud another record tells.</summary>
[ProtoContract]
public sealed class ReplaySmokeThrown : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Position { get; set; }
    /// <summary>Level, and of length 1.</summary>
    [ProtoMember(2)] public Battle.Vector3? Direction { get; set; }
    /// <summary>Of whoever threw it.</summary>
    [ProtoMember(3)] public Battle.Vector3? Velocity { get; set; }
    /// <summary>How far it flies on level ground, in metres.</summary>
    [ProtoMember(4)] public float Distance { get; set; }
    [ProtoMember(5)] public float Scale { get; set; }
}

/// <summary>Time and weather, whenever somebody has set them. Until the next one the sky went on by itself.</summary>
[ProtoContract]
public sealed class ReplaySky : WireRecord
{
    /// <summary>Otherwise the map showed its own sun, and the rest is missing.</summary>
    [ProtoMember(1)] public bool HasWeather { get; set; }
    /// <summary>A <c>WeatherAPI</c>.</summary>
    [ProtoMember(2)] public int Weather { get; set; }
    [ProtoMember(3)] public int Year { get; set; }
    [ProtoMember(4)] public int DayOfYear { get; set; }
    [ProtoMember(5)] public int SecondOfDay { get; set; }
    /// <summary>A <c>TimeProgressModeAPI</c>.</summary>
    [ProtoMember(6)] public int ProgressMode { get; set; }
    [ProtoMember(7)] public bool IsPaused { get; set; }
    /// <summary>The looks that had been chosen for the clouds; empty for none.</summary>
    [ProtoMember(8)] public string CloudVariant { get; set; } = "";
    [ProtoMember(9)] public string UpperVariant { get; set; } = "";
    [ProtoMember(10)] public double CloudWindOffsetKm { get; set; }
    /// <summary>By these sea and clouds move.</summary>
    [ProtoMember(11)] public double ElapsedSeconds { get; set; }
}
