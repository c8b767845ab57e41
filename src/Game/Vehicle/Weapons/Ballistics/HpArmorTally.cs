namespace Vantrel.Core;

/// <summary>Sums the armour along a shell's path in hit-point mode, up to the next plate after one that counts as the unit itself.</summary>
public struct HpArmorTally
{
    public int TotalRealArmor;

    /// <summary>Line-of-sight thickness.</summary>
    public int TotalEffectiveArmor;

    /// <summary>Whether the path meets a piece that counts as the unit itself.</summary>
    public bool CanActAsPenetrated;

    /// <summary>Whether the piece that counts as the unit itself is a plate.</summary>
    public bool IsHitBoxPenetrated;

    public void Add(BaseArmorMono armorCom, int realArmor, int effectiveArmor)
    {
        TotalRealArmor += realArmor;
        TotalEffectiveArmor += effectiveArmor;
        if (!armorCom.CanActAsPenetrated())
            return;

        CanActAsPenetrated = true;
        IsHitBoxPenetrated |= armorCom is HitBox;
    }

    /// <summary>Whether the sum is complete before this piece. Call before each <see cref="Add"/>, in the order of the hits.</summary>
    public readonly bool ShouldStop(BaseArmorMono? armorCom) => armorCom is HitBox && IsHitBoxPenetrated;
}
