namespace Vantrel.Core.GameMode;

/// <summary>The player's vehicle in the wave mode: a normal one, or one that is drafted from parts and improved with new parts.</summary>
public enum RoguelikeGrowthPath { Normal = 0, DIYLevel = 1 }

/// <summary>The value is also the part's index in the design.</summary>
public enum RoguelikeDIYPartCategory { Hull = 0, Turret = 1, Gun = 2 }

/// <summary>A part on a card.</summary>
public sealed record RoguelikePartDefinition(RoguelikeDIYPartCategory Category, DIYBaseData PartData)
{
    public string GetDisplayName() => PartData.GetDisplayName();
    public string GetCategoryName() => LocalizationManager.Get($"{Category}");
}

/// <summary>The player's drafted vehicle: the draft of its parts before the waves, and their replacement between them.</summary>
public sealed class RoguelikeDIYSystem(Action<RoguelikePartDefinition[]> offerDraft, Action<VehicleInfo> onDraftComplete, Action onDraftFailed)
{
    public const int MinRank = 1, MaxRank = 15;

    private const string GrowthPathKey = "ROGUELIKE_GROWTH_PATH", RankKey = "ROGUELIKE_DIY_RANK";

    /// <summary>ID of the drafted vehicle. It is always the same, so that statistics count all drafted vehicles as one.</summary>
    private const string DraftedVehicle = "8c1f2f0e-5b0d-4a43-9d51-6f2c3e7a90b4";

    private const int DefaultRank = 5, LevelsPerRankUp = 3, DraftTolerance = 2, MaxRankSearchRange = 5, DraftCards = 6, ChoiceCards = 3;

    /// <summary>Seconds between the choice of a part and the next cards.</summary>
    private const float DraftStepDelay = 0.6f;

    private readonly DIYBaseData?[] _current = new DIYBaseData?[3];
    private readonly RoguelikeDIYVehicleInfo _vehicleInfo = new() { isExtraFile = true };
    private DIYUserDefined? _design;

    /// <summary>Index of the part being drafted, or -1.</summary>
    private int _draftStep = -1;

    /// <summary>Name of the hull, which is also the vehicle's name.</summary>
    private string NameOfHull => _current[(int)RoguelikeDIYPartCategory.Hull]!.GetDisplayName();

    public RoguelikeGrowthPath GrowthPath { get; private set; } = (RoguelikeGrowthPath)KeyValueStore.Shared.GetInt(GrowthPathKey);
    public int BaseRank { get; private set; } = Math.Clamp(KeyValueStore.Shared.GetInt(RankKey, DefaultRank), MinRank, MaxRank);
    public bool IsDIYMode => GrowthPath == RoguelikeGrowthPath.DIYLevel;

    /// <summary>The drafted vehicle. It stays the same object during the whole run, whichever parts it has.</summary>
    public VehicleInfo VehicleInfo => _vehicleInfo;

    public void SetGrowthPath(RoguelikeGrowthPath path) => KeyValueStore.Shared.Set(GrowthPathKey, (int)(GrowthPath = path));

    public void SetBaseRank(int rank) => KeyValueStore.Shared.Set(RankKey, BaseRank = rank);

    public int CurrentRank(int level) => Math.Min(BaseRank + level / LevelsPerRankUp, MaxRank);

    /// <summary>Parts near a rank. If there are none, the nearest ones within a wider range, or else all parts.</summary>
    public static List<DIYBaseData> FilterPartsByRank(List<DIYBaseData> source, int rank, int tolerance)
    {
        List<DIYBaseData> near = source.FindAll(part => Math.Abs(part.rank - rank) <= tolerance);
        for (int i = 1; i <= MaxRankSearchRange && near.Count == 0; i++)
            near = source.FindAll(part => Math.Abs(part.rank - rank) == i);
        return near.Count > 0 ? near : source;
    }

    public void StartDraft()
    {
        Array.Clear(_current);
        TriggerDraftStep(0);
    }

    public async Task HandleDraftPick(RoguelikePartDefinition part)
    {
        if (_draftStep < 0)
            return;

        _current[(int)part.Category] = part.PartData;
        if (++_draftStep == _current.Length)
        {
            CompleteDraft();
            return;
        }

        int step = _draftStep;
        await Frame.Delay(DraftStepDelay);
        if (_draftStep == step)
            TriggerDraftStep(step);
    }

    /// <summary>Parts of one random category, near the player's present rank. Empty if there is nothing to choose from.</summary>
    public RoguelikePartDefinition[] GeneratePartChoices(int level)
    {
        var category = (RoguelikeDIYPartCategory)Rand.Game.Range(0, _current.Length);
        List<DIYBaseData> pool = FilterPartsByRank(PartsOf(category), CurrentRank(level), tolerance: 0);
        return pool.Count > 1 ? DrawCards(category, pool.FindAll(part => part != _current[(int)category]), ChoiceCards) : [];
    }

    /// <summary>Replaces a part of the next vehicle. The new part has its author's default settings.</summary>
    public void ReplacePart(RoguelikePartDefinition part)
    {
        _current[(int)part.Category] = part.PartData;
        _design!.definedName = NameOfHull;
        DIYUserDefined.Rule rule = _design.rules[(int)part.Category];
        rule.ApplyRule(new DIYUserDefined.Rule
        {
            ruleGuid = rule.ruleGuid,
            itemGuid = part.PartData.itemGUID,
            isMain = true,
            parentRuleGuid = rule.parentRuleGuid,
            targetSlotIndex = rule.targetSlotIndex
        });
    }

    /// <summary>Forgets the design and its parts.</summary>
    public void Clear()
    {
        _draftStep = -1;
        _design = null;
        Array.Clear(_current);
    }

    private static List<DIYBaseData> PartsOf(RoguelikeDIYPartCategory category) => DIYDataManager.Instance.datas.FindAll(part => part.GetIsModuleReady() && !part.isDeprecated && category switch
    {
        RoguelikeDIYPartCategory.Hull => part is DIYHullData,
        RoguelikeDIYPartCategory.Turret => part is DIYTurretData,
        _ => part is DIYGunData
    });

    private static RoguelikePartDefinition[] DrawCards(RoguelikeDIYPartCategory category, List<DIYBaseData> parts, int count) =>
        [.. parts.OrderBy(static _ => Rand.Game.Value()).Take(count).Select(part => new RoguelikePartDefinition(category, part))];

    private void TriggerDraftStep(int step)
    {
        var category = (RoguelikeDIYPartCategory)step;
        if (DrawCards(category, FilterPartsByRank(PartsOf(category), BaseRank, DraftTolerance), DraftCards) is { Length: > 0 } cards)
        {
            _draftStep = step;
            offerDraft(cards);
            return;
        }

        GameLog.Error(LogModule.GameMode, $"No draft choices available for step {step}");
        _draftStep = -1;
        onDraftFailed();
    }

    private void CompleteDraft()
    {
        _draftStep = -1;
        _design = new DIYUserDefined { guid = DraftedVehicle, definedName = NameOfHull };
        string parent = "";
        foreach (DIYBaseData? part in _current)
        {
            _design.rules.Add(new DIYUserDefined.Rule { ruleGuid = Guid.NewGuid().ToString(), itemGuid = part!.itemGUID, isMain = true, parentRuleGuid = parent });
            parent = _design.rules[^1].ruleGuid;
        }

        _vehicleInfo.Init(_design);
        onDraftComplete(_vehicleInfo);
    }
}
