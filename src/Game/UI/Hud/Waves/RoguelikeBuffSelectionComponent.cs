/*
 * Offers the player a set of cards and reports the chosen one to the mode. An offer event fills
 * the overlay, a click on a card marks it, and the confirm or skip button passes a card to Choose.
 * The overlay does not close on that click, but when the mode's selected or game over event
 * arrives, or when the listeners are removed.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>The cards of a choice. The mode says when they come and go; it also chooses for a player who takes too long.</summary>
public sealed class RoguelikeBuffSelectionComponent : RoguelikeXmlComponent
{
    private RoguelikeBuffDefinition[] _currentChoices = [];
    private RoguelikeBuffDefinition? _selectedDef;

    public override void OnActivate()
    {
        view.ConfirmButton.Click += (_, _) => Choose(_selectedDef);
        // Skipping still takes a card, the first one offered. With no cards the result is null,
        // which Choose ignores.
        view.SkipButton.Click += (_, _) => Choose(_currentChoices.FirstOrDefault());
    }

    public override void AddListeners()
    {
        base.AddListeners();
        VtrEventManager.AddListener<RoguelikeBuffSelectionEvent>(OnOffer);
        VtrEventManager.AddListener<RoguelikeBuffSelectedEvent>(OnResolved);
        VtrEventManager.AddListener<RoguelikeGameOverEvent>(OnGameOver);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        VtrEventManager.RemoveListener<RoguelikeBuffSelectionEvent>(OnOffer);
        VtrEventManager.RemoveListener<RoguelikeBuffSelectedEvent>(OnResolved);
        VtrEventManager.RemoveListener<RoguelikeGameOverEvent>(OnGameOver);
        Close();
    }

    private static void Choose(RoguelikeBuffDefinition? card)
    {
        if (card is not null)
            Mode?.ConfirmBuffSelection(card);
    }

    private void OnOffer(RoguelikeBuffSelectionEvent offer)
    {
        // Must be set before Mark runs, which pairs the cards on screen with this array.
        _currentChoices = offer.Choices;
        view.SelectionSubtitleLabel.Text = $"{LocalizationManager.Get("Wave")} {offer.WaveNumber} {LocalizationManager.Get("Roguelike_Cleared")}";
        view.CardContainer.Children.Clear();
        foreach (RoguelikeBuffDefinition card in offer.Choices)
            UDocUIUtil.OnClick(AddUpgrade("tpl-buff-card", view.CardContainer, card), () => Mark(card));
        // Starts without a selection, so confirming is disabled until a card is clicked.
        Mark(null);
        ShowOverlay(view.SelectionOverlay, true);
    }

    private void Mark(RoguelikeBuffDefinition? marked)
    {
        _selectedDef = marked;
        view.ConfirmButton.IsEnabled = marked is not null;
        // Pairs by position, so the container must hold one element for each choice, in the same
        // order. For A, B and C with B marked, only the second element gets the class; null clears
        // them all.
        foreach ((Control element, RoguelikeBuffDefinition card) in view.CardContainer.Children.Zip(_currentChoices))
            element.Classes.Set("g-selected", card == marked);
    }

    private void OnResolved(RoguelikeBuffSelectedEvent choice) => Close();
    private void OnGameOver(RoguelikeGameOverEvent end) => Close();

    private void Close()
    {
        (_currentChoices, _selectedDef) = ([], null);
        ShowOverlay(view.SelectionOverlay, false);
    }
}
