/*
 * Supplies what the base handler needs to know about these messages: MessageTypes translates
 * between ids and types, and RecycleMessageManager hands out payloads and takes messages back.
 */
using Frontend.Runtime.Message;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using Network.MessageID;

namespace Frontend.Runtime.Impl.GameImpl.Message;

/// <summary>Speaks the messages of lobby and battle servers.</summary>
public abstract class MainThreadMessageImplGameHandler : MainThreadMessageHandler
{
    protected override void ReturnRecycleGameMessage<T>(T message, bool isNested) => RecycleMessageManager.Return(message, isNested);

    protected override bool HasMessageId(uint id) => MessageTypes.IdToName.ContainsKey((MessageID)id);

    protected override bool TryGetMessageId(Type type, out uint id)
    {
        // For an unknown type TryGetValue leaves the default, so id becomes 0 and just the
        // returned false marks it as invalid.
        bool isKnown = MessageTypes.NameToId.TryGetValue(type, out MessageID known);
        id = (uint)known;
        return isKnown;
    }

    protected override IMessagePayload GetRecycleMessagePayload() => RecycleMessageManager.Get<GameMessage>();
}
