/*
 * Connects the shared conversation logic to the friend chat's controls and to the friend calls of
 * SocialChatApi. Open sets the title and starts the conversation; pushed messages go through
 * Receive, which drops those from other friends.
 */
namespace Vantrel.Core;

/// <summary>The conversation with one friend, in place of the list of friends.</summary>
public sealed class SocialFriendChatComponent : SocialConversationComponent
{
    public override void OnActivate()
    {
        // Creates the chat view through MakeView, which Begin needs later.
        base.OnActivate();
        view.FriendChatBackButton.Click += (_, _) => Close();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(
            () => SocketIOManager.On<FriendMessagePush>(SocialChatApi.FriendMessageEvent, HandleFriendMessage),
            () => SocketIOManager.Off<FriendMessagePush>(SocialChatApi.FriendMessageEvent, HandleFriendMessage));
    }

    public void Open(FriendUser user)
    {
        view.FriendChatTitleLabel.Text = SocialUIUtil.Censor(user.nickName);
        Begin(user.id);
    }

    /// <summary>
    /// Closing clears the ID, so history still loading for the old session is not shown.
    /// </summary>
    protected override void OnSessionChanged() => Close();

    /// <summary>
    /// The send callback reads ConversationId when called, as one view serves each friend opened in
    /// turn.
    /// </summary>
    private protected override SocialChatView MakeView(TemplateSlot line) => new(
        view.FriendChatMessageList, view.FriendChatHintLabel, view.FriendChatInputField, view.FriendChatSendButton, line, text => SocialChatApi.SendFriendAsync(ConversationId!, text));

    protected override void SetShown(bool isShown) => (view.FriendsContent.IsVisible, view.FriendChatContent.IsVisible) = (!isShown, isShown);
    protected override void SetActiveConversation(string? with) => SocialChatApi.SetFriendFocus(with);
    protected override Task<ChatHistoryAck?> GetHistoryAsync(string conversationId) => SocialChatApi.GetFriendHistoryAsync(conversationId);

    private void HandleFriendMessage(FriendMessagePush push) => Receive(push.peerId, push.message);
}
