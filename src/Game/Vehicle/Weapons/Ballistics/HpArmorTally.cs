namespace Vantrel.Core;

/// <summary>Adds up the armour on a shell's way where only hit points count, up to the first wall behind the one it went in by.</summary>
public struct HpArmorTally
{
    public int TotalRealArmor;

    /// <summary>Along the shell's way.</summary>
    public int TotalEffectiveArmor;

    /// <summary>Something that counts as the vehicle itself was met.</summary>
    public bool CanActAsPenetrated;

    /// <summary>And it was a plate.</summary>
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

    /// <summary>To be asked before each piece, in the order in which they are met.</summary>
    public readonly bool ShouldStop(BaseArmorMono? armorCom) => armorCom is HitBox && IsHitBoxPenetrated;
}
