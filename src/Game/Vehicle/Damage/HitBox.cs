namespace Vantrel.Core;

/// <summary>A plate of armour.</summary>
public sealed class HitBox : BaseArmorMono
{
    public EHitBoxType hitBoxType;

    /// <summary>In millimetres.</summary>
    public int Armor = 90;

    /// <summary>Shaped charges meet another thickness.</summary>
    public bool IsOverrideAntiHEATArmor;
    public int AntiHEATArmor = 90;
    public ArmorMaterial? armorMaterial;

    /// <summary>A reactive element that has gone off leaves a gap of this radius.</summary>
    public float reactiveArmorSize = 0.5f;
    public float reactiveMaxProtectPenetration = 200;
    public bool isOverrideParent;
    public string parentPath = "";

    public enum EHitBoxType { Simple = 0, IntermittentArmor = 1, TrackWheel = 2, ReactiveArmor = 3 }
}
