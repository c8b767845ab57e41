using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A gun as books describe it. Several vehicles may have it.</summary>
/// <param name="Calibre">In millimetres.</param>
/// <param name="Rounds">The first one is loaded when a battle begins.</param>
/// <param name="Belt">For machine guns; all others are loaded shot by shot.</param>
public sealed record GunTypeFile(short Calibre, RoundFile[] Rounds, BeltFile? Belt = null);

/// <param name="Shots">Shots until the next belt or drum is needed.</param>
/// <param name="Seconds">To change it.</param>
/// <param name="PerMinute">How fast the gun fires.</param>
/// <param name="Belts">So many are on board.</param>
public sealed record BeltFile(int Shots, float Seconds, float PerMinute, int Belts);

/// <param name="Kind">The name of a <see cref="BulletWarHead"/>.</param>
/// <param name="Speed">Metres a second at the muzzle.</param>
/// <param name="Mass">Of the shell without its case, in kilograms.</param>
/// <param name="Penetration">Millimetres of upright armour close by; left out for high explosive.</param>
/// <param name="Filling">Grams of TNT.</param>
public sealed record RoundFile(string Name, string Kind, float Speed, float Mass, short Penetration = 0, float Filling = 0);
