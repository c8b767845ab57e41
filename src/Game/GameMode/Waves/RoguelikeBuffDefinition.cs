/*
 * Describes an upgrade card and turns it into a vehicle buff or into text for the screen. The type
 * decides the category, the kind of buff and the localization key, while the rarity only picks the
 * suffix of the name. Cards with a crew skill take their buff and texts from that skill, and fall
 * back to the type if it cannot be resolved.
 */
using System.Globalization;

namespace Vantrel.Core.GameMode;

/// <summary>
/// The values serve as indexes into the name suffixes and the pool's weights, and the catalog casts
/// a card's position in its row to them, so they must stay consecutive from 0.
/// </summary>
public enum RoguelikeBuffRarity { Common = 0, Rare = 1, Epic = 2 }

/// <summary>
/// The pool compares categories: if the first two cards of an offer share one, it looks for a third
/// from another.
/// </summary>
public enum RoguelikeBuffCategory { Fire = 0, Engine = 1, State = 2, Special = 3, CrewSkill = 4, Turret = 5 }

/// <summary>
/// The member names become localization keys, so renaming one changes which text is looked up.
/// </summary>
public enum RoguelikeBuffType
{
    ReloadTime = 0, Penetration = 1, Damage = 2, EnginePower = 3, MaxSpeed = 4, DamageResistance = 5, RepairTime = 6,
    ExtraLife = 7, DoubleScore = 8, AllySupport = 9, TraverseSpeed = 10, ElevationSpeed = 11, CrewSkill = 12
}

/// <summary>An upgrade on a card.</summary>
/// <param name="CoffValue">For vehicle properties the fraction that is added, otherwise a number or a factor.</param>
/// <param name="Stackable">Whether the upgrade may be taken again.</param>
public sealed record RoguelikeBuffDefinition(string Id, RoguelikeBuffRarity Rarity, RoguelikeBuffType BuffType, float CoffValue, bool Stackable = true, CrewSkillBuffRef? SkillRef = null)
{
    /// <summary>
    /// Indexed by rarity. The leading space separates the numeral from the name.
    /// </summary>
    private static readonly string[] RaritySuffix = [" I", " II", " III"];

    /// <summary>
    /// A type that is not listed here counts as special, as ExtraLife, DoubleScore and AllySupport
    /// do. A new type for a vehicle property needs an entry both here and in CreateBuffCaster.
    /// </summary>
    public RoguelikeBuffCategory Category => BuffType switch
    {
        RoguelikeBuffType.ReloadTime or RoguelikeBuffType.Penetration or RoguelikeBuffType.Damage => RoguelikeBuffCategory.Fire,
        RoguelikeBuffType.EnginePower or RoguelikeBuffType.MaxSpeed => RoguelikeBuffCategory.Engine,
        RoguelikeBuffType.DamageResistance or RoguelikeBuffType.RepairTime => RoguelikeBuffCategory.State,
        RoguelikeBuffType.TraverseSpeed or RoguelikeBuffType.ElevationSpeed => RoguelikeBuffCategory.Turret,
        RoguelikeBuffType.CrewSkill => RoguelikeBuffCategory.CrewSkill,
        _ => RoguelikeBuffCategory.Special
    };

    public bool IsCrewSkill => Category == RoguelikeBuffCategory.CrewSkill;

    /// <summary>The shared definition of the card's crew skill; null for other upgrades.</summary>
    public CrewSkillBuff? Skill => SkillRef?.TryGetStatic(out CrewSkillBuff? skill) == true ? skill : null;

    /// <summary>Creates a buff that changes a vehicle property by a fraction. Null for types with another effect.</summary>
    public static SerializableBuffCaster? CreateBuffCaster(RoguelikeBuffType type, float fraction)
    {
        SerializableBuffCaster? buff = type switch
        {
            RoguelikeBuffType.ReloadTime => new EquipmentFireBuff { fireBuff = eFireBuff.ReloadTimeBuff },
            RoguelikeBuffType.Penetration => new EquipmentFireBuff { fireBuff = eFireBuff.PenetrationBuff },
            RoguelikeBuffType.Damage => new EquipmentFireBuff { fireBuff = eFireBuff.DamageBuff },
            RoguelikeBuffType.EnginePower => new EquipmentEngineBuff { engineBuff = eEngineBuff.EnginePowerBuff },
            RoguelikeBuffType.MaxSpeed => new EquipmentEngineBuff { engineBuff = eEngineBuff.MaxSpeedBuff },
            RoguelikeBuffType.DamageResistance => new EquipmentStateBuff { stateBuff = eStateBuff.DamageResistanceBuff },
            RoguelikeBuffType.RepairTime => new EquipmentStateBuff { stateBuff = eStateBuff.RepairTimeBuff },
            RoguelikeBuffType.TraverseSpeed => new EquipmentTurretBuff { turretBuff = eTurretBuff.TraverseSpeedBuff },
            RoguelikeBuffType.ElevationSpeed => new EquipmentTurretBuff { turretBuff = eTurretBuff.ElevationSpeedBuff },
            _ => null
        };
        // For types without a vehicle property, buff is null here and both assignments are
        // skipped.
        buff?.isMultipleCoff = true;
        buff?.buffValue = fraction;
        return buff;
    }

    /// <summary>Creates the card's buff for one vehicle. Null for cards with another effect.</summary>
    public IBuffCaster? CreateBuffCaster() => SkillRef?.TryGetInstance(out CrewSkillBuff? skill) == true ? skill : CreateBuffCaster(BuffType, CoffValue);

    /// <summary>
    /// ReloadTime gives "ReloadTimeBuff", but ExtraLife stays "ExtraLife".
    /// </summary>
    public string GetBuffLkKey() => Category is RoguelikeBuffCategory.Special or RoguelikeBuffCategory.CrewSkill ? $"{BuffType}" : $"{BuffType}Buff";

    /// <summary>
    /// The + binds tighter than ??, so only the localized name gets a suffix, never a crew skill's
    /// own name.
    /// </summary>
    public string GetDisplayName() => Skill?.GetSkillDisplayName() ?? LocalizationManager.Get(GetBuffLkKey()) + RaritySuffix[(int)Rarity];

    public string GetDescription() => Skill?.GetSkillDescription() ?? $"{LocalizationManager.Get(GetBuffLkKey())} {GetAmount()}";

    /// <summary>The card's effect as text, such as "-8%", "+2" or "×2".</summary>
    public string GetAmount() => BuffType switch
    {
        RoguelikeBuffType.ExtraLife or RoguelikeBuffType.AllySupport => CoffValue.ToString("+0.##", CultureInfo.InvariantCulture),
        RoguelikeBuffType.DoubleScore => CoffValue.ToString("×0.##", CultureInfo.InvariantCulture),
        _ => CoffValue.ToString("+0.##%;-0.##%;0%", CultureInfo.InvariantCulture)
    };
}
