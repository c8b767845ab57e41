namespace Vantrel.Core;

/// <summary>The predicted result of a shot, for the crosshair and for protection maps. Armour in millimetres.</summary>
public struct PenetrationVerdict
{
    /// <summary>Whether the shell is expected to penetrate.</summary>
    public bool IsPenetrated;

    /// <summary>Probability of penetration, from 0 to 1.</summary>
    public float Probability;

    /// <summary>Whether the shot meets armour that counts as the unit itself, not only skirts or tracks.</summary>
    public bool IsHitArmor;
    public float RealTotalArmor;

    /// <summary>Effective thickness against the shell. Only in hit-point mode.</summary>
    public float EffectiveTotalArmor;

    /// <summary>Sum of the shell's penetration at each plate. Only in pure module mode.</summary>
    public float EffectiveTotalPenetration;
}
