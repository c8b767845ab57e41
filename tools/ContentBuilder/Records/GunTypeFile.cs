using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A gun as books describe it. Several vehicles may have it.</summary>
/// <param name="Calibre">In millimetres.</param>
/// <param name="Rounds">The first one is loaded when a battle begins.</param>
public sealed record GunTypeFile(short Calibre, RoundFile[] Rounds);

/// <param name="Kind">The name of a <see cref="BulletWarHead"/>.</param>
/// <param name="Speed">Metres a second at the muzzle.</param>
/// <param name="Mass">Of the shell without its case, in kilograms.</param>
/// <param name="Penetration">Millimetres of upright armour close by; left out for high explosive.</param>
/// <param name="Filling">Grams of TNT.</param>
public sealed record RoundFile(string Name, string Kind, float Speed, float Mass, short Penetration = 0, float Filling = 0);
