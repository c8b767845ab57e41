/*
 * Formats each entry as text and prints it to the console under a lock. Network code reaches the
 * log through IService<LogService>.Instance, so an instance has to be registered first; until then
 * Instance is null and a log call throws. A derived class overrides the public methods, since
 * Write is private.
 */
using GServerSharedLibs.Interface;

namespace GServerSharedLibs.Logger;

/// <summary>The log of the network code. Writes to the standard output, unless a derived class replaces it.</summary>
public class LogService : IService<LogService>
{
    /// <summary>
    /// Static, because the console and its colour belong to the whole process, however many
    /// instances exist.
    /// </summary>
    private static readonly Lock Output = new();

    /// <summary>
    /// Read anew for each entry, before Write waits for the lock, so threads may print times
    /// slightly out of order.
    /// </summary>
    private static DateTimeOffset Time => TimeProvider.System.GetLocalNow();

    public virtual void Info(string message) => Write(null, $"[Info] [{Time}] {message}");

    public virtual void Info<T>(string message) => Write(null, $"[{typeof(T).Name}] [{Time}] {message}");

    public virtual void Info<T>(uint roomId, string message) => Write(null, $"[{typeof(T).Name}] [{Time}] BATTLE: [{roomId}] {message}");

    public virtual void Warning<T>(string message) => Write(ConsoleColor.Yellow, $"[Warning] [{typeof(T).Name}] [{Time}] BATTLE: {message}");

    public virtual void Warning<T>(uint roomId, string message) =>
        Write(ConsoleColor.Yellow, $"[Warning] [{typeof(T).Name}] [{Time}] BATTLE: [{roomId}] {message}");

    public virtual void Error(string message) => Write(ConsoleColor.Red, $"[Error] [{Time}] {message}\n[Stacktrace] At {Environment.StackTrace}");

    public virtual void Error(uint roomId, string message) =>
        Write(ConsoleColor.Red, $"[Error] BATTLE: [{roomId}] {message}\n[Stacktrace] At {Environment.StackTrace}");

    private static void Write(ConsoleColor? colour, string line)
    {
        lock (Output)
        {
            if (colour is { } ink)
                Console.ForegroundColor = ink;
            Console.WriteLine(line);
            if (colour is not null)
                Console.ResetColor();
        }
    }
}
