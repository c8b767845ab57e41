namespace Vantrel.Core;

/// <summary>The splinters behind a pierced plate.</summary>
[StoredName("SecondaryShatterMaterial")]
public sealed class SecondaryShatterMaterial : ToolBarScriptableObject
{
    public SecondaryShatter secondaryShatter = new();
}

/// <summary>How many splinters fly in which rings, and what changes their number and force.</summary>
public sealed class SecondaryShatter
{
    public MultipleParameter residualArmorPenetrationToShatterCountMult;
    public MultipleParameter residualArmorPenetrationToShatterPenetrationMult;
    public MultipleParameter residualArmorPenetrationToShatterDamageMult;
    public MultipleParameter caliberToArmorToShatterCountMult;
    public MultipleParameter shellMassToShatterCount;
    public List<Shatter> shatters = [];
    public int maxFragCount;
    public int minShatterPenetration;
    public float shatterPenetrationRatio;

    public struct Shatter
    {
        public float distance;
        public int count;
        public float countPortion;
        public MinMaxParameter damages;
        public MinMaxParameter angles;
    }
}

public struct MinMaxParameter(float minValue, float maxValue)
{
    public float minValue = minValue;
    public float maxValue = maxValue;
}

/// <summary>A factor that grows with some value.</summary>
public struct MultipleParameter(bool isEnabled, float minValue, float maxValue, float minMultiplier, float maxMultiplier)
{
    public bool isEnabled = isEnabled;
    public float minValue = minValue;
    public float maxValue = maxValue;
    public float minMultiplier = minMultiplier;
    public float maxMultiplier = maxMultiplier;
}
