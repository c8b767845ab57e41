namespace Vantrel.Core;

/// <summary>The damage of one hit to the modules of one unit.</summary>
public sealed class ModuleDamageContext : IRecyable
{
    /// <summary>Whether the hit counts as a penetration.</summary>
    public bool IsPenetrated;

    /// <summary>Reported damage to the modules, in hit points.</summary>
    public int RealTotalDamage;

    /// <summary>Thickness of the armour that was penetrated, in millimetres; 0 if unknown.</summary>
    public int TotalArmor;

    public InternalModuleDamageInfo DamageInfo { get; } = new();

    /// <summary>Damages a module and records it. Returns the damage done.</summary>
    /// <param name="module">The module that was hit; the substitute of a dead crewman may take the damage instead.</param>
    /// <param name="damage">In hit points of the module.</param>
    /// <param name="distance">Distance from the hit, in metres.</param>
    public int Damage(InternalModuleComponent module, int damage, float distance)
    {
        int dealt = module.DoDamage(DamageInfo.fireOwner, damage, out InternalModule damaged);
        RealTotalDamage += dealt;
        DamageInfo.CreateDamageToModule(distance, damaged);
        return dealt;
    }

    public void OnRecycled()
    {
        (IsPenetrated, RealTotalDamage, TotalArmor) = (false, 0, 0);
        DamageInfo.OnRecycled();
    }
}

/// <summary>The damage of one hit to the modules of all units that it reaches.</summary>
public sealed class ModuleDamageMap
{
    public HitContext? Hit { get; set; }
    public Dictionary<BaseInitSystem, ModuleDamageContext> Vehicles { get; } = [];

    /// <summary>The entry of a unit; null for armour that belongs to none.</summary>
    /// <param name="vehicle">The owner of the armour that was hit.</param>
    /// <param name="hitPoint">The hit. Only the first one on each unit is recorded.</param>
    public ModuleDamageContext? Of(BaseInitSystem? vehicle, Vector3 hitPoint)
    {
        if (vehicle is null)
            return null;
        if (Vehicles.TryGetValue(vehicle, out ModuleDamageContext? known))
            return known;

        ModuleDamageContext context = RecycleClassManager.Get<ModuleDamageContext>();
        InternalModuleDamageInfo info = context.DamageInfo;
        info.fireOwner = Hit!.FireOwner;
        info.hitOwner = vehicle;
        info.hitPoint = hitPoint;
        info.bulletDir = Hit.BulletDir;
        info.bulletUid = Hit.BulletUid;
        Vehicles.Add(vehicle, context);
        return context;
    }

    public void Clear()
    {
        foreach (ModuleDamageContext context in Vehicles.Values)
            RecycleClassManager.Return(context);
        Vehicles.Clear();
        Hit = null;
    }
}
