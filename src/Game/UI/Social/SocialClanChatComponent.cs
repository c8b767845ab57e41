namespace Vantrel.Core;

/// <summary>The chat of the player's clan.</summary>
public sealed class SocialClanChatComponent : SocialPanelXmlComponent
{
    private SocialChatView _chat = null!;

    /// <summary>Null while the chat is closed.</summary>
    private string? _clanId;

    public override void OnActivate() => _chat = new SocialChatView(view.ClanChatMessageList, view.ClanChatHintLabel, view.ClanChatInputField, view.ClanChatSendButton,
        ctrl.GetTemplate("tpl-direct-message")!, text => SocialChatApi.SendClanAsync(_clanId!, text));

    public override void AddListeners()
    {
        base.AddListeners();
        SocketIOManager.On<ClanMessagePush>(SocialChatApi.ClanMessageEvent, HandleClanMessage);
        SocketIOManager.Connected += HandleSocketConnected;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        SocketIOManager.Off<ClanMessagePush>(SocialChatApi.ClanMessageEvent, HandleClanMessage);
        SocketIOManager.Connected -= HandleSocketConnected;
    }

    public void Open(string clanId)
    {
        _clanId = clanId;
        view.ClanChatContent.IsVisible = true;
        _chat.Clear();
        SocketIOManager.EnsureConnected();
        Focus();
    }

    public void Close()
    {
        if (_clanId is null)
            return;

        Forget();
        view.ClanChatContent.IsVisible = false;
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (_clanId is not null)
            Forget();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_chat, _clanId) = (null!, null);
    }

    private void Focus()
    {
        SocialChatApi.SetClanFocus(_clanId);
        LoadHistory(_clanId!).Forget("Loading the clan's chat");
    }

    private void Forget()
    {
        _clanId = null;
        SocialChatApi.SetClanFocus(null);
    }

    private async Task LoadHistory(string clan)
    {
        ChatHistoryAck? history = await SocialChatApi.GetClanHistoryAsync(clan);
        if (IsAlive && _clanId == clan)
            _chat.ShowHistory(history);
    }

    private void HandleClanMessage(ClanMessagePush push)
    {
        if (_clanId is not null && push.clanId == _clanId && push.message is { } message)
            _chat.Add(message);
    }

    private void HandleSocketConnected()
    {
        if (_clanId is not null)
            Focus();
    }
}
