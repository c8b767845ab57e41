namespace Vantrel.Core;

/// <summary>What a hit means to one vehicle.</summary>
public readonly record struct DamageVerdict(bool IsPenetrated, int Damage, int TotalArmor);

/// <summary>The verdicts of one hit, by vehicle.</summary>
public sealed class DamageVerdicts : Dictionary<BaseInitSystem, DamageVerdict>;

/// <summary>All that one hit has done, kept until the next frame.</summary>
internal sealed class HitOutcome : IRecyable
{
    public int Frame { get; set; }

    /// <summary>By hit points, at once.</summary>
    public DamageVerdicts Verdicts { get; } = [];

    /// <summary>Whom it has cost hit points, perhaps the last ones.</summary>
    public HashSet<BaseInitSystem> Hurt { get; } = [];
    public ModuleDamageMap Modules { get; } = new();

    /// <summary>By modules, for the vehicles that had no verdict yet.</summary>
    public DamageVerdicts LateVerdicts { get; } = [];

    public void OnRecycled()
    {
        Frame = 0;
        Verdicts.Clear();
        Hurt.Clear();
        Modules.Clear();
        LateVerdicts.Clear();
    }
}
