namespace Vantrel.Core;

/// <summary>How air and armour slow a warhead down.</summary>
[StoredName("WarheadMaterial")]
public sealed class WarheadMaterial : ToolBarScriptableObject
{
    public float drag = 0.05f;
    public float demarreConst = 1950;
    public float penetrationVsAngleCoff = 1;
}

/// <summary>What a warhead does on sloped armour.</summary>
[StoredName("WarheadSlope")]
public sealed class WarheadSlope : ToolBarScriptableObject
{
    public WarheadNormalization? warheadNormalization;
    public WarheadRicochet? warheadRicochet;
}

/// <summary>How far a shell turns into the armour when it bites. Angles against the plate, 90 is head-on.</summary>
[StoredName("WarheadNormalization")]
public sealed class WarheadNormalization : ToolBarScriptableObject
{
    public List<Normalization> normalizations =
    [
        new() { caliberToArmor = 1, angles = [new(0, 0), new(60, 4.5f), new(80, 6), new(90, 6.5f)] }
    ];

    /// <summary>For shells that are so many times as thick as the plate.</summary>
    public sealed class Normalization
    {
        public float caliberToArmor;
        public List<NormalizationAngle> angles = [];
    }

    public struct NormalizationAngle(float strikeAngle, float normalizeAngle)
    {
        public float strikeAngle = strikeAngle;
        public float normalizeAngle = normalizeAngle;
    }
}

/// <summary>How likely a shell bounces off. Angles against the plate, 90 is head-on.</summary>
[StoredName("WarheadRicochet")]
public sealed class WarheadRicochet : ToolBarScriptableObject
{
    public List<Ricochet> ricochets =
    [
        new() { caliberToArmor = 1, angles = [new(0, 1), new(25, 1), new(30, 0.6f), new(40, 0.35f), new(41, 0.005f), new(43, 0), new(90, 0)] }
    ];

    /// <summary>For shells that are so many times as thick as the plate.</summary>
    public sealed class Ricochet
    {
        public float caliberToArmor;
        public List<RicochetAngle> angles = [];
    }

    public struct RicochetAngle(float strikeAngle, float prob)
    {
        public float strikeAngle = strikeAngle;
        public float prob = prob;
    }
}
