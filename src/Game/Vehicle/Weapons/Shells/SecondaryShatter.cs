namespace Vantrel.Core;

/// <summary>The splinters behind a penetrated plate.</summary>
[StoredName("SecondaryShatterMaterial")]
public sealed class SecondaryShatterMaterial : ToolBarScriptableObject
{
    public SecondaryShatter secondaryShatter = SecondaryShatter.GetAp();
}

/// <summary>How many splinters fly in which rings, and what changes their number and force.</summary>
public sealed partial class SecondaryShatter
{
    public MultipleParameter residualArmorPenetrationToShatterCountMult;
    public MultipleParameter residualArmorPenetrationToShatterPenetrationMult;
    public MultipleParameter residualArmorPenetrationToShatterDamageMult;
    public MultipleParameter caliberToArmorToShatterCountMult;

    /// <summary>If enabled, the mass of the shell determines the number of splinters, not the rings.</summary>
    public MultipleParameter shellMassToShatterCount;
    public List<Shatter> shatters = [];

    /// <summary>Maximum number of times that a kinetic shot throws splinters.</summary>
    public int maxFragCount;

    /// <summary>In millimetres.</summary>
    public int minShatterPenetration;

    /// <summary>Penetration of splinters, as a fraction of a kinetic shot's residual penetration.</summary>
    public float shatterPenetrationRatio;

    public int PenetrationOf(int residualPenetration) => IntMath.Round(MathF.Max(shatterPenetrationRatio * residualPenetration, minShatterPenetration));

    public struct Shatter
    {
        /// <summary>Range in metres.</summary>
        public float distance;
        public int count;

        /// <summary>If above 0, the ring gets only this fraction of the number of splinters.</summary>
        public float countPortion;
        public MinMaxParameter damages;

        /// <summary>Angles between the splinters and the direction of the shot, in degrees.</summary>
        public MinMaxParameter angles;
    }
}

public struct MinMaxParameter(float minValue, float maxValue)
{
    public float minValue = minValue;
    public float maxValue = maxValue;

    public readonly float GetRandomValue() => Rand.Game.Range(minValue, maxValue);
}

/// <summary>A number, interpolated over a range of some other value.</summary>
public struct MultipleParameter(bool isEnabled, float minValue, float maxValue, float minMultiplier, float maxMultiplier)
{
    public bool isEnabled = isEnabled;
    public float minValue = minValue;
    public float maxValue = maxValue;
    public float minMultiplier = minMultiplier;
    public float maxMultiplier = maxMultiplier;

    /// <summary>The multiplier for a value. Ignores <see cref="isEnabled"/>.</summary>
    public readonly float GetInterpolatedValue(float value)
    {
        float fraction = maxValue == minValue ? 0 : Math.Clamp((value - minValue) / (maxValue - minValue), 0, 1);
        return minMultiplier + (maxMultiplier - minMultiplier) * fraction;
    }
}
