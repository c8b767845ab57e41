namespace Vantrel.Core;

/// <summary>The conversation with one friend, in place of the list of friends.</summary>
public sealed class SocialFriendChatComponent : SocialPanelXmlComponent
{
    private SocialChatView _chat = null!;

    /// <summary>Null while no conversation is open.</summary>
    private string? _targetId;

    public override void OnActivate()
    {
        _chat = new SocialChatView(view.FriendChatMessageList, view.FriendChatHintLabel, view.FriendChatInputField, view.FriendChatSendButton, ctrl.GetTemplate("tpl-direct-message")!,
            text => SocialChatApi.SendFriendAsync(_targetId!, text));
        view.FriendChatBackButton.Click += (_, _) => CloseConversation();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        SocketIOManager.On<FriendMessagePush>(SocialChatApi.FriendMessageEvent, HandleFriendMessage);
        SocketIOManager.Connected += HandleSocketConnected;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        SocketIOManager.Off<FriendMessagePush>(SocialChatApi.FriendMessageEvent, HandleFriendMessage);
        SocketIOManager.Connected -= HandleSocketConnected;
    }

    public void Open(FriendUser user)
    {
        _targetId = user.id;
        (view.FriendsContent.IsVisible, view.FriendChatContent.IsVisible) = (false, true);
        view.FriendChatTitleLabel.Text = SocialUIUtil.Censor(user.nickName);
        _chat.Clear();
        SocketIOManager.EnsureConnected();
        Focus();
    }

    public void CloseConversation()
    {
        if (_targetId is null)
            return;

        Forget();
        (view.FriendsContent.IsVisible, view.FriendChatContent.IsVisible) = (true, false);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (_targetId is not null)
            Forget();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_chat, _targetId) = (null!, null);
    }

    private void Focus()
    {
        SocialChatApi.SetFriendFocus(_targetId);
        LoadHistory(_targetId!).Forget("Loading a conversation");
    }

    private void Forget()
    {
        _targetId = null;
        SocialChatApi.SetFriendFocus(null);
    }

    private async Task LoadHistory(string friend)
    {
        ChatHistoryAck? history = await SocialChatApi.GetFriendHistoryAsync(friend);
        if (IsAlive && _targetId == friend)
            _chat.ShowHistory(history);
    }

    private void HandleFriendMessage(FriendMessagePush push)
    {
        if (_targetId is not null && push.peerId == _targetId && push.message is { } message)
            _chat.Add(message);
    }

    private void HandleSocketConnected()
    {
        if (_targetId is not null)
            Focus();
    }

    protected override void OnSessionChanged() => CloseConversation();
}
