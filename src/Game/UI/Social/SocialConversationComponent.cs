namespace Vantrel.Core;

/// <summary>A chat of the panel. While it is open the server tells what is said, and after a break all of it comes anew.</summary>
public abstract class SocialConversationComponent : SocialPanelXmlComponent
{
    private SocialChatView _chat = null!;

    /// <summary>The friend or the clan; null while no conversation is open.</summary>
    protected string? With { get; private set; }

    public override void OnActivate() => _chat = MakeView(ctrl.GetTemplate("tpl-direct-message")!);

    public override void AddListeners()
    {
        base.AddListeners();
        Hear(() => SocketIOManager.Connected += Focus, () => SocketIOManager.Connected -= Focus);
    }

    public void Close()
    {
        if (With is null)
            return;

        Forget();
        SetShown(false);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (With is not null)
            Forget();
    }

    /// <param name="with">The friend or the clan.</param>
    protected void Begin(string with)
    {
        With = with;
        SetShown(true);
        _chat.Open(with);
        SocketIOManager.EnsureConnected();
        Focus();
    }

    /// <summary>Somebody has said something, perhaps in another conversation.</summary>
    protected void Receive(string? with, ChatMessage? message)
    {
        if (With is not null && with == With && message is not null)
            _chat.Add(message);
    }

    private protected abstract SocialChatView MakeView(TemplateSlot line);
    protected abstract void SetShown(bool isShown);

    /// <summary>Tells the server which conversation is open; null for none.</summary>
    protected abstract void SetFocus(string? with);
    protected abstract Task<ChatHistoryAck?> GetHistoryAsync(string with);

    private void Focus()
    {
        if (With is null)
            return;

        SetFocus(With);
        LoadHistory(With).Forget("Loading a conversation");
    }

    private void Forget()
    {
        With = null;
        SetFocus(null);
    }

    private async Task LoadHistory(string with)
    {
        ChatHistoryAck? history = await GetHistoryAsync(with);
        if (IsAlive && With == with)
            _chat.ShowHistory(history);
    }
}
