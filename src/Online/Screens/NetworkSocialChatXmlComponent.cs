/*
 * Shows the lobby's global chat from the message list that NetworkChatManager holds, and redraws
 * it whenever a chat message arrives. The lobby is told to join when the panel is shown and to
 * leave when it is hidden or deactivated; a new login or session joins again. Text and room
 * invitations go out as separate commands. Rows are reused, so binding sets every visible piece
 * anew and stores the room's number in the Tag for the join button.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.UI;

/// <summary>The global chat of the lobby, with the newest message on top. Messages can contain invitations to rooms.</summary>
public sealed class NetworkSocialChatXmlComponent : SocialPanelXmlComponent
{
    private static List<NetworkChatContext> Contexts => NetworkChatManager.Instance.GlobalContexts;

    public override void OnActivate()
    {
        view.ChatMessageList.MakeRow = MakeChatItem;
        view.ChatMessageList.BindRow = BindChatItem;
        SocialUIUtil.SendOnEnter(view.ChatInputField, Send);
        // Checked on activation only, so the button appears if the player is in a network battle
        // with a known room at that moment.
        view.ChatMagicLinkButton.IsVisible = TryGetRoom(out _, out _);
        RefreshMessages();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.ChatSendButton.Click += OnSendClicked;
        view.ChatMagicLinkButton.Click += OnMagicLinkClicked;
        Listen<NetworkReceiveGlobalChatEvent>(_ => RefreshMessages());
        Listen<NetworkLoggedInEvent>(HandleLoggedIn);
    }

    public override void OnShown() => Operate(EChatOperateType.EChatOperateTypeJoin);
    public override void OnHidden() => Operate(EChatOperateType.EChatOperateTypeLeave);

    public override void OnDeactivate()
    {
        Operate(EChatOperateType.EChatOperateTypeLeave);
        base.OnDeactivate();
    }

    /// <summary>The room of the player's current battle.</summary>
    private static bool TryGetRoom(out uint roomUid, out RoomMiscInfo? room)
    {
        // All three conditions must hold before the room is read; otherwise the results are 0 and
        // null.
        bool isThere = GameModeManager.Instance.GetGameMode() is AbstractNetBattleGameMode && BattleService.RoomUid != 0 && BattleService.OneRoom is not null;
        (roomUid, room) = isThere ? (BattleService.RoomUid, BattleService.OneRoom!.RoomInfo) : (0, null);
        return isThere;
    }

    /// <summary>Joins or leaves the chat. Does nothing without a connection to the lobby.</summary>
    private static void Operate(EChatOperateType operation)
    {
        if (LobbyKcpClientManager.IsValid && LobbyKcpClientManager.Instance.IsConnected)
            SendLobbyMessageHelper.CmdOperateGlobalChat(operation);
    }

    private void RefreshMessages()
    {
        view.ChatMessageList.ShowRows(Contexts.Count);
        view.ChatEmptyLabel.IsVisible = Contexts.Count == 0;
    }

    protected override void OnSessionChanged() => Operate(EChatOperateType.EChatOperateTypeJoin);

    /// <summary>Joins the chat again: the lobby forgets its listeners when a connection is lost.</summary>
    private void HandleLoggedIn(NetworkLoggedInEvent login)
    {
        // A hidden chat does not join here; OnShown does that when the player opens it.
        if (ctrl.IsShown)
            Operate(EChatOperateType.EChatOperateTypeJoin);
    }

    private void OnSendClicked(object? sender, RoutedEventArgs e) => Send();

    private void Send()
    {
        // The checks run in order: a player without a successful login gets a notice, blank text
        // is ignored silently, and a missing connection gives an error notice.
        if (!AccountManager.IsAnyLoginSucceed)
        {
            GameDialog.ShowToast(LocalizationManager.Get(LKUtil.DisableChat));
            return;
        }

        string text = view.ChatInputField.Value;
        if (string.IsNullOrWhiteSpace(text))
            return;

        if (!LobbyKcpClientManager.Instance.IsConnected)
        {
            GameDialog.ShowToast(LocalizationManager.Get("NetworkError"));
            return;
        }

        SendLobbyMessageHelper.CmdGlobalChatText(text);
        // Cleared only once the command has been issued, so the early returns above keep what the
        // player typed.
        view.ChatInputField.Value = "";
    }

    private void OnMagicLinkClicked(object? sender, RoutedEventArgs e)
    {
        if (!TryGetRoom(out uint roomUid, out RoomMiscInfo? room))
            return;

        SendLobbyMessageHelper.CmdGlobalChatRoom(roomUid, room!);
        // Limits the player to one invitation until the component is activated again.
        view.ChatMagicLinkButton.IsVisible = false;
    }

    private Control MakeChatItem()
    {
        Control row = ctrl.GetTemplate("tpl-chat-message")!.Clone();
        // The room is read at the click, because the row may show another message by then.
        row.Part<Button>("msg-join-btn").Click += (_, _) => SocialUIUtil.TryJoinRoom((uint)row.Tag!);
        return row;
    }

    private void BindChatItem(Control row, int index)
    {
        // The list keeps the newest message last, so the index is mirrored: with 5 messages, row 0
        // shows entry 4 and row 4 shows entry 0.
        NetworkChatContext line = Contexts[Contexts.Count - 1 - index];
        TextBlock text = row.Part<TextBlock>("msg-text");
        row.Part<TextBlock>("msg-nick").Text = line.NickName;
        text.Text = line.Text;
        text.IsVisible = line.ChatType == EGlobalChatType.EGlobalChatTypeText;

        RoomMagicLinkContent? link = ReadRoom(line);
        // Boxes the plain number, or null without a readable invitation. The join handler casts it
        // back to uint, so the type must stay the same.
        row.Tag = link?.RoomUid;
        row.Part<Control>("msg-magic-link").IsVisible = link is not null;
        // An invitation can be readable and still lack the room's details; name and description
        // are then null.
        row.Part<TextBlock>("msg-room-name").Text = link?.RoomMiscInfo?.RoomName;
        row.Part<TextBlock>("msg-room-desc").Text = link?.RoomMiscInfo?.RoomDescription;
        BindFlag(row.Part<Icon>("msg-flag"), line.NationFlag);
        row.Part<Icon>("msg-avatar").ShowPortrait(line.Avatar, line.AvatarSkinIndex);
    }

    /// <summary>Reads the invitation to a room. Null for any other message, or if the room cannot be read.</summary>
    private static RoomMagicLinkContent? ReadRoom(NetworkChatContext line)
    {
        // Both types must match before the content is read as a room, since other messages may
        // carry something else.
        if (line.ChatType != EGlobalChatType.EGlobalChatTypeMagicLink || line.MagicLinkType != EMagicLinkType.EMagicLinkTypeRoom)
            return null;

        try
        {
            return Wire.Read<RoomMagicLinkContent>(line.MagicLinkContent);
        }
        catch (BadDataException)
        {
            // One unreadable invitation must not stop the list from drawing. Its row shows the
            // sender, but neither text nor invitation.
            return null;
        }
    }

    private static void BindFlag(Icon element, string flagGuid)
    {
        // An unknown flag hides the icon and leaves the flag null, which the next line tolerates.
        element.IsVisible = FlagManager.Instance.TryGetFlagFromGuid(flagGuid, out Flag? flag);
        element.Sprite = UiSprite.Of(flag?.GetIconFromYear(0));
    }
}
