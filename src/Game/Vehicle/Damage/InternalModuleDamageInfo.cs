namespace Vantrel.Core;

/// <summary>Why a unit whose modules were hit is out of action.</summary>
public enum ModuleKnockdownType
{
    none = 0, crew_number = 1, ammo_shell = 2, main_part = 3, dead_body = 4, main_structure = 5, fire_burned = 6
}

/// <summary>What one shot did inside one vehicle.</summary>
public sealed class InternalModuleDamageInfo : IRecyable
{
    public IBaseFireSystem? fireOwner;
    public BaseInitSystem? hitOwner;
    public Vector3 bulletDir;
    public Vector3 hitPoint;
    public ModuleKnockdownType knockdownType;
    public long bulletUid;

    public void OnRecycled()
    {
        fireOwner = null;
        hitOwner = null;
        bulletDir = default;
        hitPoint = default;
        knockdownType = ModuleKnockdownType.none;
        bulletUid = 0;
    }
}
