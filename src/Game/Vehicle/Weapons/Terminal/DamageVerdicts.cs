namespace Vantrel.Core;

/// <summary>What a hit means to one vehicle.</summary>
public readonly record struct DamageVerdict(bool IsPenetrated, int Damage, int TotalArmor);

/// <summary>The verdicts of one hit, by vehicle. Disposing of it gives it back to its pool.</summary>
public sealed class DamageVerdicts : Dictionary<BaseInitSystem, DamageVerdict>, IRecyable, IDisposable
{
    public void OnRecycled() => Clear();

    public void Dispose() => RecycleClassManager.Return(this);
}
