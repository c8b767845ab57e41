using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>A line of the chat that all players share.</summary>
/// <param name="Uid">Counts the lines of the channel.</param>
/// <param name="MagicLinkContent">What the line invites to: a record of the link's kind.</param>
public readonly record struct NetworkChatContext(
    int Uid, string NickName, string Text, EGlobalChatType ChatType, EMagicLinkType MagicLinkType, byte[]? MagicLinkContent, string Avatar, int AvatarSkinIndex, string NationFlag);

/// <summary>Keeps the last lines of the chat, also while nobody looks at it.</summary>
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

    /// <summary>False for what only newer games can show.</summary>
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

    /// <summary>0 if there is none yet. The server sends what came later.</summary>
    public int GetLastReceivedUid() => GlobalContexts.Count == 0 ? 0 : GlobalContexts[^1].Uid;
}
