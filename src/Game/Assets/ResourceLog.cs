namespace Vantrel.Core.AssetSystem;

/// <summary>Log of everything that loads content.</summary>
public static class ResourceLog
{
    public static void Log(string message) => GameLog.Info(LogModule.Resource, message);
    public static void Error(string message) => GameLog.Error(LogModule.Resource, message);
    public static void Error(string what, Exception e) => GameLog.Error(LogModule.Resource, what, e);
    public static void ErrorWithCause(string message, Exception e) => GameLog.ErrorWithCause(LogModule.Resource, message, e);
}
