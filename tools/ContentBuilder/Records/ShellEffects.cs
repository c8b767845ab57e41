using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Says which pooled effects belong to which shells: solid shot throws up earth and sparks, all others burst.</summary>
public static class ShellEffects
{
    private static readonly (string Name, bool Bursts)[] Families = [("Ap", false), ("Apfsd", false), ("Cannon", false), ("Atgm", true), ("HE", true), ("HEAT", true)];

    public static BuiltInBulletVFX Table() => new()
    {
        // The first one serves for all types that are missing here.
        bulletVFXWrappers =
        [
            Wrap(EBulletVFXType.DefaultAP, "Middle", bursts: false),
            Wrap(EBulletVFXType.Default, "Middle", bursts: false),
            Wrap(EBulletVFXType.DefaultCannon, "Small", bursts: false),
            Wrap(EBulletVFXType.DefaultHE, "Middle", bursts: true),
            Wrap(EBulletVFXType.DefaultHEAT, "Middle", bursts: true),
            Wrap(EBulletVFXType.DefaultATGM, "Middle", bursts: true),
            .. from family in Families
               from size in new[] { "Small", "Middle", "Big" }
               where Enum.IsDefined(typeof(EBulletVFXType), family.Name + size)
               select Wrap(Enum.Parse<EBulletVFXType>(family.Name + size), size, family.Bursts)
        ]
    };

    /// <summary>The effects of a shell that a tank's gun fires.</summary>
    public static BulletVFX For(BulletWarHead kind, float calibre)
    {
        string size = calibre switch { < 60 => "Small", < 100 => "Middle", _ => "Big" };
        EBulletVFXType type = kind switch
        {
            _ when Enum.IsDefined((ExplosionWarhead)kind) => Enum.Parse<EBulletVFXType>($"HE{size}"),
            _ when Enum.IsDefined((HEATBulletWarhead)kind) => Enum.Parse<EBulletVFXType>($"HEAT{size}"),
            _ => Enum.Parse<EBulletVFXType>($"Ap{size}")
        };
        return Table().GetBulletVFX(type)!;
    }

    private static BulletVFXWrapper Wrap(EBulletVFXType type, string size, bool bursts) => new()
    {
        bulletVFXType = type,
        bulletVFX = new BulletVFX
        {
            Name = $"{type}",
            hitGround = $"{(bursts ? "Explosion" : "GroundHit")}_{size}",
            hitArmor = $"{(bursts ? "Explosion" : "ArmorHit")}_{size}",
            hitArmorRicochet = size == "Small" ? "ArmorRicochet_Small" : "ArmorRicochet",
            vtExplode = $"Explosion_{size}",
            weaponProjectileEffect = "WeaponProjectile",
            hitWater = $"WaterHit_{size}"
        }
    };
}
