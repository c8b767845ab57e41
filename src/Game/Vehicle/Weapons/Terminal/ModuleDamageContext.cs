namespace Vantrel.Core;

/// <summary>What one hit does to the modules of one vehicle.</summary>
public sealed class ModuleDamageContext : IRecyable
{
    /// <summary>Something of the shot has reached the inside.</summary>
    public bool IsPenetrated;

    /// <summary>What the modules have really lost.</summary>
    public int RealTotalDamage;

    /// <summary>What the shot has gone through, in millimetres.</summary>
    public int TotalArmor;

    public InternalModuleDamageInfo DamageInfo { get; } = new();

    /// <summary>Damages a module and notes it. Returns what it really lost.</summary>
    /// <param name="module">The module that was hit; a dead man's substitute may take it for him.</param>
    /// <param name="damage">In its hit points.</param>
    /// <param name="distance">How far the shot had come.</param>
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

/// <summary>What one hit does to the modules of every vehicle that it reaches.</summary>
public sealed class ModuleDamageMap
{
    public HitContext? Hit { get; set; }
    public Dictionary<BaseInitSystem, ModuleDamageContext> Vehicles { get; } = [];

    /// <summary>Null for what belongs to no vehicle.</summary>
    /// <param name="vehicle">Whose armour was met.</param>
    /// <param name="hitPoint">Where. Only the first point counts.</param>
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
