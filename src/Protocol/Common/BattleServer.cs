using ProtoBuf;

namespace Network.Common;

/// <summary>Address of a battle server for players.</summary>
[ProtoContract]
public sealed class BattleServer : WireRecord
{
    [ProtoMember(1)] public string Ip { get; set; } = "";
    [ProtoMember(2)] public int Port { get; set; }
}

/// <summary>Region of a player or a battle server. A player's is guessed from the system's language.</summary>
public enum Region
{
    RegionUnspecified = 0,
    RegionChina = 1,
    RegionAsia = 2,
    RegionEurope = 3,
    RegionAmerica = 4,
    RegionOther = 5
}
