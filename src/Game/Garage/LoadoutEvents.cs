namespace Vantrel.Core;

/// <summary>Shows this vehicle in the garage.</summary>
public sealed class GarageVehiclePickEvent : IVtrEvent
{
    public VehicleInfo? VehicleInfo;
}

/// <summary>Raised when the choice of a soldier's weapons was closed, and they may have changed.</summary>
public sealed class ArmyWeaponLoadoutChangedEvent : IVtrEvent;

/// <summary>Raised when the panel of camouflages or gun marks was opened or closed.</summary>
public sealed class CamouflageToggledEvent : IVtrEvent
{
    public bool IsActive;

    public static void Raise(bool isActive) => VtrEventManager.DispatchEvent(new CamouflageToggledEvent { IsActive = isActive });
}

public sealed class CamouflagePickEvent : IVtrEvent
{
    public DynamicResourceProxy<CamouflageData, CamouflageDescription>? CamoProxy;
}

public sealed class DecalPanelToggledEvent : IVtrEvent
{
    public bool IsActive;
}

/// <summary>Raised when the player has chosen a vehicle's commander, or none.</summary>
public sealed class CrewChangeEvent : IVtrEvent
{
    public CrewData? CrewData;

    public override void OnRecycled() => CrewData = null;
}

public sealed class CrewShowSkinUIEvent : IVtrEvent
{
    public CrewData? CrewData;

    public override void OnRecycled() => CrewData = null;
}

public sealed class CrewHideSkinUIEvent : IVtrEvent;

public sealed class CrewSkinChangedEvent : IVtrEvent
{
    public string CrewGuid = "";

    public override void OnRecycled() => CrewGuid = "";
}

/// <summary>Requests the choice of a skill for one of a commander's levels.</summary>
public sealed class CrewShowSkillUIEvent : IVtrEvent
{
    public string CrewGuid = "";
    public int UpgradeIndex;

    /// <summary>The skills to choose from, with the friendship that each requires. A skill that cannot be read keeps its position as null.</summary>
    public IReadOnlyList<(ISkillConfig? Skill, int Requirement)> Skills = [];

    public override void OnRecycled() => (CrewGuid, UpgradeIndex, Skills) = ("", 0, []);
}

public sealed class CrewHideSkillUIEvent : IVtrEvent;

public sealed class CrewSkillChangedEvent : IVtrEvent
{
    public string CrewGuid = "";

    public override void OnRecycled() => CrewGuid = "";
}

/// <summary>Makes the equipment panel show another vehicle. The game itself never raises this event.</summary>
public sealed class EquipmentChangeVehicleEvent : IVtrEvent
{
    public BaseInitSystem? Vehicle;
}

public sealed class CloseEquipmentEvent : IVtrEvent;
