/*
 * Turns three kinds of game event into text on the HUD. Active events show or hide a line, update
 * events write its text, and notes use the Message line for a limited time. LineOf maps an event
 * type to its controls, so a new type needs a case there to become visible.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Messages to the player: the progress of a repair or resupply, and short notes.</summary>
public sealed class TankUIMessageComponent : TankUIComponent
{
    private const float NoteSeconds = 1.2f;
    private const float ToastMs = 1000;

    /// <summary>
    /// Shared by all notes, since they use the same line. Ended on deactivation, so that a waiting
    /// note does not outlive the component.
    /// </summary>
    private readonly Lifetime _note = new();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ActiveMessageEvent>(HandleActiveMessageEvent);
        Listen<UpdateMessageEvent>(HandleUpdateMessageEvent);
        Listen<ShowGameNoteEvent>(HandleShowGameNoteEvent);
    }

    public override void OnDeactivate()
    {
        _note.End();
        base.OnDeactivate();
    }

    private void HandleActiveMessageEvent(ActiveMessageEvent message) => ActiveEventMessage(message.eEvent, message.state);
    private void HandleUpdateMessageEvent(UpdateMessageEvent message) => UpdateEventMessage(message.eEvent, message.content);
    private void HandleShowGameNoteEvent(ShowGameNoteEvent note) => UpdateGameNote(note.content);

    /// <summary>
    /// An unlisted type gives two nulls, and the callers then do nothing.
    /// </summary>
    private (Control? Line, TextBlock? Text) LineOf(UIEvent type) => type switch
    {
        UIEvent.Repair => (view.eventRepair, view.repairProgress),
        UIEvent.Capture => (view.eventCapture, view.captureProgress),
        UIEvent.Restore => (view.eventRestore, view.restoreProgress),
        UIEvent.Message => (view.eventMessage, view.messageContent),
        _ => default
    };

    private void ActiveEventMessage(UIEvent type, bool isActive) => LineOf(type).Line?.IsVisible = isActive;

    private void UpdateEventMessage(UIEvent type, string text)
    {
        // An update also shows the line, so the sender need not activate it first. It stays until
        // an active event hides it or, for Message, a note runs out.
        ActiveEventMessage(type, isActive: true);
        LineOf(type).Text?.Text = text;
        // Text on the Message line, notes included, appears as a toast as well; progress lines do
        // not, as they may change often.
        if (type == UIEvent.Message)
            GameDialog.ShowToast(text, ToastMs);
    }

    private void UpdateGameNote(string note) => ShowNote(note, _note.Begin()).Forget("A note to the player");

    private async Task ShowNote(string note, CancellationToken token)
    {
        UpdateEventMessage(UIEvent.Message, note);
        await Frame.Delay(NoteSeconds, token);
        ActiveEventMessage(UIEvent.Message, isActive: false);
    }
}
