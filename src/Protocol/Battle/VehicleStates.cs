using ProtoBuf;

namespace Network.Battle;

/// <summary>The complete state of a ground vehicle or ship.</summary>
[ProtoContract]
public sealed class TankVehicleState : WireRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public VehicleInfoState? VehicleInfoState { get; set; }
    [ProtoMember(3)] public VehicleControllerState? VehicleControllerState { get; set; }
    [ProtoMember(4)] public VehicleTransform? VehicleTransform { get; set; }
    [ProtoMember(5)] public VehicleDamageState? VehicleDamageState { get; set; }
    [ProtoMember(6)] public TurretTransform? TurretTransform { get; set; }
    [ProtoMember(7)] public TankMovement? TankMovement { get; set; }
    [ProtoMember(9)] public VehicleConsumeState? SmokeConsumeState { get; set; }
    [ProtoMember(10)] public VehicleConsumeState? FireExtinguisherState { get; set; }
    [ProtoMember(11)] public List<ModuleAmmunitionCount> ModuleAmmunitionCounts { get; } = [];
    [ProtoMember(12)] public List<FireSystemAmmunitionCount> FireSystemAmmunitionCounts { get; } = [];
    [ProtoMember(13)] public List<APSConsumeState> ApsConsumeStates { get; } = [];
    [ProtoMember(14)] public FlightRadarState? RadarState { get; set; }
}

/// <summary>The complete state of an aircraft.</summary>
[ProtoContract]
public sealed class FlightVehicleState : WireRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public VehicleInfoState? VehicleInfoState { get; set; }
    [ProtoMember(3)] public VehicleControllerState? VehicleControllerState { get; set; }
    [ProtoMember(4)] public VehicleTransform? VehicleTransform { get; set; }
    [ProtoMember(5)] public VehicleDamageState? VehicleDamageState { get; set; }
    [ProtoMember(6)] public TurretTransform? TurretTransform { get; set; }
    [ProtoMember(8)] public List<ModuleAmmunitionCount> ModuleAmmunitionCounts { get; } = [];
    [ProtoMember(9)] public List<FireSystemAmmunitionCount> FireSystemAmmunitionCounts { get; } = [];
    [ProtoMember(10)] public FlightRadarState? RadarState { get; set; }
}

/// <summary>The owner and the driver of a vehicle.</summary>
[ProtoContract]
public sealed class VehicleControllerState : WireRecord
{
    [ProtoMember(1)] public uint ControllerPlayerId { get; set; }
    [ProtoMember(2)] public bool IsBot { get; set; }
    /// <summary>For a bot, the player whose game drives it.</summary>
    [ProtoMember(3)] public uint BotProxyPlayerId { get; set; }
}

[ProtoContract]
public sealed class VehicleDamageState : WireRecord
{
    /// <summary>Hit points. Until a change is reported, 0 stands for full hit points.</summary>
    [ProtoMember(1)] public int Hp { get; set; }
    [ProtoMember(2)] public double GodTime { get; set; }
    /// <summary>The latest state of each module for which one has been reported.</summary>
    [ProtoMember(3)] public List<VehicleModuleState> VehicleModuleStates { get; } = [];
    [ProtoMember(4)] public List<VehicleCrewSubstitute> VehicleCrewSubstitutes { get; } = [];
    [ProtoMember(5)] public List<ActiveBuff> ActiveBuffs { get; } = [];
}
