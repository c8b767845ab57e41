using GServerSharedLibs.Logger;

namespace Frontend.Runtime;

/// <summary>Writes the messages of network code to the game's log.</summary>
public sealed class ClientLogService : LogService
{
    public override void Info(string message) => GameLog.Info(LogModule.Network, message);

    public override void Info<T>(string message) => GameLog.Info(LogModule.Network, $"[{typeof(T).Name}] {message}");

    public override void Error(string message) => GameLog.Error(LogModule.Network, message);
}
