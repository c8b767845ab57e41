/*
 * Keeps the texts of a roguelike run up to date and opens the list of acquired upgrades. Events
 * for waves, lives and chosen upgrades lead to BindL10n, which reads the values afresh from the
 * mode, while score events carry their own numbers to ShowProgress. The list is built on opening
 * from the mode's upgrades, with the cards that RoguelikeXmlComponent makes.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Wave, lives and level under the compass. A click on them lists the upgrades of the run.</summary>
public sealed class RoguelikeHudComponent : RoguelikeXmlComponent, IUpdatable
{
    public override void OnActivate()
    {
        // Gives the bar and its label a defined start, as they otherwise change only with a score
        // event.
        ShowProgress(level: 0, since: 0, RoguelikeConst.BaseScorePerLevel);
        UDocUIUtil.OnClick(view.WaveBar, OpenList);
        view.BuffListCloseButton.Click += (_, _) => CloseList();
        view.BuffListOverlay.Tapped += (_, tap) =>
        {
            // Taps on the list bubble up to the overlay with another source; only a tap on the
            // overlay itself closes it.
            if (tap.Source == view.BuffListOverlay)
                CloseList();
        };
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<RoguelikeWaveStartEvent>(OnWaveStarted);
        Listen<RoguelikeScoreChangedEvent>(OnScoreChanged);
        Listen<RoguelikeLifeChangedEvent>(_ => BindL10n());
        Listen<RoguelikeBuffSelectedEvent>(_ => BindL10n());
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // Closing also gives up the request for a free pointer that opening the list made.
        CloseList();
    }

    public override void BindL10n()
    {
        if (Mode is not { } run)
            return;

        // The total is left out when it isn't positive: wave 3 reads "3 / 10" with a total of 10,
        // but just "3" with a total of 0.
        view.WaveLabel.Text = $"{LocalizationManager.Get("Wave")} {run.CurrentWave}{(run.TotalWaves > 0 ? $" / {run.TotalWaves}" : "")}";
        view.LifeLabel.Text = LocalizationManager.Label(LocalizationManager.Get("Roguelike_Lives"), $"{run.RemainingLives}");
        view.BuffCountLabel.Text = run.AcquiredBuffs.Count > 0 ? $"[{run.AcquiredBuffs.Count}]" : "";
    }

    /// <summary>Hides the display in photos and behind the result.</summary>
    public void Update(float dt) => view.root.IsVisible = !GameModeManager.Instance.IsBattleResulted && GameModeManager.Instance.HudContext.Get() != EBattleHudContext.Photo;

    private void OnWaveStarted(RoguelikeWaveStartEvent wave)
    {
        // Has to come first, because the announcement copies the text of the wave label.
        BindL10n();
        InformationUtil.SendCenterInformation(view.WaveLabel.Text ?? "");
    }

    private void OnScoreChanged(RoguelikeScoreChangedEvent score) => ShowProgress(score.CurrentLevel, score.ScoreSinceLastLevel, score.ScoreForNextLevel);

    private void ShowProgress(int level, int since, int needed)
    {
        // A requirement below 1 gives an empty bar instead of a division by zero. Otherwise 30 of
        // 120 points fill 0.25, and the clamp holds a surplus at 1.
        view.ProgressFill.Value = needed < 1 ? 0 : Math.Clamp((double)since / needed, 0, 1);
        view.ProgressLabel.Text = $"Lv.{level}   {since} / {needed}";
    }

    public void OpenList()
    {
        // Removes the items of the previous opening, which would otherwise appear twice.
        view.BuffListItems.Children.Clear();
        foreach (RoguelikeBuffDefinition card in Mode?.AcquiredBuffs ?? [])
            AddUpgrade("tpl-buff-item", view.BuffListItems, card);
        view.BuffListEmptyLabel.IsVisible = view.BuffListItems.Children.Count == 0;
        ShowOverlay(view.BuffListOverlay, true);
    }

    private void CloseList() => ShowOverlay(view.BuffListOverlay, false);
}
