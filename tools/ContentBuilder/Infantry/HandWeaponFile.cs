using Vantrel.Core.FPS;

namespace Vantrel.ContentBuilder;

/// <summary>A file of <c>content/weapons</c>. The catalogue lists weapons in the order of their files, and the first two are the first preset.</summary>
public sealed record HandWeaponFile
{
    public required string Id { get; init; }
    public required string Name { get; init; }

    /// <summary>One of <see cref="EWeaponType"/>.</summary>
    public required string Type { get; init; }

    /// <summary>The lowest and the highest rank of the battles that allow the weapon.</summary>
    public int[] Ranks { get; init; } = [1, 20];

    /// <summary>Shots a minute.</summary>
    public required int Rate { get; init; }
    public required int Magazine { get; init; }

    /// <summary>Reload time in seconds. A second number applies to a weapon that was shot empty.</summary>
    public required float[] Reload { get; init; }

    /// <summary>Spread in degrees to each side: of the first shot, and at the end of a magazine that is fired in one burst.</summary>
    public required float[] Spread { get; init; }

    /// <summary>Whether the crosshair has lines that part with the spread, in place of a fixed mark.</summary>
    public bool MovingCrosshair { get; init; }

    public required CartridgeFile Cartridge { get; init; }

    /// <summary>Sound of a shot. Like <see cref="ReloadSound"/>, it is an event of the bank "infantry".</summary>
    public required string ShotSound { get; init; }
    public required string ReloadSound { get; init; }

    /// <summary>Muzzle flash: the name of an effect in <c>content/effects/pack.json</c>.</summary>
    public string Flash { get; init; } = "MuzzleFire_Hand";

    public required WeaponPoints Points { get; init; }
    public required WeaponPart[] Parts { get; init; }
}

/// <param name="Calibre">In millimetres.</param>
/// <param name="Grams">Weight of the bullet.</param>
/// <param name="Speed">Muzzle velocity in metres a second.</param>
/// <param name="Damage">In hit points, of which a soldier has 150.</param>
/// <param name="Penetration">In millimetres of armour.</param>
/// <param name="Filling">Grams of TNT. Above 0, the projectile is a rocket with a shaped charge.</param>
public sealed record CartridgeFile(short Calibre, float Grams, short Speed, short Damage, short Penetration, int Range = 500, float Filling = 0);

/// <summary>The points of a weapon, in millimetres: X to the right, Y above the bore, Z from its rear end.</summary>
public sealed record WeaponPoints
{
    /// <summary>"stock" against the shoulder, in both "hands", or lying on the "shoulder".</summary>
    public string Carry { get; init; } = "stock";

    /// <summary>Z of the point that touches the shoulder; for a weapon held in the hands, of the grip.</summary>
    public float Rest { get; init; }

    /// <summary>The middle of the right fist.</summary>
    public required Vector3 Grip { get; init; }

    /// <summary>The middle of the left hand, at most some 560 ahead of the shoulder.</summary>
    public required Vector3 Support { get; init; }

    /// <summary>Whether the left hand closes around a post. Otherwise it lies below a stock.</summary>
    public bool IsSupportUpright { get; init; }

    /// <summary>Where the left hand takes the magazine, and the direction in which it comes free.</summary>
    public required Vector3 Magazine { get; init; }
    public Vector3 Pull { get; init; } = new(0, -110, 0);

    public required float Muzzle { get; init; }

    /// <summary>Strength of the recoil: about 1 for a machine pistol, 3 for a rifle.</summary>
    public float Kick { get; init; } = 1;

    /// <summary>Converts a point to metres from the model's origin, which lies on the bore above the grip.</summary>
    public Vector3 Place(Vector3 point) => (point - Vector3.UnitZ * Grip.Z) / 1000;
}

/// <summary>A piece of a weapon, in the millimetres of <see cref="WeaponPoints"/>. Its shape is an outline, a tube, a wire or a disc.</summary>
public sealed record WeaponPart
{
    /// <summary>Material of the part: a name in <see cref="WeaponModel.Stuffs"/>.</summary>
    public string Of { get; init; } = "steel";

    /// <summary>An outline as seen from the side, Z and Y in turn, extruded to the width <see cref="Wide"/>.</summary>
    public float[] Side { get; init; } = [];

    /// <summary>Profile of a solid of revolution: Z and radius in turn, from the rear. Its axis runs along the bore, through <see cref="At"/>.</summary>
    public float[] Tube { get; init; } = [];

    /// <summary>Path of a wire, Z and Y in turn. Its thickness is <see cref="Wide"/>.</summary>
    public float[] Wire { get; init; } = [];

    /// <summary>Radius of a disc around <see cref="At"/>, whose thickness along its <see cref="Axis"/> is <see cref="Wide"/>.</summary>
    public float Disc { get; init; }

    public string Axis { get; init; } = "x";
    public float Wide { get; init; } = 4;

    /// <summary>Radius of the rounded edges of an outline, or width of a disc's bevels.</summary>
    public float Round { get; init; } = 1.2f;

    /// <summary>Offset of the part.</summary>
    public Vector3 At { get; init; }

    /// <summary>Mirrors the part to the other side as well.</summary>
    public bool Both { get; init; }

    /// <summary>Number of copies, each a <see cref="Step"/> further.</summary>
    public int Times { get; init; } = 1;
    public Vector3 Step { get; init; }

    /// <summary>Whether the part comes off with the magazine.</summary>
    public bool Loose { get; init; }
}
