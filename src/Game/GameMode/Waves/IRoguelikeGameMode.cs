namespace Vantrel.Core.GameMode;

/// <summary>The wave mode as its screen sees it.</summary>
public interface IRoguelikeGameMode
{
    int CurrentWave { get; }
    int RemainingLives { get; }

    /// <summary>Number of waves; 0 for an endless run.</summary>
    int TotalWaves { get; }

    /// <summary>The upgrades taken so far, in the order in which they were taken. The same one can appear more than once.</summary>
    IReadOnlyList<RoguelikeBuffDefinition> AcquiredBuffs { get; }

    void ConfirmBuffSelection(RoguelikeBuffDefinition card);
    void ConfirmPartSelection(RoguelikePartDefinition part);
    void SkipPartSelection();

    /// <summary>Marks a card. The player may still change the choice.</summary>
    /// <param name="card">Index in the offer.</param>
    void MarkSelection(int card);
}
