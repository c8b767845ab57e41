/*
 * Runs a fire in a vehicle's fuel tank, from the engine penalty and the flames to the damage of
 * nearby modules. RefreshProperty must come first, since ApplyBuff reads the burning tank to place
 * the flames and to choose the neighbours. Quarter ticks then retry missing flames and, on the
 * logic host alone, call Burn at each full interval, which damages the neighbours through
 * BurnModule and reports the sum. RemoveBuff undoes the penalty and the flames and still needs the
 * tank, so OnRecycled may clear the state only afterwards.
 */
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>A burning fuel tank. Halves the engine's power, and damages the modules near the fire once a second.</summary>
public sealed class VehicleOilFireBuff : IBuffCaster, IDurationRecycleBuffCaster, IBuffIcon
{
    /// <summary>Range of the fire in metres, and the maximum number of modules that it damages.</summary>
    private const float Range = 2;
    private const int MaxNeighbours = 5;
    private const string Flames = "OilFire";

    /// <summary>In seconds.</summary>
    private const float DamageInterval = 1;

    // Damage in each interval: offline as a fraction of the module's maximum hit points, online of its remaining ones.
    private const float OfflineShare = 0.125f;
    private const float OnlineShare = 0.4f;

    /// <summary>
    /// Chosen once when the fire starts; the burning tank itself is not among them.
    /// </summary>
    private readonly List<InternalModule> _neighbours = [];
    private WeaponHandle _fireOwner;
    private float _sinceDamage;
    private SceneObject? _flames;

    /// <summary>Raised with the unit and the weapon that set it on fire.</summary>
    public static StableEvent<BaseInitSystem, IBaseFireSystem?> OnAnyFireStarted { get; } = new();
    public static StableEvent<BaseInitSystem, IBaseFireSystem?> OnAnyFireExtinguished { get; } = new();

    public bool IsMultipleCoff => true;
    public bool IsZeroBuff => false;
    /// <summary>
    /// A change of the engine power, not a factor: -0.5 takes away half.
    /// </summary>
    public float CoffValue => -0.5f;
    public float ConstValue => 0;
    public float Duration { get; set; }
    public float MaxDuration { get; set; }
    public bool OutlivesUnit => true;
    public Texture? IconSprite => GameRoot.GlobalCoreConfig.builtInIconConfig.oilTankIcon;
    public Color IconColor => Color.White;

    /// <summary>The burning tank.</summary>
    public InternalModule? CurrentModule { get; private set; }

    /// <summary>Modules that the fire has destroyed.</summary>
    public List<InternalModule> DestroyedModules { get; } = [];

    public string GetBuffDisplayName() => LocalizationManager.Get(nameof(VehicleOilFireBuff));

    public void RefreshProperty(float duration, InternalModule module, IBaseFireSystem? fireOwner)
    {
        Duration = MaxDuration = duration;
        CurrentModule = module;
        _fireOwner = new WeaponHandle(fireOwner);
    }

    /// <summary>Shows the flames if there are none yet. The effect may still be loading, so call this repeatedly.</summary>
    /// <param name="flames">The flames, or null.</param>
    /// <param name="tank">The burning tank.</param>
    /// <param name="duration">In seconds.</param>
    internal static void ShowFlames(ref SceneObject? flames, InternalModule? tank, float duration)
    {
        // Existing flames make repeated calls harmless. Without a tank there is no place for them.
        if (flames is not null || tank is null)
            return;

        // A null result leaves the caller's field null, so the next quarter tick tries again.
        flames = PoolManager.CreateObject(Flames, tank.GetCenterPosition(), new Vector3(-90, 0, 0));
        flames?.Get<IOilFireComponent>()?.SetFire(0, duration);
        // Attached to the hull, the flames move along with the vehicle. EndFlames later recognises
        // them by this parent.
        if (tank.GetOwner()?.GetBotPoint() is { } hull)
            flames?.Transform.SetParent(hull);
    }

    internal static void EndFlames(ref SceneObject? flames, BaseInitSystem? vehicle)
    {
        // If the number of effects is limited, a later fire may have taken over the flames.
        if (flames?.Transform.Parent == vehicle?.GetBotPoint())
            PoolManager.RecycleObject(Flames, flames);
        // The reference is dropped even if the flames were not recycled, because they may now
        // belong to another fire.
        flames = null;
    }

    public void ApplyBuff(IBuffReceiver receiver)
    {
        // The first damage therefore comes a full interval after the start, not at once.
        _sinceDamage = 0;
        foreach (BuffProperty power in EnginePowersOf(receiver))
            power.AddBuff(this);
        ShowFlames(ref _flames, CurrentModule, Duration);
        if (receiver is not BaseInitSystem vehicle)
            return;

        OnAnyFireStarted.Invoke(vehicle, _fireOwner.Weapon);
        Vector3 fire = CurrentModule!.GetCenterPosition();
        // Take keeps the first five matches in the order of the module list, not the five nearest.
        // The list is only emptied by OnRecycled, so a second application without recycling would
        // add the modules again.
        _neighbours.AddRange((vehicle.ModuleManager?.InternalModules ?? [])
            .Where(module => module != CurrentModule && Vector3.Distance(module.GetCenterPosition(), fire) < Range)
            .Take(MaxNeighbours));
    }

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        foreach (BuffProperty power in EnginePowersOf(receiver))
            power.RemoveBuff(this);

        // Uses the owner of the tank, as ShowFlames did when it attached the flames, and not the
        // receiver.
        EndFlames(ref _flames, CurrentModule?.GetOwner());
        if (receiver is BaseInitSystem vehicle)
            OnAnyFireExtinguished.Invoke(vehicle, _fireOwner.Weapon);
    }

    public void OnQuarterTick(float deltaTime, out bool isDisposed)
    {
        isDisposed = false;
        ShowFlames(ref _flames, CurrentModule, Duration);
        if ((_sinceDamage += deltaTime) < DamageInterval)
            return;

        // Subtracting keeps the remainder, so the rhythm does not drift: with ticks of 0.3 s the
        // fourth reaches 1.2 s, burns, and carries 0.2 s over. A tick burns at most once, however
        // long it was.
        _sinceDamage -= DamageInterval;
        // Other clients keep flames and timer running, but deal no damage here.
        if (GameDataManager.IsLogicHostPlayer && CurrentModule?.GetOwner() is { } vehicle)
            Burn(vehicle);
    }

    public void OnRecycled()
    {
        Duration = MaxDuration = 0;
        CurrentModule = null;
        DestroyedModules.Clear();
        _neighbours.Clear();
        _fireOwner = default;
        _sinceDamage = 0;
    }

    /// <summary>
    /// Used for both adding and removing, so the penalty goes completely only if the same engines
    /// are found both times. A receiver that is no vehicle yields none.
    /// </summary>
    private static IEnumerable<BuffProperty> EnginePowersOf(IBuffReceiver receiver) =>
        (receiver as BaseInitSystem)?.GetEngines().Select(static engine => engine.EnginePowerBuffedCoff) ?? [];

    private void Burn(BaseInitSystem vehicle)
    {
        // Taken from a pool before it is known whether anything will be damaged.
        InternalModuleDamageInfo info = RecycleClassManager.Get<InternalModuleDamageInfo>();
        info.fireOwner = _fireOwner.Weapon;
        info.hitOwner = vehicle;
        info.hitPoint = info.overpressurePoint = CurrentModule!.GetCenterPosition();
        info.overpressureRadius = 10;
        info.bulletDir = vehicle.GetRigidbody()?.Transform.Forward ?? Vector3.UnitZ;
        info.bulletUid = BulletUIDUtil.FIRE_BURN_UID;

        int total = 0;
        foreach (InternalModule module in _neighbours)
        {
            int dealt = BurnModule(module);
            total += dealt;
            // Modules that took no damage are left out of the report. The 0 is passed in place of
            // the damage dealt, which is only summed up in the total.
            if (dealt > 0)
                info.CreateDamageToModule(0, module);
        }

        // Without damage nobody is notified, for example when all neighbours are already
        // destroyed.
        if (total > 0)
        {
            vehicle.basePawn?.OnDamaged.Invoke(new OnDamagedCallback(info.fireOwner, info.bulletUid, total, info.hitPoint));
            vehicle.HandleInternalModuleDamageInfo(info);
            info.fireOwner?.OnDamagedInternalModule.Invoke(info);
        }

        // Must stay last and run in both cases: after it the object may be reused, so listeners
        // should not hold on to it.
        RecycleClassManager.Return(info);
    }

    /// <summary>
    /// Returns the damage that the component reports, or 0 for a module that is missing its
    /// component, destroyed or spared.
    /// </summary>
    private int BurnModule(InternalModule module)
    {
        if (module.Component is not { } component || component.IsModuleDestroyed())
            return 0;

        bool isOffline = GameDataManager.OfflineMode.Get();
        // Online a module at its last hit point is spared. As the share is taken from the
        // remaining points, it shrinks: 100 points lose 40, then 24 of 60.
        if (!isOffline && component.CurrentHitPoint <= 1)
            return 0;

        // The offline share refers to the maximum and stays constant: a module with 200 points is
        // dealt 25 each time, enough to destroy it from full health in eight burns.
        int dealt = component.DoDamage(_fireOwner.Weapon, IntMath.Round(isOffline ? component.MaxHitPoint * OfflineShare : component.CurrentHitPoint * OnlineShare));
        // Destroyed modules were turned away above, so this one was destroyed by the damage just
        // dealt.
        if (component.IsModuleDestroyed())
            DestroyedModules.Add(module);
        return dealt;
    }
}
