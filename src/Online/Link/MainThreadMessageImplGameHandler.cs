using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using Network.MessageID;

namespace Frontend.Runtime.Impl.GameImpl.Message;

/// <summary>
/// Dispatches the messages of lobby and battle servers. Derived classes register a handler for each message type in their constructor.
/// </summary>
public abstract class MainThreadMessageImplGameHandler : MainThreadMessageHandler
{
    private readonly Dictionary<uint, Route> _routes = [];

    protected sealed override void ReturnRecycleGameMessage<T>(T message, bool isNested) => RecycleMessageManager.Return(message, isNested);

    protected sealed override bool HasMessageId(uint id) => MessageTypes.IdToName.ContainsKey((MessageID)id);

    protected sealed override bool TryGetMessageId(Type type, out uint id)
    {
        bool isKnown = MessageTypes.NameToId.TryGetValue(type, out MessageID known);
        id = (uint)known;
        return isKnown;
    }

    protected sealed override IMessagePayload GetRecycleMessagePayload() => RecycleMessageManager.Get<GameMessage>();

    protected override object? UnpackMessageBodyOnThread(IMessagePayload payload)
    {
        if (_routes.TryGetValue(payload.MessageType, out Route? route))
            return route.Unpack(payload);

        IService<LogService>.Instance.Error($"{GetType().Name} Do you forget to unpack message id: {payload.MessageType} ");
        return null;
    }

    protected override void HandleMessageOnMainThread(int connectionId, uint messageId, object message) => _routes[messageId].Handle((WireRecord)message);

    protected Route RouteOf(uint messageId) => _routes[messageId];

    /// <summary>Registers the handler of a pooled message, which returns to its pool afterwards: no part of it may be kept.</summary>
    protected void OnPooled<T>(Action<T> consume) where T : WireRecord, IRecyclableMessage, new() => Add(GetRecycleBody<T>, consume);

    /// <summary>Registers the handler of a message of which parts may be kept.</summary>
    protected void On<T>(Action<T> consume) where T : WireRecord, INonRecyclableMessage, new() => Add(GetBody<T>, consume);

    private void Add<T>(Func<IMessagePayload, T?> unpack, Action<T> consume) where T : WireRecord
    {
        uint id = (uint)MessageTypes.NameToId[typeof(T)];
        _routes.Add(id, new Route(id, unpack, message => consume((T)message)));
    }

    /// <summary>How a message type is parsed and handled.</summary>
    protected sealed record Route(uint Id, Func<IMessagePayload, WireRecord?> Unpack, Action<WireRecord> Consume)
    {
        public void Handle(WireRecord message)
        {
            Consume(message);
            if (message is IRecyclableMessage pooled)
                CompleteHandleRecycleBody(pooled);
        }
    }
}
