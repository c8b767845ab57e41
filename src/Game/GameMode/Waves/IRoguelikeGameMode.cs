namespace Vantrel.Core.GameMode;

/// <summary>What the screen of a run of waves reads, and tells.</summary>
public interface IRoguelikeGameMode
{
    int CurrentWave { get; }
    int RemainingLives { get; }

    /// <summary>0 for an endless run.</summary>
    int TotalWaves { get; }

    /// <summary>In the order in which they were taken, some more than once.</summary>
    IReadOnlyList<RoguelikeBuffDefinition> AcquiredBuffs { get; }

    void ConfirmBuffSelection(RoguelikeBuffDefinition card);
    void ConfirmPartSelection(RoguelikePartDefinition part);
    void SkipPartSelection();

    /// <summary>The player has marked one of the cards, and may still think better of it.</summary>
    /// <param name="card">Its place in the offer.</param>
    void MarkSelection(int card);
}
