namespace Vantrel.Core;

/// <summary>Chat in the social panel. While it is open, the server pushes new messages; after a reconnect, the history is loaded again.</summary>
public abstract class SocialConversationComponent : SocialPanelXmlComponent
{
    private SocialChatView _chat = null!;

    /// <summary>ID of the friend or the clan; null while no conversation is open.</summary>
    protected string? ConversationId { get; private set; }

    public override void OnActivate() => _chat = MakeView(ctrl.GetTemplate("tpl-direct-message")!);

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => SocketIOManager.Connected += ResumeConversation, () => SocketIOManager.Connected -= ResumeConversation);
    }

    public void Close()
    {
        if (ConversationId is null)
            return;

        EndConversation();
        SetShown(false);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (ConversationId is not null)
            EndConversation();
    }

    /// <param name="conversationId">ID of the friend or the clan.</param>
    protected void Begin(string conversationId)
    {
        ConversationId = conversationId;
        SetShown(true);
        _chat.Open(conversationId);
        SocketIOManager.EnsureConnected();
        ResumeConversation();
    }

    /// <summary>Handles a new message, which may belong to another conversation.</summary>
    protected void Receive(string? with, ChatMessage? message)
    {
        if (ConversationId is not null && with == ConversationId && message is not null)
            _chat.Add(message);
    }

    private protected abstract SocialChatView MakeView(TemplateSlot line);
    protected abstract void SetShown(bool isShown);

    /// <summary>Tells the server which conversation is open; null for none.</summary>
    protected abstract void SetActiveConversation(string? with);
    protected abstract Task<ChatHistoryAck?> GetHistoryAsync(string conversationId);

    private void ResumeConversation()
    {
        if (ConversationId is null)
            return;

        SetActiveConversation(ConversationId);
        LoadHistory(ConversationId).Forget("Loading a conversation");
    }

    private void EndConversation()
    {
        ConversationId = null;
        SetActiveConversation(null);
    }

    private async Task LoadHistory(string conversationId)
    {
        ChatHistoryAck? history = await GetHistoryAsync(conversationId);
        if (IsAlive && ConversationId == conversationId)
            _chat.ShowHistory(history);
    }
}
