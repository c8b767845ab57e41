namespace Vantrel.Core;

/// <summary>
/// Penetration by the formula of Jacob de Marre: the speed needed grows with the thickness of the plate and falls
/// with the mass of the shell. Calibres and armour in millimetres, masses in kilograms, fillings in grams of TNT.
/// </summary>
public static class BulletUtil
{
    /// <summary>Joules per hit point.</summary>
    public const int DamageHP2Energy = 15000;

    private const float JoulesPerGramOfTnt = 4184;

    /// <summary>Factor for the impact angle: sloped plates slow a shell down less than geometry suggests.</summary>
    private const float AngleShare = 0.85f;

    /// <summary>Distances in metres and angles in degrees for the penetration table.</summary>
    private static readonly float[] TableDistances = [10, 100, 500, 1000, 1500, 2000];
    private static readonly float[] TableAngles = [0, 30, 60];

    public static int GetDemarrePentration(
        float armorMaterialCoff, float bulletAngle, float shellVelocity, short caliber, float mass, float tnt, float deMarreConst, float penetrationVsAngleCoff)
    {
        float diameter = caliber / 100f;
        return GetDemarrePentration(armorMaterialCoff, bulletAngle, shellVelocity, mass, diameter, diameter * diameter * diameter,
            GetDeMarreTerm(diameter, deMarreConst), GetKnap(mass, tnt), penetrationVsAngleCoff);
    }

    /// <summary>Overload with the terms that depend only on the shell, computed once; see <see cref="ShotSolverProfile"/>.</summary>
    public static int GetDemarrePentration(
        float armorMaterialCoff, float bulletAngle, float shellVelocity, float mass, float shellDiameterM, float diameterTerm, float deMarreTerm, float knap,
        float penetrationVsAngleCoff)
    {
        float angle = Math.Clamp(bulletAngle * Turn.ToRadians * AngleShare * penetrationVsAngleCoff, 0, MathF.PI / 2);
        float speed = MathF.Cos(angle) * shellVelocity;
        float energy = speed * speed * mass / diameterTerm / deMarreTerm;
        float decimetres = MathF.Pow(energy, 1 / armorMaterialCoff) * shellDiameterM * knap;
        return decimetres < 0 ? 0 : IntMath.Round(decimetres * 100);
    }

    /// <summary>A term of the formula that depends only on the shell.</summary>
    public static float GetDeMarreTerm(float shellDiameterM, float deMarreConst) => deMarreConst * deMarreConst * MathF.Pow(shellDiameterM, -0.1f);

    /// <summary>Penetration factor for the explosive filling. Grams are divided by kilograms here, so any usual filling gives 0.75.</summary>
    public static float GetKnap(float mass, float tnt)
    {
        float percent = tnt / mass * 100;
        return percent switch
        {
            _ when percent < 0.65 => 1,
            _ when percent < 1.6 => 1 - 0.07f * (percent - 0.65f) / 0.95f,
            < 2 => 0.93f - 0.03f * (percent - 1.6f) / 0.4f,
            < 3 => 0.9f - 0.05f * (percent - 2),
            < 4 => 0.85f - 0.1f * (percent - 3),
            _ => 0.75f
        };
    }

    /// <summary>Finds the constant with which a shell reaches its rated penetration, in steps of 200.</summary>
    public static int ReverseCalculateDeMarreConst(
        float shellVelocity, short caliber, float mass, float tnt, int penetration, float penetrationVsAngleCoff)
    {
        const int step = 200, lowest = 400;
        for (int constant = caliber < 20 ? 5000 : 4000; constant >= lowest; constant -= step)
        {
            if (GetDemarrePentration(1, 0, shellVelocity, caliber, mass, tnt, constant, penetrationVsAngleCoff) >= penetration)
                return constant;
        }

        return lowest;
    }

    /// <summary>Penetration at 0, 30 and 60 degrees, and at six distances from 10 to 2000 metres.</summary>
    public static float[,] CalculatePenetrationMatrix(ArmorMaterial? armorMaterial, BulletData bulletData)
    {
        ShotSolverProfile profile = ShotSolverProfile.Create(bulletData);
        float material = armorMaterial?.kineticMaterialCoff ?? 1;
        var table = new float[TableAngles.Length, TableDistances.Length];
        for (int row = 0; row < TableAngles.Length; row++)
        {
            for (int column = 0; column < TableDistances.Length; column++)
                table[row, column] = PenetrationMath.GetDemarrePenetration(profile, material, TableAngles[row], bulletData.GetVelocityAtDistance(TableDistances[column]));
        }

        return table;
    }

    /// <summary>The speed left after a plate is penetrated.</summary>
    public static float GetDeclinedVelocity(float velocityDeclineScaling, float velocity, int effectivePenetration, int armor)
    {
        // Armour is 0 at an existing hole: no speed is lost, even by a shell without any penetration left.
        if (armor <= 0)
            return velocity;
        if (effectivePenetration <= armor)
            return 0;
        return velocity * MathF.Pow((float)(effectivePenetration - armor) / effectivePenetration, velocityDeclineScaling);
    }

    /// <summary>The exponent of the speed loss at each plate.</summary>
    public static float GetVelocityDeclineScaling(BulletWarHead warHead) => warHead switch
    {
        BulletWarHead.APCR => 0.35f,
        BulletWarHead.MG or BulletWarHead.AC => 1,
        BulletWarHead.APFSDS or BulletWarHead.APDSFSLONG => 0.25f,
        BulletWarHead.HEAT or BulletWarHead.ROCKET or BulletWarHead.ATGM => 1.75f,
        BulletWarHead.HEAT_FS => 1.2f,
        _ => 0.5f
    };

    public static float GetKineticEnergyDamageHP(float mass, float shellVelocity) => mass * 0.5f * shellVelocity * shellVelocity / DamageHP2Energy;

    public static float GetExplosiveEnergyDamageHP(float explosiveMassEqualTNT) => explosiveMassEqualTNT * JoulesPerGramOfTnt / DamageHP2Energy;
}
