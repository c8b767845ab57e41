namespace Vantrel.Core;

public enum EAmmoShellBuffType { ExplosionBuff = 0, NoneExplosionBuff = 1 }

/// <summary>Something inside a vehicle that can break, burn or be killed: an engine, a rack of shells, a member of the crew.</summary>
public sealed class InternalModule : BaseArmorMono
{
    public EInternalModuleType moduleType = EInternalModuleType.Breech;

    /// <summary>In millimetres, while it is whole.</summary>
    public int internalArmor;
    public int HitPoint;
    public bool isOverpressureDamageable;

    /// <summary>Among racks of shells, which one is emptied first.</summary>
    public int moduleSortPriority;
    public int maxAmmoCapacity;

    /// <summary>The rack beside the gun.</summary>
    public bool isReadyRack;
    public bool isCustomReadyRackReloadTime;
    public float customReadyRackReloadTime = 3;
    public bool isCustomAmmoRackInUseReloadTimeCoff;
    public float customAmmoRackInUseReloadTimeCoff;
    public EAmmoShellBuffType ammoShellDestroyedBuffType;

    /// <summary>A tank of fuel that burns when it is destroyed.</summary>
    public bool isOilCatchFire = true;
    public bool isCommander;
    public bool isDriver;
    public bool isGunner;
    public bool isRadioer;
    public bool isReloader;
    public bool isOverrideParent;
    public string parentPath = "";

    /// <summary>The guns and turrets that need it.</summary>
    public List<string> connectedModuleGuids = [];
}
