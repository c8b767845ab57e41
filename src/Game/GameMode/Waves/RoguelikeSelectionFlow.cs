namespace Vantrel.Core.GameMode;

public enum RoguelikeSelectionKind { None = 0, Buff = 1, Part = 2, Draft = 3 }

/// <summary>The outcome of an offer: an upgrade, a part or neither.</summary>
public readonly record struct RoguelikeSelectionResult(RoguelikeSelectionKind Kind, RoguelikeBuffDefinition? Buff, RoguelikePartDefinition? Part);

/// <summary>
/// Offers a choice with a timeout. When time runs out, the player gets the marked card.
/// If no card is marked, the player gets the first one, unless the offer can be declined.
/// </summary>
/// <param name="onResolved">May offer the next choice at once.</param>
public sealed class RoguelikeSelectionFlow(Action<RoguelikeSelectionResult> onResolved)
{
    private RoguelikeSelectionKind _kind;
    private RoguelikeBuffDefinition[] _pendingBuffs = [];
    private RoguelikePartDefinition[] _pendingParts = [];
    private float _secondsLeft;
    private int? _selectedCard;

    /// <summary>Offers these cards, in place of an offer that is still open.</summary>
    public void OfferBuffs(RoguelikeBuffDefinition[] choices, int wave)
    {
        Begin(RoguelikeSelectionKind.Buff);
        _pendingBuffs = choices;
        VtrEventManager.DispatchEvent(new RoguelikeBuffSelectionEvent { Choices = choices, WaveNumber = wave });
    }

    /// <inheritdoc cref="OfferBuffs"/>
    /// <param name="isDraft">True if the player must take a part, since there is no vehicle yet.</param>
    public void OfferParts(RoguelikePartDefinition[] choices, bool isDraft, int wave)
    {
        Begin(isDraft ? RoguelikeSelectionKind.Draft : RoguelikeSelectionKind.Part);
        _pendingParts = choices;
        VtrEventManager.DispatchEvent(new RoguelikeBuffSelectionEvent { PartChoices = choices, IsDraftPick = isDraft, WaveNumber = wave });
    }

    /// <summary>Advances the timeout by battle time.</summary>
    public void Tick(float seconds)
    {
        if (_kind == RoguelikeSelectionKind.None || (_secondsLeft -= seconds) > 0)
            return;

        if (_kind == RoguelikeSelectionKind.Buff)
            ConfirmBuff(_pendingBuffs[_selectedCard ?? 0]);
        else if (_kind == RoguelikeSelectionKind.Draft || _selectedCard is not null)
            ConfirmPart(_pendingParts[_selectedCard ?? 0]);
        else
            Skip();
    }

    /// <param name="card">Index in the offer.</param>
    public void Select(int card) => _selectedCard = card;

    /// <summary>Takes a card. Ignored unless cards of this kind are being offered.</summary>
    public void ConfirmBuff(RoguelikeBuffDefinition card) => Resolve(_kind == RoguelikeSelectionKind.Buff, card, null);

    /// <inheritdoc cref="ConfirmBuff"/>
    public void ConfirmPart(RoguelikePartDefinition part) => Resolve(_kind is RoguelikeSelectionKind.Part or RoguelikeSelectionKind.Draft, null, part);

    /// <summary>Declines the offered parts.</summary>
    public void Skip() => Resolve(_kind == RoguelikeSelectionKind.Part, null, null);

    public void Cancel() => (_kind, _pendingBuffs, _pendingParts, _selectedCard) = (RoguelikeSelectionKind.None, [], [], null);

    private void Begin(RoguelikeSelectionKind kind)
    {
        Cancel();
        (_kind, _secondsLeft) = (kind, RoguelikeConst.BuffSelectionTimeoutSeconds);
    }

    private void Resolve(bool isOpen, RoguelikeBuffDefinition? card, RoguelikePartDefinition? part)
    {
        if (!isOpen)
            return;

        RoguelikeSelectionKind kind = _kind;
        Cancel();
        onResolved(new RoguelikeSelectionResult(kind, card, part));
    }
}
