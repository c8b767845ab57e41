namespace Vantrel.Core;

/// <summary>The result of a hit for one unit.</summary>
public readonly record struct DamageVerdict(bool IsPenetrated, int Damage, int TotalArmor);

/// <summary>The verdicts of one hit, by unit.</summary>
public sealed class DamageVerdicts : Dictionary<BaseInitSystem, DamageVerdict>;

/// <summary>All results of one hit, kept until the next frame.</summary>
internal sealed class HitOutcome : IRecyable
{
    public int Frame { get; set; }

    /// <summary>The verdicts of hit-point mode, which are known at once.</summary>
    public DamageVerdicts Verdicts { get; } = [];

    /// <summary>Units that lost hit points, perhaps their last ones.</summary>
    public HashSet<BaseInitSystem> Hurt { get; } = [];
    public ModuleDamageMap Modules { get; } = new();

    /// <summary>The verdicts of module mode, for units that had none yet.</summary>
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
