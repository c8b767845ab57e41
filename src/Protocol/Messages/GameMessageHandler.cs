using GServerSharedLibs.Interface;
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using Network.MessageID;

namespace GServerSharedLibs.Message;

/// <summary>Speaks the messages of the game's links, for servers: whatever arrives is handled at once, on the thread of the link.</summary>
public abstract class GameMessageHandler : AbstractMessageHandler
{
    protected sealed override void ReturnRecycleGameMessage<T>(T message, bool isNested) => RecycleMessageManager.Return(message, isNested);

    protected sealed override bool HasMessageId(uint id) => MessageTypes.IdToName.ContainsKey((MessageID)id);

    protected sealed override bool TryGetMessageId(Type type, out uint id)
    {
        bool isKnown = MessageTypes.NameToId.TryGetValue(type, out MessageID known);
        id = (uint)known;
        return isKnown;
    }

    protected sealed override IMessagePayload GetRecycleMessagePayload() => RecycleMessageManager.Get<GameMessage>();
}
