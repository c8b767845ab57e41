using System.Diagnostics;

namespace Vantrel.Core;

// Questions before the current mode ends, and drafts of unsaved work.
public sealed partial class GameModeManager
{
    /// <summary>
    /// Seconds between two autosaves, and the additional seconds for each second that the last one took. Writing
    /// a draft stops the picture, with the largest maps for seconds, so such drafts are saved less often.
    /// </summary>
    private const float AutosaveInterval = 300, SecondsPerSecondOfWriting = 200;

    private bool _hasLostFocus, _isQuitWanted;
    private float _nextDraft = AutosaveInterval;

    /// <summary>The question before the game ends; null while it is not asked.</summary>
    private string? _quitQuestion;

    /// <summary>Whether the player has agreed to lose unsaved work.</summary>
    private bool _hasConfirmedDiscard;

    /// <summary>True for an editor or unsaved work, which must not end by a slip of the mouse or because of another player.</summary>
    public static bool IsWorkOpen => HasActiveGameMode && Instance._baseGameMode is { IsContentEditor: true } or { WouldLoseWork: true };

    /// <summary>Adds to a question that unsaved changes will be lost, if there are any.</summary>
    public static string WarnOfLoss(string question) =>
        HasActiveGameMode && Instance._baseGameMode!.WouldLoseWork ? LocalizationManager.Format("UnsavedWillBeLost", question) : question;

    /// <summary>Asks the player whether to leave.</summary>
    public void TryExitGameMode()
    {
        if (_baseGameMode is { } mode)
            AskFor(mode, WarnOfLoss(LocalizationManager.Get("ExitModeConfirm")), ExitGameMode);
    }

    /// <summary>Replaces what the player has open. Asks first if that would lose work.</summary>
    /// <param name="question">The question, which says that work would be lost.</param>
    /// <param name="replace">Called when the player agrees, or at once if nothing would be lost.</param>
    /// <param name="wouldLoseWork">Overrides the mode's own answer, for modes that lose less when they are left.</param>
    public void ReplaceWithConfirmation(string question, Action replace, bool? wouldLoseWork = null)
    {
        if (_baseGameMode is { } mode && (wouldLoseWork ?? mode.WouldLoseWork))
            AskFor(mode, question, replace);
        else
            replace();
    }

    /// <summary>Asks the player whether to end the game.</summary>
    /// <param name="textKey">Text key of the question.</param>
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

    /// <summary>
    /// Called when the player closes the window. If work is open, the game asks first. Closing the window again while the question is
    /// visible confirms it.
    /// </summary>
    private bool MayCloseWindow()
    {
        bool isAsked = _quitQuestion is not null && GameDialog.Question == _quitQuestion;
        _hasConfirmedDiscard = isAsked && GameDialog.IsSeen;
        if (_hasConfirmedDiscard || !IsWorkOpen)
            return true;
        if (isAsked)
            return false;   // a double click on the close button, before the question was visible

        // Ask about quitting only after a question that is already open: a save may be waiting for its answer.
        _isQuitWanted = GameDialog.IsAsking;
        if (!_isQuitWanted)
            AskToQuit();
        return false;
    }

    /// <summary>
    /// Called when a script asks to leave the mode. A script must not discard unsaved work without asking the player.
    /// </summary>
    private void OnExitRequested(ModeRequestExitModeEvent request) => ReplaceWithConfirmation(WarnOfLoss(LocalizationManager.Get("ExitModeConfirm")), ExitGameMode);

    private static void AskFor(BaseGameMode mode, string question, Action action) => GameDialog.Ask(question, () =>
    {
        if (!HasActiveGameMode || Instance._baseGameMode != mode)
            return;

        mode.DeleteDraft();
        action();
    });

    /// <summary>
    /// Saves a draft at intervals, and when the window loses focus: the player may log off then, and the system may end the game without
    /// notice.
    /// </summary>
    private void AutosaveDraft()
    {
        bool isAway = !SceneHost.Current.Service<DisplayService>().Display.Focused;
        if (isAway && !_hasLostFocus || GameTime.RealNow > _nextDraft)
        {
            // Set before writing, so that a failed draft is not retried in every frame.
            _nextDraft = GameTime.RealNow + AutosaveInterval;
            long start = Stopwatch.GetTimestamp();
            SaveDraft();
            _nextDraft += (float)Stopwatch.GetElapsedTime(start).TotalSeconds * SecondsPerSecondOfWriting;
        }

        _hasLostFocus = isAway;
    }

    /// <summary>
    /// Saves a draft, or deletes it if the player has agreed to lose the work. Also called when the game ends, perhaps without a question.
    /// </summary>
    private void SaveDraft()
    {
        if (_hasConfirmedDiscard && _baseGameMode is { WouldLoseWork: true } lost)
            lost.DeleteDraft();
        else
            _baseGameMode?.SaveDraft();
    }
}
