namespace Vantrel.Core.GameMode;

/// <summary>The choice that the player has to make. Who does not choose in time gets the first card.</summary>
/// <param name="onResolved">May offer the next choice at once.</param>
public sealed class RoguelikeSelectionFlow(Action<RoguelikeBuffDefinition> onResolved)
{
    private RoguelikeBuffDefinition[]? _pendingBuffs;
    private float _secondsLeft;

    /// <summary>In place of one that is still open.</summary>
    public void OfferBuffs(RoguelikeBuffDefinition[] choices, int wave)
    {
        (_pendingBuffs, _secondsLeft) = (choices, RoguelikeConst.BuffSelectionTimeoutSeconds);
        VtrEventManager.DispatchEvent(new RoguelikeBuffSelectionEvent { Choices = choices, WaveNumber = wave });
    }

    /// <summary>Time passes in the battle.</summary>
    public void Tick(float seconds)
    {
        if (_pendingBuffs is not null && (_secondsLeft -= seconds) <= 0)
            ConfirmBuff(_pendingBuffs[0]);
    }

    /// <summary>Counts only while a choice is open.</summary>
    public void ConfirmBuff(RoguelikeBuffDefinition card)
    {
        if (_pendingBuffs is null)
            return;

        Cancel();
        onResolved(card);
    }

    public void Cancel() => _pendingBuffs = null;
}
