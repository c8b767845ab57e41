/*
 * Builds the fixed table of upgrade cards once and hands out that same list to callers. Tiers
 * expands one row into three cards, taking the number, rarity and value of each from its position
 * in the row, while single cards are written out in full.
 */
using static Vantrel.Core.GameMode.RoguelikeBuffType;

namespace Vantrel.Core.GameMode;

/// <summary>All upgrades except crew skills.</summary>
public static class RoguelikeBuffCatalog
{
    /// <summary>
    /// Tiers('F', 1, ...) yields F01 common -8%, F02 rare -18% and F03 epic -35%, so the next row
    /// of that letter starts at 4.
    /// </summary>
    private static readonly RoguelikeBuffDefinition[] All =
    [
        .. Tiers('F', 1, ReloadTime, -0.08f, -0.18f, -0.35f),
        .. Tiers('F', 4, Penetration, 0.08f, 0.2f, 0.4f),
        .. Tiers('F', 7, Damage, 0.1f, 0.22f, 0.45f),
        .. Tiers('E', 1, EnginePower, 0.1f, 0.25f, 0.5f),
        .. Tiers('E', 4, MaxSpeed, 0.08f, 0.18f, 0.35f),
        .. Tiers('S', 4, DamageResistance, -0.08f, -0.18f, -0.35f),
        .. Tiers('S', 7, RepairTime, -0.1f, -0.22f, -0.4f),
        .. Tiers('T', 1, TraverseSpeed, 0.1f, 0.22f, 0.45f),
        .. Tiers('T', 4, ElevationSpeed, 0.1f, 0.22f, 0.45f),
        new("X01", RoguelikeBuffRarity.Rare, ExtraLife, 1),
        new("X05", RoguelikeBuffRarity.Rare, DoubleScore, 2, Stackable: false),
        .. Tiers('X', 10, AllySupport, 1, 2, 3)
    ];

    public static IReadOnlyList<RoguelikeBuffDefinition> GetAll() => All;

    /// <summary>Creates a common, a rare and an epic card with consecutive numbers.</summary>
    private static IEnumerable<RoguelikeBuffDefinition> Tiers(char letter, int firstNumber, RoguelikeBuffType type, params float[] values) =>
        values.Select((value, i) => new RoguelikeBuffDefinition($"{letter}{firstNumber + i:00}", (RoguelikeBuffRarity)i, type, value));
}
