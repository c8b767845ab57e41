namespace Vantrel.Core;

/// <summary>
/// Asks the player something, or tells them. There is one question at a time: a new one takes the place of the old one, which
/// comes back after it. Texts are shown as they are, so they come in the player's language.
/// </summary>
public static class GameDialog
{
    private static GameDialogCtrl? _ctrl;

    /// <summary>Asks for a line of text.</summary>
    /// <param name="message">What is asked.</param>
    /// <param name="onCompleted">Gets the text, or null if the player gave up.</param>
    /// <param name="text">Stands there at first.</param>
    public static void ShowInput(string message, Action<string?>? onCompleted, string text = "") => EnsureCtrl(ctrl => ctrl.SetupInput(message, onCompleted, text));

    /// <summary>Tells the player something that stays until he has read it.</summary>
    public static void Tell(string text) => ShowConfirm(text, null, hasCancel: false);

    /// <summary>Does something if the player agrees.</summary>
    /// <param name="question">What he is asked.</param>
    /// <param name="action">What he agrees to.</param>
    /// <param name="alive">Of the screen that asks: once that has gone, an answer does nothing.</param>
    public static void Ask(string question, Action action, CancellationToken alive = default) => ShowConfirm(question, isConfirmed =>
    {
        if (isConfirmed && !alive.IsCancellationRequested)
            action();
    }, hasCancel: true);

    /// <summary>Asks for yes or no, or only for a "yes, I have read it". Mostly <see cref="Ask"/> and <see cref="Tell"/> say enough.</summary>
    /// <param name="message">What is asked.</param>
    /// <param name="onCompleted">Gets true for the confirm button and false for everything else that closes the dialog.</param>
    /// <param name="hasCancel">Shows a cancel button.</param>
    /// <param name="needsButton">A click beside the buttons is no answer: it may have been meant for what the player was doing.</param>
    public static void ShowConfirm(string message, Action<bool>? onCompleted, bool hasCancel, bool needsButton = false) =>
        EnsureCtrl(ctrl => ctrl.SetupConfirm(message, onCompleted, hasCancel, needsButton));

    /// <summary>Shows a line for a while that needs no answer.</summary>
    public static void ShowToast(string message, float durationMs = 2000) => EnsureCtrl(ctrl => ctrl.ShowToast(message, durationMs));

    /// <summary>Takes a notice away before its time, unless another one has followed it.</summary>
    public static void HideToast(string message)
    {
        if (IsThere)
            _ctrl!.HideToast(message);
    }

    /// <summary>Takes a question away, also from behind another one. Whoever waits for its answer gets a no.</summary>
    public static void HideQuestion(string message)
    {
        if (IsThere)
            _ctrl!.GiveUp(question => question == message);
    }

    /// <summary>The same for all questions.</summary>
    public static void Hide()
    {
        if (IsThere)
            _ctrl!.GiveUp(static _ => true);
    }

    /// <summary>A question waits for its answer: keys of the screens behind it rest.</summary>
    public static bool IsAsking => IsThere && _ctrl!.IsAsking;

    /// <summary>What the player is being asked; null if nothing.</summary>
    public static string? Question => IsThere ? _ctrl!.Message : null;

    /// <summary>The player has had time to see what he is being asked.</summary>
    public static bool IsSeen => IsThere && _ctrl!.IsSeen;

    private static bool IsThere => _ctrl is { Entity: not null };

    private static void EnsureCtrl(Action<GameDialogCtrl> setup)
    {
        if (IsThere)
        {
            setup(_ctrl!);
            return;
        }

        UDocUIManager.Instance.ShowGameComponentUI<GameDialogCtrl>(UDocUIEnum.GAME_DIALOG, ctrl =>
        {
            _ctrl = ctrl;
            setup(ctrl);
        });
    }
}
