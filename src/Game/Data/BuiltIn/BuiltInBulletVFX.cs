namespace Vantrel.Core;

public enum EBulletVFXType
{
    Default = 0, DefaultAP = 1, DefaultATGM = 2, DefaultCannon = 3, DefaultHEAT = 4, DefaultHE = 5,
    ApSmall = 6, ApMiddle = 7, ApBig = 8, ApfsdMiddle = 9, ApfsdBig = 10, AtgmSmall = 11, AtgmMiddle = 12, AtgmBig = 13,
    CannonSmall = 14, CannonMiddle = 15, CannonBig = 16, HESmall = 17, HEMiddle = 18, HEBig = 19, HEATSmall = 20, HEATMiddle = 21, HEATBig = 22
}

/// <summary>The effects of shells, by type.</summary>
public sealed class BuiltInBulletVFX : BaseBuiltInConfig
{
    public List<BulletVFXWrapper> bulletVFXWrappers = [];

    public List<BulletVFXWrapper> GetBulletVFXWrappers() => bulletVFXWrappers;

    /// <summary>The effects of a type. If it has none, the effects of an ordinary armour-piercing shell.</summary>
    public BulletVFX? GetBulletVFX(EBulletVFXType type) =>
        (bulletVFXWrappers.Find(wrapper => wrapper.bulletVFXType == type) ??
         bulletVFXWrappers.Find(wrapper => wrapper.bulletVFXType == EBulletVFXType.DefaultAP))?.bulletVFX;
}

public sealed class BulletVFXWrapper
{
    public EBulletVFXType bulletVFXType;
    public BulletVFX? bulletVFX;
}
