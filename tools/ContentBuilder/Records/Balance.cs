namespace Vantrel.ContentBuilder;

/// <summary>
/// Turns what books say about a vehicle into the numbers of a fair game. Values that its file does not give
/// follow from the others, by the same formulas for all vehicles.
/// </summary>
public static class Balance
{
    /// <summary>Deceleration of the brakes in m/s². They hold a vehicle on a little over 30 degrees.</summary>
    public const float Braking = 5.5f;

    /// <summary>A hull sinks when this fraction of its cells is full of water.</summary>
    public const float FloodedToSink = 0.33f;

    /// <summary>
    /// Fraction of the blast of a gun's high-explosive shells that is felt behind armour. With the whole blast, no shell would need to pierce.
    /// Bombs, torpedoes, loads and missiles against aircraft keep theirs undiminished.
    /// </summary>
    public const float BlastFeltInside = 0.6f;

    /// <summary>What a reactive brick is worth in millimetres against solid shot and a shaped charge, and the radius in metres of the gap that it leaves.</summary>
    public const int BrickAgainstShot = 15, BrickAgainstJets = 380;
    public const float BrickGap = 0.3f;

    /// <summary>Fraction by which loading takes longer from a distant rack.</summary>
    public const float FetchedFromAfar = 0.33f;

    /// <summary>Range in metres within which the top-down view can aim artillery.</summary>
    public const float ArtilleryRange = 1200;

    /// <summary>Degrees a second that a search radar turns.</summary>
    public const float RadarSweep = 180;

    private const float OrdinaryMass = 35000;

    /// <summary>Acceleration in the lowest gear, in m/s²: enough for the 30 degrees that tanks are built to climb.</summary>
    private const float MostPull = 5.8f;

    /// <summary>Fraction of an engine's power that is left after fans, gearbox and tracks.</summary>
    private const float Efficiency = 0.65f;
    private const float WattsPerHorsepower = 735.5f;

    /// <summary>Hit points of a vehicle. Most tanks have enough for five to ten piercing hits by a gun like their own.</summary>
    public static int Health(int rank, float mass) => RoundTo(10, (300 + 150 * rank) * Pow(mass / OrdinaryMass, 0.35f));

    /// <summary>Hit points that a piercing shell takes. A high-explosive one does more, but seldom pierces.</summary>
    public static short Damage(float calibre, bool isExplosive) => (short)Math.Max(2, RoundTo(5, calibre * calibre / 41 * (isExplosive ? 1.25f : 1)));

    /// <summary>Fraction of its speed that a hull loses to the water each second.</summary>
    public static float WaterDrag(bool isBoat) => isBoat ? 0.06f : 0.3f;

    /// <summary>Seconds until a gun is loaded again. Heavy shells are slow to handle, which makes up for their damage.</summary>
    public static float ReloadSeconds(float shellMass) => 2.2f + 0.38f * shellMass;

    /// <summary>Millimetres of armour that the blast alone pierces.</summary>
    public static short BlastPenetration(float calibre) => (short)Round(calibre / 2);

    /// <summary>Millimetres of armour that fragments pierce when a missile bursts in passing: they are many, but light.</summary>
    public static short FragmentPenetration(float calibre) => (short)Round(calibre / 10);

    /// <summary>Blast radius of a shell in metres, by its filling in grams of TNT.</summary>
    public static float BlastRadius(float filling) => 0.26f * Cbrt(filling);

    /// <summary>Radius that 95 % of a gun's shots stay within, in metres at 100 metres. Long barrels are steadier.</summary>
    public static float Dispersion(float calibre, float speed) => 0.30f + calibre / 1000 - (speed - 700) / 5000;

    /// <summary>Turn rate of a turret in degrees a second. Old and heavy vehicles have slow turrets; guns in casemates are turned by hand.</summary>
    public static float TurretSpeed(float mass, int year, bool isCasemate) =>
        isCasemate ? 12 : Math.Clamp((16 + 0.4f * (year - 1940)) * Sqrt(OrdinaryMass / mass), 12, 24);

    /// <summary>Degrees a second that the hull turns on the spot.</summary>
    public static float HullTurnSpeed(float horsepower, float mass) => Math.Clamp(14 + PowerPerTon(horsepower, mass), 24, 40);

    /// <summary>
    /// Acceleration on level ground at a speed, in m/s². A gearbox keeps the power the same, so a tank starts with a jerk, takes long for its last
    /// kilometres an hour, and climbs as fast as its engine can lift it.
    /// </summary>
    public static float Acceleration(float horsepower, float mass, float speed) => Min(MostPull, Efficiency * horsepower * WattsPerHorsepower / (mass * speed));

    /// <summary>Recoil of the vehicle, by the momentum of the shell.</summary>
    public static float Recoil(float shellMass, float speed) => shellMass * speed / 50;

    private static float PowerPerTon(float horsepower, float mass) => horsepower / (mass / 1000);

    private static int RoundTo(int step, float value) => (int)Round(value / step) * step;
}
