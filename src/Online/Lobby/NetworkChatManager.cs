using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>A message of the global chat.</summary>
/// <param name="Uid">Number of the message in the chat.</param>
/// <param name="MagicLinkContent">The target of a link: a record that depends on the link's type.</param>
public readonly record struct NetworkChatContext(
    int Uid, string NickName, string Text, EGlobalChatType ChatType, EMagicLinkType MagicLinkType, byte[]? MagicLinkContent, string Avatar, int AvatarSkinIndex, string NationFlag);

/// <summary>Keeps the latest messages of the global chat, also after it was closed.</summary>
public sealed class NetworkChatManager : IManager<NetworkChatManager>
{
    private const int MaxLines = 50;

    public List<NetworkChatContext> GlobalContexts { get; } = [];

    public void AddContext(NetworkChatContext line)
    {
        if (!IsSupportedContext(line))
            return;

        GlobalContexts.Add(line);
        if (GlobalContexts.Count > MaxLines)
            GlobalContexts.RemoveAt(0);
    }

    /// <summary>False for a message type that only newer games can show.</summary>
    public bool IsSupportedContext(NetworkChatContext line)
    {
        if (line.ChatType > EGlobalChatType.EGlobalChatTypeMagicLink)
        {
            GameLog.Error(LogModule.Network, $"Filter unsupported chat type: {line.ChatType}");
            return false;
        }

        if (line.MagicLinkType > EMagicLinkType.EMagicLinkTypeShareCode)
        {
            GameLog.Error(LogModule.Network, $"Filter unsupported magic link type: {line.MagicLinkType}");
            return false;
        }

        return true;
    }

    /// <summary>Number of the latest message, or 0 without any. The game tells it to the server, which then sends only later messages.</summary>
    public int GetLastReceivedUid() => GlobalContexts.Count == 0 ? 0 : GlobalContexts[^1].Uid;
}
