using Network.Common;
using ProtoBuf;

namespace Network.Battle;

/// <summary>The teams. Each number is one higher than in the game's own enum, since 0 means unspecified.</summary>
public enum ETeam
{
    ETeamUnspecified = 0,
    ETeamRed = 1,
    ETeamBlue = 2,
    ETeamNone = 3
}

/// <summary>The state of a battle, for a player who has just joined.</summary>
[ProtoContract]
public sealed class BattleSnapshot : WireRecord
{
    /// <summary>Value of the logic host's ID while there is no logic host, so that no client decides about hits.</summary>
    public const uint NoLogicHost = 999_999_999;

    [ProtoMember(1)] public double NetworkTime { get; set; }
    [ProtoMember(2)] public uint LogicHostPlayerId { get; set; }
    [ProtoMember(3)] public List<BattlePlayerState> BattlePlayerStates { get; } = [];
    [ProtoMember(4)] public List<TankVehicleState> TankVehicleStates { get; } = [];
    [ProtoMember(5)] public List<FlightVehicleState> FlightVehicleStates { get; } = [];
    [ProtoMember(6)] public GameModeState? GameModeState { get; set; }
    [ProtoMember(7)] public MainPlayerState? MainPlayerState { get; set; }
    [ProtoMember(8)] public List<SmokeAreaState> SmokeAreaStates { get; } = [];
    /// <summary>Names of the optional features that this server supports.</summary>
    [ProtoMember(9)] public List<string> EnableBattleFeatures { get; } = [];
    [ProtoMember(10)] public List<ChaffCloudState> ChaffCloudStates { get; } = [];
}

/// <summary>The player who receives the snapshot.</summary>
[ProtoContract]
public sealed class MainPlayerState : WireRecord
{
    [ProtoMember(1)] public uint SelfPlayerId { get; set; }
    [ProtoMember(2)] public string SelfUserToken { get; set; } = "";
    [ProtoMember(3)] public UserVehicleQueue? VehicleQueue { get; set; }
}

[ProtoContract]
public sealed class BattlePlayerState : WireRecord
{
    [ProtoMember(1)] public uint PlayerId { get; set; }
    [ProtoMember(2)] public string NickName { get; set; } = "";
    [ProtoMember(3)] public ETeam Team { get; set; }
    [ProtoMember(4)] public bool IsBot { get; set; }
    [ProtoMember(5)] public AvatarInfo? Avatar { get; set; }

    /// <summary>Kills and damage when this record was sent. A <see cref="PlayerScore"/> updates both.</summary>
    [ProtoMember(6)] public int Kills { get; set; }
    [ProtoMember(7)] public int Damage { get; set; }
}
