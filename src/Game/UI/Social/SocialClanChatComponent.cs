/*
 * Adapts the shared conversation logic of the base class to clans, by supplying the view, the
 * history request, the focus call and the listener that passes pushed messages with their clan ID
 * to Receive.
 */
namespace Vantrel.Core;

/// <summary>The chat of the player's clan.</summary>
public sealed class SocialClanChatComponent : SocialConversationComponent
{
    public override void AddListeners()
    {
        base.AddListeners();
        Listen(
            () => SocketIOManager.On<ClanMessagePush>(SocialChatApi.ClanMessageEvent, HandleClanMessage),
            () => SocketIOManager.Off<ClanMessagePush>(SocialChatApi.ClanMessageEvent, HandleClanMessage));
    }

    public void Open(string clanId) => Begin(clanId);

    /// <summary>
    /// The lambda reads ConversationId when a text is sent, not when the view is made, so one view
    /// can serve whichever clan is open.
    /// </summary>
    private protected override SocialChatView MakeView(TemplateSlot line) => new(
        view.ClanChatMessageList, view.ClanChatHintLabel, view.ClanChatInputField, view.ClanChatSendButton, line, text => SocialChatApi.SendClanAsync(ConversationId!, text));

    protected override void SetShown(bool isShown) => view.ClanChatContent.IsVisible = isShown;
    protected override void SetActiveConversation(string? with) => SocialChatApi.SetClanFocus(with);
    protected override Task<ChatHistoryAck?> GetHistoryAsync(string conversationId) => SocialChatApi.GetClanHistoryAsync(conversationId);

    private void HandleClanMessage(ClanMessagePush push) => Receive(push.clanId, push.message);
}
