/*
 * Acts purely as a marker: its values are neutral, and applying, removing or recycling it does
 * nothing, so it holds no state that a reuse would have to clear.
 */
namespace Vantrel.Core;

/// <summary>Marks a vehicle whose ammunition has exploded.</summary>
public sealed class VehicleModuleAmmoExplodeBuff : IBuffCaster, IRecycleBuffCaster
{
    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;

    public string GetBuffDisplayName() => LocalizationManager.Get(nameof(VehicleModuleAmmoExplodeBuff));
    public void ApplyBuff(IBuffReceiver receiver) { }
    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }
    public void OnRecycled() { }
}
