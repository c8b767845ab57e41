/*
 * Shows a dialog over the form, with a text field or other content, and runs a callback if the
 * player confirms. Open replaces the previous content and callback, so only the latest request
 * counts. Close drops both, which is why cancelling runs nothing. The button and the Enter key
 * both end in Confirm.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Dialog of the form, to enter a text or confirm a deletion. Titles are text keys.</summary>
public sealed class BattleConfigDialogComponent : BattleConfigComponent
{
    private const int MaxNameLength = 40, MaxTextLength = 200;

    private Action? _onConfirmed;

    /// <summary>Asks for a name, which must not be empty.</summary>
    public void AskName(string title, string name, Action<string> onEntered)
    {
        TextField field = AskText(title, name, onEntered);
        field.MaxLength = MaxNameLength;
        field.Changed += Check;
        // Check the initial name as well, since Changed reports only later edits: an empty one
        // must disable the button from the start.
        Check(name);

        void Check(string text) => view.DialogConfirmButton.IsEnabled = !string.IsNullOrWhiteSpace(text);
    }

    /// <summary>
    /// Unlike AskName, this accepts an empty text, so a description can be removed.
    /// </summary>
    public TextField AskText(string title, string text, Action<string> onEntered)
    {
        var field = new TextField { Value = text, MaxLength = MaxTextLength };
        SafeInputFieldComponent.SetIsOn(field, true);
        field.KeyDown += (_, e) =>
        {
            if (e.Key == Avalonia.Input.Key.Enter && !GameDialog.IsAsking)
                Confirm();
            else if (e.Key == Avalonia.Input.Key.Escape)
                Close();
        };
        // The value is read and trimmed on confirming, not on opening.
        Open(title, field, () => onEntered(field.Value.Trim()));
        field.Focus();
        field.SelectAll();
        return field;
    }

    /// <param name="name">Name of the item to delete.</param>
    public void AskDelete(string name, Action onConfirmed) => Open("Delete",
        new TextBlock { Classes = { "body" }, TextWrapping = Avalonia.Media.TextWrapping.Wrap, Text = LocalizationManager.Format("ConfirmDeleteSave", name) },
        onConfirmed);

    public void Open(string title, Control content, Action onConfirmed)
    {
        _onConfirmed = onConfirmed;
        view.DialogTitle.Text = LocalizationManager.Get(title);
        view.DialogContent.Children.Clear();
        view.DialogContent.Children.Add(content);
        // An earlier AskName may have left the button disabled. AskName applies its own check
        // after this.
        view.DialogConfirmButton.IsEnabled = true;
        view.DialogOverlay.IsVisible = true;
        UDocUIManager.ShowsNew(view.DialogOverlay);
    }

    public void Close()
    {
        _onConfirmed = null;
        view.DialogOverlay.IsVisible = false;
        view.DialogContent.Children.Clear();
    }

    public override void OnActivate()
    {
        view.DialogConfirmButton.Click += (_, _) => Confirm();
        view.DialogCancelButton.Click += (_, _) => Close();
    }

    private void Confirm()
    {
        // Enter gets here without the button, so the check for an empty name must be repeated.
        if (!view.DialogConfirmButton.IsEnabled)
            return;

        // Take the callback before Close clears it. Closing first also lets the callback open
        // another dialog without having it closed again.
        Action? onConfirmed = _onConfirmed;
        Close();
        onConfirmed?.Invoke();
    }
}
