namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Disables all weapons of a vehicle: they are not reloaded any more.</summary>
public sealed class PartyGameDisableFire : IBuffCaster
{
    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => true;
    public float CoffValue => 0;
    public float ConstValue => 0;

    public string GetBuffDisplayName() => LocalizationManager.Get(nameof(PartyGameDisableFire));

    public void ApplyBuff(IBuffReceiver receiver)
    {
        foreach (IBaseFireSystem weapon in WeaponsOf(receiver))
            weapon.AmmoShellReloadDeltaTimeBuffedCoff.AddBuff(this);
    }

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        foreach (IBaseFireSystem weapon in WeaponsOf(receiver))
            weapon.AmmoShellReloadDeltaTimeBuffedCoff.RemoveBuff(this);
    }

    private static IEnumerable<IBaseFireSystem> WeaponsOf(IBuffReceiver receiver) => (receiver as BaseInitSystem)?.GetBaseFireSystems() ?? [];
}
