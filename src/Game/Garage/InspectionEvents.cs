namespace Vantrel.Core;

/// <summary>Shows what the armour, as it is now, is worth against this shell.</summary>
public sealed class InspectRuntimeArmorEvent : IVtrEvent
{
    public BulletData? TestBullet;
}

/// <summary>Shows the nominal armour against this shell.</summary>
public sealed class InspectStaticArmorEvent : IVtrEvent
{
    public BulletData? TestBullet;
}

public sealed class InspectShellDistanceChangedEvent : IVtrEvent
{
    public float Distance;
}

/// <summary>How full the racks of the inspected vehicle are, from 0 to 1.</summary>
public sealed class InspectAmmoCountChangedEvent : IVtrEvent
{
    public float Ratio;
    public VehicleInitSystem? Vehicle;
}

public sealed class InspectRepairEvent : IVtrEvent;

public sealed class InspectDisplayModuleEvent : IVtrEvent
{
    public bool isDisplayModule;
}
