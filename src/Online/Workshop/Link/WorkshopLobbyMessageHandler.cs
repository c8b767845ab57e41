/*
 * Turns each workshop answer into a typed object and hands it to the query provider that completes
 * the waiting request. An answer passes two switches: UnpackMessageBodyOnThread chooses the body
 * type by message id, and HandleMessageOnMainThread then chooses the completing method by the type
 * of that body. A new kind of answer therefore needs a case in both.
 */
using GServerSharedLibs.Interface;
using GServerSharedLibs.Message;
using GServerSharedLibs.Message.Recycle;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;
using WorkshopNetwork.MessageID;

namespace Frontend.Runtime.Impl.WorkshopImpl.Message;

/// <summary>Parses the workshop's answers, and passes each to the request that waits for it.</summary>
public sealed class WorkshopLobbyMessageHandler : MainThreadMessageHandler
{
    private static GServerWorkshopQueryProvider Waiting => WorkshopService.Instance.GServerQuery;

    protected override void ReturnRecycleGameMessage<T>(T message, bool isNested) => RecycleMessageManager.Return(message, isNested);

    /// <summary>
    /// The cast accepts every number, so an id that the enum does not define is simply not found in
    /// the table.
    /// </summary>
    protected override bool HasMessageId(uint id) => MessageTypes.IdToName.ContainsKey((MessageID)id);

    /// <summary>
    /// For an unknown type the id is 0, so only the return value tells whether it can be used.
    /// </summary>
    protected override bool TryGetMessageId(Type type, out uint id)
    {
        bool isKnown = MessageTypes.NameToId.TryGetValue(type, out MessageID known);
        id = (uint)known;
        return isKnown;
    }

    protected override IMessagePayload GetRecycleMessagePayload() => RecycleMessageManager.Get<WorkshopMessage>();

    /// <summary>
    /// An id without a case gives null, even if HasMessageId knows it.
    /// </summary>
    protected override object? UnpackMessageBodyOnThread(IMessagePayload payload) => (MessageID)payload.MessageType switch
    {
        MessageID.RSP_QUERY_MOD_PACKAGE => GetBody<RspQueryModPackage>(payload),
        MessageID.RSP_QUERY_UPGRADE => GetBody<RspQueryUpgrade>(payload),
        MessageID.RSP_QUERY_SHARED_CONTENT => GetBody<RspQuerySharedContent>(payload),
        MessageID.RSP_QUERY_BLOCK_MOD_PACKAGE => GetBody<RspQueryBlockModPackage>(payload),
        MessageID.RSP_QUERY_MOD_PACKAGE_URL => GetBody<RspQueryModPackageUrl>(payload),
        MessageID.RSP_QUERY_MOD_PACKAGE_FROM_METAS => GetBody<RspQueryModPackageFromMetas>(payload),
        _ => null
    };

    /// <summary>
    /// Chooses by the object's type alone; the two ids are not used. An object without a case is
    /// dropped, without a log entry.
    /// </summary>
    protected override void HandleMessageOnMainThread(int connectionId, uint messageId, object message)
    {
        switch (message)
        {
            case RspQueryModPackage rsp: Waiting.CompleteQueryModPackage(rsp); break;
            case RspQueryUpgrade rsp: Waiting.CompleteQueryUpgrade(rsp); break;
            case RspQuerySharedContent rsp: Waiting.CompleteQuerySharedContent(rsp); break;
            case RspQueryBlockModPackage rsp: Waiting.CompleteQueryBlockModPackage(rsp); break;
            case RspQueryModPackageUrl rsp: Waiting.CompleteQueryModPackageUrl(rsp); break;
            case RspQueryModPackageFromMetas rsp: Waiting.CompleteQueryModPackageFromMetas(rsp); break;
        }
    }
}
