// Only the shapes that online battles build on. What is built for real replaces its class here.

using Frontend.Runtime.Message;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Message;
using GServerSharedLibs.Message.Recycle;
using Network.Common;

namespace Frontend.Runtime.KcpClientManager
{
    public abstract class AbstractKcpClientManager<T> : IManager<T> where T : IManager<T>
    {
        protected abstract MainThreadMessageHandler GetMessageHandler();
        protected virtual void OnConnectedOnMainThread() { }
        protected virtual void UnexpectedDisconnectMainThreadCallback() { }
        protected virtual void NormalDisconnectMainThreadCallback() { }
        public void SendMessage<M>(M message, KcpChannel channel) where M : WireRecord { }
        public void SendRecycleMessage<M>(M message, KcpChannel channel) where M : WireRecord, IRecyclableMessage { }
        public void DisConnect() { }
    }
}

namespace Frontend.Runtime.Message
{
    public abstract class MainThreadMessageHandler : AbstractMessageHandler
    {
        public virtual void TickOnMainThread(float deltaTime) { }
        protected abstract WireRecord? UnpackMessageBodyOnThread(IMessagePayload payload);
        protected abstract void HandleMessageOnMainThread(int connectionId, uint messageId, WireRecord message);
        public virtual void ClearMessages() { }
        protected override void HandleMessage(int connectionId, IMessagePayload payload) { }
    }
}

namespace Frontend.Runtime.Impl.GameImpl.Message
{
    public abstract class MainThreadMessageImplGameHandler : MainThreadMessageHandler
    {
        protected override void ReturnRecycleGameMessage<T>(T message, bool isNested) { }
        protected override bool HasMessageId(uint id) => false;
        protected override bool TryGetMessageId(Type type, out uint id) { id = 0; return false; }
        protected override IMessagePayload GetRecycleMessagePayload() => null!;
    }
}

namespace Frontend.Runtime.Impl.GameImpl.Helper
{
    public static class GameErrorCodeHelper { public static void Handle(ErrorCode code) { } }
}

namespace Frontend.Runtime.Impl.GameImpl.Helper.Message
{
    public static class SendLobbyMessageHelper { public static void CmdOperateBeReportedUser(uint id, Network.Lobby.EReportOp op) { } }
}

namespace Frontend.Runtime.Impl.GameImpl.Event
{
    public sealed class NetworkGameReportOpEvent : IVtrEvent;
}

namespace Frontend.Runtime.Impl.GameImpl.Extension
{
    public static class ClientCommonExtension
    {
        public static AppVerInfo GetAppVersion() => new();
        public static AccountInfo GetAccountInfo() => new();
        public static AvatarInfo GetAvatarInfo() => new();
    }

    public static class StubLobby { public static GameData ToQuelt(this Network.Lobby.GameModeInfo info) => new(); }
}
