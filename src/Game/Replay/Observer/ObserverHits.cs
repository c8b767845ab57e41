namespace Vantrel.Core.OB;

/// <summary>
/// Reports hits to the spectator mode. Online, they come from the server. Offline, the game only reports hits that concern the player,
/// so this listens to all weapons, or to the hulls in battles without modules.
/// </summary>
internal sealed class ObserverHits(Action<InternalModuleDamageInfo> onHit)
{
    private readonly Dictionary<BaseInitSystem, (Action<OnDamagedCallback> OnHullDamaged, IBaseFireSystem[] Weapons)> _watched = [];
    private readonly List<BaseInitSystem> _gone = [];

    public void Begin() => VtrEventManager.AddListener<InternalDamageReplayEvent>(OnReport);

    public void End()
    {
        VtrEventManager.RemoveListener<InternalDamageReplayEvent>(OnReport);
        Watch([]);
    }

    /// <summary>Sets the vehicles to observe. Must be called every frame.</summary>
    public void Watch(List<BaseInitSystem> vehicles)
    {
        foreach (BaseInitSystem vehicle in _watched.Keys)
        {
            if (!vehicles.Contains(vehicle))
                _gone.Add(vehicle);
        }

        foreach (BaseInitSystem vehicle in _gone)
            Unsubscribe(vehicle);
        _gone.Clear();
        if (!GameDataManager.OfflineMode.Get())
            return;

        foreach (BaseInitSystem vehicle in vehicles)
        {
            if (!_watched.ContainsKey(vehicle))
                Subscribe(vehicle);
        }
    }

    private void Subscribe(BaseInitSystem vehicle)
    {
        Action<OnDamagedCallback> onHullDamaged = eventRef =>
        {
            if (!GameDataManager.IsModuleMode)
                onHit(new InternalModuleDamageInfo { fireOwner = eventRef.fireOwner, hitOwner = vehicle });
        };
        IBaseFireSystem[] weapons = [.. vehicle.GetBaseFireSystems()];
        _watched.Add(vehicle, (onHullDamaged, weapons));
        vehicle.basePawn?.OnDamaged.AddListener(onHullDamaged);
        foreach (IBaseFireSystem weapon in weapons)
            weapon.OnDamagedInternalModule.AddListener(onHit);
    }

    private void Unsubscribe(BaseInitSystem vehicle)
    {
        if (!_watched.Remove(vehicle, out (Action<OnDamagedCallback> OnHullDamaged, IBaseFireSystem[] Weapons) heard))
            return;

        // Use the stored list of weapons: the gun of a drone may not belong to the vehicle any more.
        vehicle.basePawn?.OnDamaged.RemoveListener(heard.OnHullDamaged);
        foreach (IBaseFireSystem weapon in heard.Weapons)
            weapon.OnDamagedInternalModule.RemoveListener(onHit);
    }

    private void OnReport(InternalDamageReplayEvent report)
    {
        if (!GameDataManager.OfflineMode.Get() && report.DamageInfo is { } shot)
            onHit(shot);
    }
}
