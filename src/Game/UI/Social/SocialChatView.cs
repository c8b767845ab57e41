using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Conversation view: messages, newest first, and an input field. The owner decides to whom messages are sent.</summary>
internal sealed class SocialChatView
{
    private readonly VirtualizedList _list;
    private readonly TextBlock _hint;
    private readonly TextField _field;
    private readonly Func<string, Task<ChatSendAck?>> _send;

    /// <summary>In the order of their arrival.</summary>
    private readonly List<ChatMessage> _messages = [];
    private string? _conversationId;

    /// <summary>Text of messages that could not be sent, as last put at the start of the field.</summary>
    private string _unsent = "";

    /// <param name="template">Template of a message.</param>
    /// <param name="send">Sends a text into the conversation.</param>
    public SocialChatView(VirtualizedList list, TextBlock hint, TextField field, Button sendButton, TemplateSlot template, Func<string, Task<ChatSendAck?>> send)
    {
        (_list, _hint, _field, _send) = (list, hint, field, send);
        list.MakeRow = template.Clone;
        list.BindRow = BindMessageItem;
        sendButton.Click += (_, _) => Send();
        SocialUIUtil.SendOnEnter(field, Send);
    }

    /// <summary>
    /// Opens a conversation, at first without messages. Clears the field if it is another one: a started message must not reach
    /// another recipient.
    /// </summary>
    public void Open(string conversationId)
    {
        if (conversationId != _conversationId)
            _field.Value = "";
        _conversationId = conversationId;
        Show([], "CommunityFeedLoading");
    }

    /// <param name="history">The server's answer. If the request failed, the current messages stay.</param>
    public void ShowHistory(ChatHistoryAck? history)
    {
        if (history is { ok: true })
            Show(history.data?.messages ?? [], "ChatEmpty");
        else if (_messages.Count == 0)
            SocialUIUtil.ShowHint(_hint, SocketIOManager.IsConnected ? "CommunityFeedError" : "CommunityFeedLoading");
    }

    public void Add(ChatMessage message)
    {
        _messages.Add(message);
        Refresh(null);
    }

    private void Show(List<ChatMessage> messages, string emptyHintKey)
    {
        _messages.Clear();
        _messages.AddRange(messages);
        Refresh(emptyHintKey);
    }

    private void Refresh(string? emptyHintKey)
    {
        _list.ShowRows(_messages.Count);
        SocialUIUtil.ShowHint(_hint, _messages.Count == 0 ? emptyHintKey : null);
    }

    private void Send()
    {
        string text = _field.Value;
        if (string.IsNullOrWhiteSpace(text))
            return;

        _field.Value = _unsent = "";
        SendAsync(text).Forget("Sending a line");
    }

    /// <summary>Puts a message that could not be sent back into the field, before any newer text. Keeps the caret in that text.</summary>
    private void RestoreUnsent(string text)
    {
        string typed = _field.Value;
        int afterCaret = typed.Length - Math.Min(_field.CaretIndex, typed.Length);
        string earlier = typed.StartsWith(_unsent, StringComparison.Ordinal) ? _unsent : "";
        _unsent = $"{earlier} {text}".TrimStart();
        string since = typed[earlier.Length..].TrimStart();
        _field.Value = since.Length == 0 ? _unsent : $"{_unsent} {since}";
        _field.CaretIndex = Math.Max(0, _field.Value.Length - afterCaret);
    }

    /// <summary>Sends a message. It appears only when the server sends it back, since the server decides the order.</summary>
    private async Task SendAsync(string text)
    {
        string? conversationId = _conversationId;
        ChatSendAck? answer = await _send(text);
        if (answer is { ok: true })
            return;

        if (conversationId == _conversationId)
            RestoreUnsent(text);
        if (!_field.IsEffectivelyVisible)
            return;

        bool isClosed = answer?.error?.code is ChatProtocol.ErrBlocked or ChatProtocol.ErrNotFriends or ChatProtocol.ErrNotClanMember;
        GameDialog.ShowToast(LocalizationManager.Get(isClosed ? "ChatClosed" : "NetworkError"));
    }

    private void BindMessageItem(Control row, int index)
    {
        ChatMessage message = _messages[_messages.Count - 1 - index];
        row.Part<Control>("sp-dm").Classes.Set("sp-dm-mine", message.senderId is not null && message.senderId == SocketIOManager.UserId);
        row.Part<TextBlock>("dm-nick").Text = SocialUIUtil.Censor(message.senderName);
        row.Part<TextBlock>("dm-time").Text = SocialUIUtil.FormatChatTime(message.ts);
        row.Part<TextBlock>("dm-text").Text = SocialUIUtil.Censor(message.text);
    }
}
