using ProtoBuf;

namespace Network.Common;

/// <summary>Where players reach a battle server.</summary>
[ProtoContract]
public sealed class BattleServer : WireRecord
{
    [ProtoMember(1)] public string Ip { get; set; } = "";
    [ProtoMember(2)] public int Port { get; set; }
}

/// <summary>Where a player lives, as far as the system's language tells.</summary>
public enum Region
{
    RegionUnspecified = 0,
    RegionChina = 1,
    RegionAsia = 2,
    RegionEurope = 3,
    RegionAmerica = 4,
    RegionOther = 5
}
