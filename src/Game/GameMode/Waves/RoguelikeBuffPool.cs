namespace Vantrel.Core.GameMode;

/// <summary>Draws the cards of one run at random. Later waves have rarer cards, and bad luck is limited.</summary>
public sealed class RoguelikeBuffPool(IReadOnlyList<RoguelikeBuffDefinition> allBuffs)
{
    private const int SelectionCount = 3, WavesPerTier = 5;

    /// <summary>After this many offers without an epic card, the next offer contains one.</summary>
    private const int PityThreshold = 5;

    /// <summary>Chance that the last card is a crew skill.</summary>
    private const float SkillChance = 0.3f;

    /// <summary>Weight of each single card by rarity, for each group of waves.</summary>
    private static readonly int[][] RarityWeightTiers = [[60, 30, 10], [50, 35, 15], [40, 40, 20]];

    private readonly List<RoguelikeBuffDefinition> _skillPool = FindSkills();

    /// <summary>Cards that were taken and cannot be taken again.</summary>
    private readonly HashSet<string> _acquired = [];
    private int _selectionsSinceLastEpic;

    public static IReadOnlyList<int> GetRarityWeights(int currentWave) => RarityWeightTiers[Math.Clamp((currentWave - 1) / WavesPerTier, 0, RarityWeightTiers.Length - 1)];

    public static RoguelikeBuffDefinition PickWeighted(IReadOnlyList<RoguelikeBuffDefinition> pool, IReadOnlyList<int> weights)
    {
        float left = Rand.Game.Value() * pool.Sum(card => weights[(int)card.Rarity]);
        return pool.FirstOrDefault(card => (left -= weights[(int)card.Rarity]) <= 0, pool[^1]);
    }

    public void MarkAcquired(RoguelikeBuffDefinition card)
    {
        if (!card.Stackable)
            _acquired.Add(card.Id);
    }

    /// <summary>Draws three different cards, not all of one category, as far as the pool allows.</summary>
    /// <param name="currentWave">Counted from 1.</param>
    /// <param name="useless">A type that would have no effect now.</param>
    public List<RoguelikeBuffDefinition> SelectBuffs(int currentWave, RoguelikeBuffType? useless = null)
    {
        List<RoguelikeBuffDefinition> offer = [], candidates = Open(allBuffs.Where(card => card.BuffType != useless)), skills = Open(_skillPool);
        bool hasSkill = Rand.Game.Chance(SkillChance) && skills.Count > 0;
        while (offer.Count < SelectionCount && candidates.Count > 0)
        {
            RoguelikeBuffDefinition card = offer switch
            {
                [] when _selectionsSinceLastEpic >= PityThreshold && candidates.FindAll(IsEpic) is { Count: > 0 } epics => Rand.Game.Pick(epics),
                [_, _] when hasSkill => Rand.Game.Pick(skills),
                [var first, var second] when first.Category == second.Category && candidates.FindAll(other => other.Category != first.Category) is { Count: > 0 } others =>
                    PickWeighted(others, GetRarityWeights(currentWave)),
                _ => PickWeighted(candidates, GetRarityWeights(currentWave))
            };
            offer.Add(card);
            candidates.Remove(card);
        }

        if (offer.Count > 0)
            _selectionsSinceLastEpic = offer.Exists(IsEpic) ? 0 : _selectionsSinceLastEpic + 1;
        return offer;
    }

    private static bool IsEpic(RoguelikeBuffDefinition card) => card.Rarity == RoguelikeBuffRarity.Epic;

    private static List<RoguelikeBuffDefinition> FindSkills() =>
    [
        .. CrewManager.Instance.GetCrews().SelectMany(static crew => crew.upgradableSkillContents).SelectMany(static level => level.skills)
            .Select(static skill => skill.crewSkillRef).DistinctBy(static skill => skill.json).Where(static skill => skill.TryGetStatic(out _))
            .Select(static (skill, i) => new RoguelikeBuffDefinition($"CS_{i}_{skill.fullName}", RoguelikeBuffRarity.Rare, RoguelikeBuffType.CrewSkill, 0, Stackable: false, skill))
    ];

    private List<RoguelikeBuffDefinition> Open(IEnumerable<RoguelikeBuffDefinition> cards) => [.. cards.Where(card => !_acquired.Contains(card.Id))];
}
