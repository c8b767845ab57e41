using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>
/// Cards to choose an upgrade or vehicle part from. The mode shows and hides them, and decides for the player when the time runs out.
/// </summary>
public sealed class RoguelikeBuffSelectionComponent : RoguelikeXmlComponent
{
    /// <summary>Actions of the cards, in the order of the cards.</summary>
    private readonly List<Action<IRoguelikeGameMode>> _choices = [];

    /// <summary>Index of the selected card; -1 for none.</summary>
    private int _selected;

    /// <summary>Action of the skip button.</summary>
    private Action<IRoguelikeGameMode>? _skip;

    public override void OnActivate()
    {
        view.ConfirmButton.Click += (_, _) => Choose(_choices.ElementAtOrDefault(_selected));
        view.SkipButton.Click += (_, _) => Choose(_skip);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<RoguelikeBuffSelectionEvent>(OnOffer);
        Listen<RoguelikeBuffSelectedEvent>(_ => Close());
        Listen<RoguelikeGameOverEvent>(_ => Close());
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Close();
    }

    private static void Choose(Action<IRoguelikeGameMode>? choice)
    {
        if (Mode is { } mode)
            choice?.Invoke(mode);
    }

    private void OnOffer(RoguelikeBuffSelectionEvent offer)
    {
        _choices.Clear();
        view.CardContainer.Children.Clear();
        foreach (RoguelikePartDefinition part in offer.PartChoices)
            Add(AddPart("tpl-buff-card", view.CardContainer, part), mode => mode.ConfirmPartSelection(part));
        foreach (RoguelikeBuffDefinition card in offer.Choices)
            Add(AddUpgrade("tpl-buff-card", view.CardContainer, card), mode => mode.ConfirmBuffSelection(card));

        // Outside a draft, parts can be declined: the vehicle may have one already. Any upgrade is better than none, so skipping takes the first.
        bool isPart = offer.PartChoices.Length > 0;
        _skip = isPart && !offer.IsDraftPick ? static mode => mode.SkipPartSelection() : _choices.FirstOrDefault();
        string choosePart = LocalizationManager.Get("Roguelike_ChoosePart");
        view.SelectionTitleLabel.Text = offer.IsDraftPick ? offer.PartChoices[0].GetCategoryName() : isPart ? choosePart : LocalizationManager.Get("Roguelike_ChooseBuff");
        view.SelectionSubtitleLabel.Text = offer.IsDraftPick ? choosePart : $"{LocalizationManager.Get("Wave")} {offer.WaveNumber} {LocalizationManager.Get("Roguelike_Cleared")}";
        UpdateHighlight(-1);
        ShowOverlay(view.SelectionOverlay, true);
        UDocUIManager.ShowsNew(view.SelectionOverlay);
    }

    private void Add(Control card, Action<IRoguelikeGameMode> choice)
    {
        int number = _choices.Count;
        _choices.Add(choice);
        UDocUIUtil.OnClick(card, () =>
        {
            UpdateHighlight(number);
            Mode?.MarkSelection(number);
        });
    }

    private void UpdateHighlight(int marked)
    {
        _selected = marked;
        view.ConfirmButton.IsEnabled = marked >= 0;
        for (int i = 0; i < view.CardContainer.Children.Count; i++)
            view.CardContainer.Children[i].Classes.Set("g-selected", i == marked);
    }

    private void Close()
    {
        _choices.Clear();
        (_selected, _skip) = (-1, null);
        ShowOverlay(view.SelectionOverlay, false);
    }
}
