namespace Vantrel.Core;

/// <summary>Shows the protection of the armour in its present state against this shell.</summary>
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

/// <summary>Sets the fill level of the inspected vehicle's ammunition racks, from 0 to 1.</summary>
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
