namespace Vantrel.Core;

/// <summary>
/// Shows questions and messages to the player. Only the newest question is visible: it covers the older ones. The caller passes
/// translated texts.
/// </summary>
public static class GameDialog
{
    private static GameDialogCtrl? _ctrl;

    /// <summary>Asks for a line of text.</summary>
    /// <param name="message">What is asked.</param>
    /// <param name="onCompleted">Gets the text, or null if the player does not confirm it.</param>
    /// <param name="text">Initial text of the field.</param>
    /// <param name="isOptional">True if most players leave the field as it is: typing starts only after a click on it.</param>
    public static void ShowInput(string message, Action<string?>? onCompleted, string text = "", bool isOptional = false) =>
        EnsureCtrl(ctrl => ctrl.SetupInput(message, onCompleted, text, isOptional));

    /// <summary>Shows a message with a single button.</summary>
    public static void Tell(string text) => ShowConfirm(text, null, hasCancel: false);

    /// <summary>Asks a yes/no question, and calls the action if the player agrees.</summary>
    /// <param name="question">The question.</param>
    /// <param name="action">Called if the player agrees.</param>
    /// <param name="alive">Token of the calling screen. If the screen is closed, the answer is ignored.</param>
    public static void Ask(string question, Action action, CancellationToken alive = default) => ShowConfirm(question, isConfirmed =>
    {
        if (isConfirmed && !alive.IsCancellationRequested)
            action();
    }, hasCancel: true);

    /// <summary>
    /// Asks a yes/no question, or shows a message with a single button. In most cases <see cref="Ask"/> and <see cref="Tell"/> are enough.
    /// </summary>
    /// <param name="message">What is asked.</param>
    /// <param name="onCompleted">Gets true for the confirm button and false for everything else that closes the dialog.</param>
    /// <param name="hasCancel">Whether there is a cancel button.</param>
    /// <param name="needsButton">True to ignore clicks beside the buttons, which may have been meant for something else.</param>
    public static void ShowConfirm(string message, Action<bool>? onCompleted, bool hasCancel, bool needsButton = false) =>
        EnsureCtrl(ctrl => ctrl.SetupConfirm(message, onCompleted, hasCancel, needsButton));

    /// <summary>Shows a notice for a while. It needs no answer.</summary>
    public static void ShowToast(string message, float durationMs = 2000) => EnsureCtrl(ctrl => ctrl.ShowToast(message, durationMs));

    /// <summary>Hides a notice early, unless another one has replaced it.</summary>
    public static void HideToast(string message)
    {
        if (IsThere)
            _ctrl!.HideToast(message);
    }

    /// <summary>Removes a question, even if another one covers it. Its caller gets "no" as the answer.</summary>
    public static void HideQuestion(string message)
    {
        if (IsThere)
            _ctrl!.GiveUp(question => question == message);
    }

    /// <summary>Removes all questions. Their callers get "no" as the answer.</summary>
    public static void Hide()
    {
        if (IsThere)
            _ctrl!.GiveUp(static _ => true);
    }

    /// <summary>True while a question is open. The screens behind it should ignore keys then.</summary>
    public static bool IsAsking => IsThere && _ctrl!.IsAsking;

    /// <summary>Text of the visible question; null if there is none.</summary>
    public static string? Question => IsThere ? _ctrl!.Message : null;

    /// <summary>True if the question has been visible long enough to be noticed.</summary>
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
