using ProtoBuf;

namespace Network.Battle;

/// <summary>What a vehicle is and how it looks.</summary>
[ProtoContract]
public sealed class VehicleInfoState : WireRecord
{
    /// <summary>Load GUID of the vehicle's definition.</summary>
    [ProtoMember(1)] public string VehicleGuid { get; set; } = "";
    [ProtoMember(2)] public VehicleCamouflageState? OptVehicleCamouflageState { get; set; }
    [ProtoMember(3)] public List<string> Equipments { get; } = [];
    [ProtoMember(4)] public TankJoinInfo? TankJoinInfo { get; set; }
    /// <summary>GUIDs of the equipment that the owner has mounted.</summary>
    [ProtoMember(5)] public List<string> EquipmentGuids { get; } = [];
    [ProtoMember(6)] public List<VehicleDecalSlotState> DecalSlotStates { get; } = [];
    [ProtoMember(7)] public VehicleGunMarkState? OptVehicleGunMarkState { get; set; }
}

/// <summary>Smoke and extinguishers: how many, and their cool-down.</summary>
[ProtoContract]
public sealed class TankJoinInfo : WireRecord
{
    [ProtoMember(1)] public int SmokeCount { get; set; }
    [ProtoMember(2)] public float SmokeInterval { get; set; }
    [ProtoMember(3)] public int FireExtinguisherCount { get; set; }
    [ProtoMember(4)] public float FireExtinguisherInterval { get; set; }

    /// <summary>Defaults for players' own designs and the server's bots. Other vehicles have smoke of their own.</summary>
    public static TankJoinInfo MakeUsual() => new() { SmokeCount = 3, SmokeInterval = 45, FireExtinguisherCount = 2, FireExtinguisherInterval = 30 };
}

[ProtoContract]
public sealed class VehicleCamouflageState : WireRecord
{
    /// <summary>Names of the camouflages for each season.</summary>
    [ProtoMember(1)] public string SpringCamo { get; set; } = "";
    [ProtoMember(2)] public string SummerCamo { get; set; } = "";
    [ProtoMember(3)] public string WinterCamo { get; set; } = "";
    [ProtoMember(4)] public float SpringDirtRange { get; set; }
    [ProtoMember(5)] public float SummerDirtRange { get; set; }
    [ProtoMember(6)] public float WinterDirtRange { get; set; }
    [ProtoMember(7)] public float SpringCamoIntensity { get; set; }
    [ProtoMember(8)] public float SummerCamoIntensity { get; set; }
    [ProtoMember(9)] public float WinterCamoIntensity { get; set; }
    [ProtoMember(10)] public List<CamoMaskColorState> CamoMaskColors { get; } = [];
}

/// <summary>A colour that the owner has chosen for their camouflage.</summary>
[ProtoContract]
public sealed class CamoMaskColorState : WireRecord
{
    [ProtoMember(1)] public int Channel { get; set; }
    [ProtoMember(2)] public float R { get; set; }
    [ProtoMember(3)] public float G { get; set; }
    [ProtoMember(4)] public float B { get; set; }
    [ProtoMember(5)] public float A { get; set; }
    [ProtoMember(6)] public int Season { get; set; }
}

[ProtoContract]
public sealed class VehicleDecalSlotState : WireRecord
{
    [ProtoMember(1)] public int SlotId { get; set; }
    [ProtoMember(2)] public string DecalGuid { get; set; } = "";
    [ProtoMember(3)] public string ItemGuid { get; set; } = "";
    /// <summary>Index of the place on the vehicle to which the decal is attached.</summary>
    [ProtoMember(4)] public int AttachedIndex { get; set; }
    [ProtoMember(5)] public Vector3? LocalPosition { get; set; }
    [ProtoMember(6)] public Vector3? LocalEulerAngles { get; set; }
    [ProtoMember(7)] public Vector3? LocalScale { get; set; }
}

/// <summary>The kill marks on the barrel.</summary>
[ProtoContract]
public sealed class VehicleGunMarkState : WireRecord
{
    [ProtoMember(1)] public string GunMarkDataGuid { get; set; } = "";
    [ProtoMember(2)] public int VariantIndex { get; set; }
    [ProtoMember(3)] public float ForwardOffset { get; set; }
    [ProtoMember(4)] public float Scale { get; set; }
    [ProtoMember(5)] public float VerticalOffset { get; set; }
}
