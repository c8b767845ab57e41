namespace Vantrel.Core;

/// <summary>What would become of a shot: the figures behind the colour of a crosshair. Armour in millimetres.</summary>
public struct PenetrationVerdict
{
    /// <summary>It would rather get through than not.</summary>
    public bool IsPenetrated;

    /// <summary>How likely it gets through, from 0 to 1.</summary>
    public float Probability;

    /// <summary>The shot meets armour that counts as the vehicle itself, not only skirts or tracks.</summary>
    public bool IsHitArmor;
    public float RealTotalArmor;

    /// <summary>Along the way of the shell. Only where hit points count.</summary>
    public float EffectiveTotalArmor;

    /// <summary>Only where modules count.</summary>
    public float EffectiveTotalPenetration;
}
