/*
 * Schedules the crew's repairs as timed buffs on the unit. A state change of a module puts it in a
 * priority queue, and QuarterTick turns queued modules into automatic repair buffs, at most one
 * per tick. While a manual repair buff exists, running automatic repairs go back to the queue and
 * no new ones start.
 */
namespace Vantrel.Core;

public struct VehicleModuleRepairManagerConfig
{
    public BaseInitSystem? Vehicle;
    public IReadOnlyList<InternalModule>? InternalModules;
}

/// <summary>Repairs by the crew: up to two modules at a time automatically. A repair with a kit interrupts these.</summary>
public sealed class VehicleModuleRepairManager : GameComponent<VehicleModuleRepairManagerConfig>, IQuarterTickable
{
    private const int MaxRepairCount = 2;

    // In seconds.
    private const float RepairTime = 10;
    private const float MinBotRepairTime = 15;
    private const float HybridKitTime = 1;

    private readonly PriorityQueue<InternalModule> _autoRepairQueue = new(static (a, b) => PriorityOf(a).CompareTo(PriorityOf(b)));

    private BaseInitSystem Vehicle => Config.Vehicle!;

    /// <summary>Current duration of a repair, in seconds.</summary>
    public float GetRepairDuration()
    {
        // With a coefficient of 1 and no buffs, a repair takes 10 s, and 20 s for an offline bot.
        // With 0.5, it takes 5 s, and for the bot 15 s, since doubling gives only 10.
        float time = GameDataManager.RepairTimeCoff * RepairTime;
        if (Vehicle.IsOfflineBot())
            time = MathF.Max(2 * time, MinBotRepairTime);
        return Vehicle.basePawn?.RepairSpeedBuffedCoff.GetBuffValue(time) ?? time;
    }

    /// <summary>
    /// Checks neither the kits nor the module: VehicleModuleManager does both before it calls this,
    /// and takes the kit afterwards.
    /// </summary>
    public void AddManualRepairModuleBuff(InternalModule module)
    {
        VehicleModuleManualRepairBuff buff = RecycleClassManager.Get<VehicleModuleManualRepairBuff>();
        buff.RefreshProperty(GameDataManager.IsHybridMode ? HybridKitTime : GetRepairDuration(), Vehicle, module);
        Vehicle.VehicleBuffContainer?.AddBuff(buff);
    }

    public void QuarterTick(float interval)
    {
        if (!Vehicle.IsAlive || Vehicle.VehicleBuffContainer is not { } buffs)
            return;

        if (buffs.ContainsBuff<VehicleModuleManualRepairBuff>())
        {
            buffs.IterateBuffs<VehicleModuleAutoRepairBuff>(PendAutoRepairBuff);
            return;
        }

        // Leaves the queue untouched while both places are taken, so waiting modules keep their
        // turn.
        if (_autoRepairQueue.IsEmpty || buffs.GetBuffCount<VehicleModuleAutoRepairBuff>() >= MaxRepairCount)
            return;

        // Modules in the queue may have been repaired by other means.
        InternalModule module = _autoRepairQueue.Dequeue();
        if (module.Component is not { } component || !component.CanRepair(EModuleRepairType.Auto))
            return;

        VehicleModuleAutoRepairBuff buff = RecycleClassManager.Get<VehicleModuleAutoRepairBuff>();
        buff.RefreshProperty(GetRepairDuration(), module);
        buffs.AddBuff(buff);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Action<InternalModule> lineUp = Enqueue;
        foreach (InternalModule module in Config.InternalModules ?? [])
            Listen(module.Component?.OnStateChanged, lineUp);
    }

    /// <summary>
    /// The queue lives as long as this object, so it must be emptied here, or the next unit would
    /// get modules of the last one.
    /// </summary>
    public override void OnRecycled()
    {
        base.OnRecycled();
        while (!_autoRepairQueue.IsEmpty)
            _autoRepairQueue.Dequeue();
    }

    private static int PriorityOf(InternalModule module) => module.Component?.GetRepairPriority() ?? 0;

    private void Enqueue(InternalModule module)
    {
        if (!Vehicle.IsReplayed && module.Component!.CanRepair(EModuleRepairType.Auto))
            _autoRepairQueue.Enqueue(module);
    }

    /// <summary>Interrupts the repair and queues it again.</summary>
    private void PendAutoRepairBuff(VehicleModuleAutoRepairBuff buff)
    {
        // Goes straight to the queue without a check, because QuarterTick tests CanRepair when it
        // takes the module out. The repair then gets a new buff with the full duration.
        _autoRepairQueue.Enqueue(buff.InternalModule!);
        Vehicle.VehicleBuffContainer!.RemoveBuff(buff, interrupted: true);
    }
}
