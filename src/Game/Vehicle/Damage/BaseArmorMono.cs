namespace Vantrel.Core;

public enum EFragType { Auto = 0, On = 1, Off = 2 }

public enum EActAsPenetratedType { Auto = 0, On = 1, Off = 2 }

public enum EArmorPart { None = 0, Hull = 1, Turret = 2, Gun = 3, Dym = 4 }

/// <summary>Part of a vehicle that a shell can strike: a plate or something behind it.</summary>
public abstract class BaseArmorMono : SceneComponent
{
    /// <summary>Whether fragments fly on from here.</summary>
    public EFragType fragType;

    /// <summary>Whether a shell that gets through has pierced the vehicle.</summary>
    public EActAsPenetratedType actAsPenetratedType;
    public EArmorPart armorPart;
}
