using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A gun or launcher as books describe it. Several vehicles may have it. Without belt, drum or charge it is loaded shot by shot.</summary>
/// <param name="Calibre">In millimetres.</param>
/// <param name="Rounds">By default, the first one is loaded when a battle begins.</param>
/// <param name="Reload">Seconds for a shot, if they do not follow from the weight of the shell.</param>
/// <param name="Sight">Sight that was made for this gun, by its name in <see cref="Sights.OfGun"/>.</param>
public sealed record GunTypeFile(
    short Calibre, RoundFile[] Rounds, BeltFile? Belt = null, DrumFile? Drum = null, ChargeFile? Charge = null, float? Reload = null, string? Sight = null);

/// <summary>A belt, a clip or a pack of rockets: it is changed as a whole.</summary>
/// <param name="Shots">Number of shots until the belt has to be changed.</param>
/// <param name="Seconds">Seconds to change the belt.</param>
/// <param name="PerMinute">Shots a minute.</param>
/// <param name="Belts">Number of belts on board, unless the vehicle has racks for this gun.</param>
public sealed record BeltFile(int Shots, float Seconds, float PerMinute, int Belts = 0);

/// <summary>A drum that is filled again shell by shell.</summary>
/// <param name="Between">Seconds between two shots.</param>
/// <param name="Seconds">Seconds to load each shell.</param>
public sealed record DrumFile(float Between, float[] Seconds);

/// <summary>The supply of a flame thrower or a laser.</summary>
/// <param name="Lasts">Seconds of fire.</param>
/// <param name="Seconds">Seconds to renew the supply.</param>
/// <param name="PerSecond">Gouts or pulses in a second.</param>
/// <param name="Charges">Number on board.</param>
public sealed record ChargeFile(float Lasts, float Seconds, float PerSecond, int Charges);

/// <param name="Kind">The name of a <see cref="BulletWarHead"/>, "Laser", or "Mixed" for a belt of several.</param>
/// <param name="Speed">Metres a second at the muzzle; of a missile or torpedo, at its fastest.</param>
/// <param name="Mass">Of the shell without its case, in kilograms.</param>
/// <param name="Penetration">Millimetres of upright armour close by; left out for plain high explosive. Makes missiles, and rockets with a range, shaped charges.</param>
/// <param name="Filling">Grams of TNT.</param>
public sealed record RoundFile(string Name, string Kind, float Speed = 0, float Mass = 0, short Penetration = 0, float Filling = 0)
{
    /// <summary>
    /// Range of a missile, torpedo, flame or beam in metres. A rocket with a range flies straight on its motor, others fall like shells.
    /// </summary>
    public float Range { get; init; }

    /// <summary>Damage in hit points, if it does not follow from the calibre.</summary>
    public short? Damage { get; init; }

    /// <summary>Distance in metres at which the shell bursts when it passes an enemy (proximity fuse).</summary>
    public float Proximity { get; init; }

    /// <summary>Whether artillery takes the steeper of the two trajectories to the target.</summary>
    public bool HighArc { get; init; }

    /// <summary>Guidance of a missile: "sight", "television", "homing" or "radar".</summary>
    public string Guidance { get; init; } = "sight";

    /// <summary>Degrees a second that a missile turns.</summary>
    public float Turn { get; init; } = 20;

    /// <summary>The shells of a mixed belt, in their order.</summary>
    public RoundFile[] Mixed { get; init; } = [];
}
