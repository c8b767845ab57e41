using System.Diagnostics;

namespace Vantrel.Core;

// Whoever puts an end to what the player has open asks here first: to leave it, to quit, to load something else or to join a battle.
public sealed partial class GameModeManager
{
    /// <summary>A crash or a power cut costs little more work than that. While a draft is written the picture stands still, with the largest maps for seconds: they wait longer.</summary>
    private const float AutosaveInterval = 300, SecondsPerSecondOfWriting = 200;

    private bool _hasLostFocus, _isQuitWanted;
    private float _nextDraft = AutosaveInterval;

    /// <summary>What the player is being asked before the game ends; null if he is not.</summary>
    private string? _quitQuestion;

    /// <summary>He has agreed to lose what is not saved.</summary>
    private bool _hasConfirmedDiscard;

    /// <summary>What is open must not end by a slip of the mouse or for somebody else: an editor, or anything that is not saved.</summary>
    public static bool IsWorkOpen => HasActiveGameMode && Instance._baseGameMode is { IsContentEditor: true } or { WouldLoseWork: true };

    /// <summary>Says in a question that unsaved changes will be lost, if there are any.</summary>
    public static string WarnOfLoss(string question) =>
        HasActiveGameMode && Instance._baseGameMode!.WouldLoseWork ? LocalizationManager.Format("UnsavedWillBeLost", question) : question;

    /// <summary>Asks the player whether to leave.</summary>
    public void TryExitGameMode()
    {
        if (_baseGameMode is { } mode)
            AskFor(mode, WarnOfLoss(LocalizationManager.Get("ExitModeConfirm")), ExitGameMode);
    }

    /// <summary>Puts something else in the place of what the player has open. He is asked only if that would lose work.</summary>
    /// <param name="question">Says that it would.</param>
    /// <param name="replace">What he is asked about.</param>
    /// <param name="wouldLoseWork">For modes that lose less when they are left.</param>
    public void ReplaceWithConfirmation(string question, Action replace, bool? wouldLoseWork = null)
    {
        if (_baseGameMode is { } mode && (wouldLoseWork ?? mode.WouldLoseWork))
            AskFor(mode, question, replace);
        else
            replace();
    }

    /// <summary>Asks the player whether to end the game.</summary>
    /// <param name="textKey">Of the question.</param>
    public void AskToQuit(string textKey = "QuitGameConfirm")
    {
        _isQuitWanted = false;
        _quitQuestion = WarnOfLoss(LocalizationManager.Get(textKey));
        GameDialog.ShowConfirm(_quitQuestion, isConfirmed =>
        {
            (_isQuitWanted, _quitQuestion, _hasConfirmedDiscard) = (false, null, isConfirmed);
            if (isConfirmed)
                SceneHost.Current.Service<DisplayService>().Display.RequestClose();
        }, hasCancel: true);
    }

    /// <summary>Editors save only on command. Whoever closes the window again, with the question before him, means it.</summary>
    private bool MayCloseWindow()
    {
        bool isAsked = _quitQuestion is not null && GameDialog.Question == _quitQuestion;
        _hasConfirmedDiscard = isAsked && GameDialog.IsSeen;
        if (_hasConfirmedDiscard || !IsWorkOpen)
            return true;
        if (isAsked)
            return false;   // a double click

        // A save may wait for the answer to an open question, so that comes first.
        _isQuitWanted = GameDialog.IsAsking;
        if (!_isQuitWanted)
            AskToQuit();
        return false;
    }

    /// <summary>A script has had enough. What the player has built is not the script's to throw away.</summary>
    private void OnExitRequested(ModeRequestExitModeEvent request) => ReplaceWithConfirmation(WarnOfLoss(LocalizationManager.Get("ExitModeConfirm")), ExitGameMode);

    private static void AskFor(BaseGameMode mode, string question, Action action) => GameDialog.Ask(question, () =>
    {
        if (!HasActiveGameMode || Instance._baseGameMode != mode)
            return;

        mode.DeleteDraft();
        action();
    });

    /// <summary>The system may end the game without a word, but nobody logs off without turning away from it. Who never does has a draft from time to time.</summary>
    private void AutosaveDraft()
    {
        bool isAway = !SceneHost.Current.Service<DisplayService>().Display.Focused;
        if (isAway && !_hasLostFocus || GameTime.RealNow > _nextDraft)
        {
            // Before it is written: one that fails is not tried again in every frame.
            _nextDraft = GameTime.RealNow + AutosaveInterval;
            long start = Stopwatch.GetTimestamp();
            SaveDraft();
            _nextDraft += (float)Stopwatch.GetElapsedTime(start).TotalSeconds * SecondsPerSecondOfWriting;
        }

        _hasLostFocus = isAway;
    }

    /// <summary>The game ends with the mode open, perhaps from outside and without a question.</summary>
    private void SaveDraft()
    {
        if (_hasConfirmedDiscard && _baseGameMode is { WouldLoseWork: true } lost)
            lost.DeleteDraft();
        else
            _baseGameMode?.SaveDraft();
    }
}
