// Only the shapes that online battles build on. What is built for real replaces its class here.

using Network.Common;

namespace Frontend.Runtime.Impl.GameImpl.Helper
{
    /// <summary>
    /// Ignores the code: nothing is shown and nothing is thrown.
    /// </summary>
    public static class GameErrorCodeHelper { public static void Handle(ErrorCode code) { } }
}

namespace Frontend.Runtime.Impl.GameImpl.Helper.Message
{
    /// <summary>
    /// Sends nothing, whatever the arguments.
    /// </summary>
    public static class SendLobbyMessageHelper { public static void CmdOperateBeReportedUser(uint id, Network.Lobby.EReportOp op) { } }
}

namespace Frontend.Runtime.Impl.GameImpl.Event
{
    /// <summary>
    /// Carries no data; its type alone is the signal.
    /// </summary>
    public sealed class NetworkGameReportOpEvent : IVtrEvent;
}

namespace Frontend.Runtime.Impl.GameImpl.Extension
{
    public static class ClientCommonExtension
    {
        /// <summary>
        /// Each call creates a new message with no field filled in, as do the two methods below.
        /// </summary>
        public static AppVerInfo GetAppVersion() => new();
        public static AccountInfo GetAccountInfo() => new();
        public static AvatarInfo GetAvatarInfo() => new();
    }

    /// <summary>
    /// Does not read info, so the result has the defaults of GameData.
    /// </summary>
    public static class StubLobby { public static GameData ToQuelt(this Network.Lobby.GameModeInfo info) => new(); }
}
