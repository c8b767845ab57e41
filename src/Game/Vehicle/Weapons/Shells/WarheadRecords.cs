namespace Vantrel.Core;

/// <summary>Drag and penetration constants of a warhead.</summary>
[StoredName("WarheadMaterial")]
public sealed class WarheadMaterial : ToolBarScriptableObject
{
    public float drag = 0.05f;
    public float demarreConst = 1950;
    public float penetrationVsAngleCoff = 1;
}

/// <summary>Normalisation and ricochets of a warhead on sloped armour. Strike angles are measured from the plate: 90 is head-on.</summary>
[StoredName("WarheadSlope")]
public sealed class WarheadSlope : ToolBarScriptableObject
{
    public WarheadNormalization? warheadNormalization;
    public WarheadRicochet? warheadRicochet;

    /// <summary>Degrees by which the warhead turns into the plate.</summary>
    public float GetNormalizeAngle(float strikeAngle, float caliber, float armorThick) =>
        warheadNormalization?.GetNormalizationAngle(strikeAngle, caliber, armorThick) ?? 0;

    /// <summary>Probability of a ricochet, from 0 to 1.</summary>
    public float GetRicochetProb(float strikeAngle, float caliber, float armorThick)
    {
        float normalized = Math.Clamp(strikeAngle + GetNormalizeAngle(strikeAngle, caliber, armorThick), 0, 90);
        return warheadRicochet?.GetRicochetProb(normalized, caliber, armorThick) ?? 0;
    }
}

/// <summary>Normalisation: how far a shell turns into the plate on impact, by strike angle.</summary>
[StoredName("WarheadNormalization")]
public sealed class WarheadNormalization : ToolBarScriptableObject
{
    public List<Normalization> normalizations =
    [
        new() { caliberToArmor = 1, angles = [new(0, 0), new(60, 4.5f), new(80, 6), new(90, 6.5f)] }
    ];

    public float GetNormalizationAngle(float strikeAngle, float caliber, float armorThick) =>
        SlopeTable.Read(normalizations, strikeAngle, caliber / armorThick);

    /// <summary>Normalisation for a range of calibres relative to the plate's thickness.</summary>
    public sealed class Normalization : ISlopeRow
    {
        public float caliberToArmor;
        public List<NormalizationAngle> angles = [];

        float ISlopeRow.CaliberToArmor => caliberToArmor;
        int ISlopeRow.PointCount => angles.Count;
        (float StrikeAngle, float Value) ISlopeRow.PointAt(int index) => (angles[index].strikeAngle, angles[index].normalizeAngle);
    }

    public struct NormalizationAngle(float strikeAngle, float normalizeAngle)
    {
        public float strikeAngle = strikeAngle;
        public float normalizeAngle = normalizeAngle;
    }
}

/// <summary>Probability of a ricochet by strike angle.</summary>
[StoredName("WarheadRicochet")]
public sealed class WarheadRicochet : ToolBarScriptableObject
{
    public List<Ricochet> ricochets =
    [
        new() { caliberToArmor = 1, angles = [new(0, 1), new(25, 1), new(30, 0.6f), new(40, 0.35f), new(41, 0.005f), new(43, 0), new(90, 0)] }
    ];

    public float GetRicochetProb(float strikeAngle, float caliber, float armorThick) => SlopeTable.Read(ricochets, strikeAngle, caliber / armorThick);

    /// <summary>Ricochets for a range of calibres relative to the plate's thickness.</summary>
    public sealed class Ricochet : ISlopeRow
    {
        public float caliberToArmor;
        public List<RicochetAngle> angles = [];

        float ISlopeRow.CaliberToArmor => caliberToArmor;
        int ISlopeRow.PointCount => angles.Count;
        (float StrikeAngle, float Value) ISlopeRow.PointAt(int index) => (angles[index].strikeAngle, angles[index].prob);
    }

    public struct RicochetAngle(float strikeAngle, float prob)
    {
        public float strikeAngle = strikeAngle;
        public float prob = prob;
    }
}
