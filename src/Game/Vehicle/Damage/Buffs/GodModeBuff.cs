/*
 * Makes units invulnerable by a counter on their pawn instead of a flag. Each buff raises the
 * counter when applied and lowers it when removed, and IsGodMode checks whether it is above zero.
 * Spawn protection takes a buff from the pool, sets its time and hands it to the container of the
 * unit.
 */
namespace Vantrel.Core;

/// <summary>Protects the unit from damage. Several may overlap; the protection ends with the last one.</summary>
public sealed class GodModeBuff : IBuffCaster, IDurationRecycleBuffCaster
{
    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;
    public float Duration { get; set; }
    public float MaxDuration { get; set; }

    public string GetBuffDisplayName() => LocalizationManager.Get("GodModeBuff");

    /// <summary>
    /// With two buffs the counter goes from 0 to 2, and the first removal leaves 1, so the unit
    /// stays protected. Each application therefore needs exactly one removal.
    /// </summary>
    public void ApplyBuff(IBuffReceiver receiver) => Count(receiver, 1);

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => Count(receiver, -1);

    public void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;

    /// <summary>
    /// Clears the times so that the next user of the pooled object does not inherit them.
    /// </summary>
    public void OnRecycled() => Duration = MaxDuration = 0;

    private static void Count(IBuffReceiver receiver, int change)
    {
        if (receiver is BaseInitSystem { basePawn: { } pawn })
            pawn.GodModeBuffCounter += change;
    }
}

/// <summary>Protection from damage, as players have it offline for some seconds after spawning.</summary>
public static class GodModeUtil
{
    private const float SpawnProtectionSeconds = 10;

    public static void ActivateGodMode(BaseInitSystem unit)
    {
        GodModeBuff buff = RecycleClassManager.Get<GodModeBuff>();
        buff.Duration = buff.MaxDuration = SpawnProtectionSeconds;
        unit.VehicleBuffContainer?.AddBuff(buff);
    }

    /// <summary>
    /// Replayed units count as protected whatever their counter says; null or a unit without a pawn
    /// does not match the second pattern.
    /// </summary>
    public static bool IsGodMode(BaseInitSystem? unit) => unit is { IsReplayed: true } or { basePawn.GodModeBuffCounter: > 0 };
}
