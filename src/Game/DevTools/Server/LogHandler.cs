/*
 * Prints the latest log entries, optionally of one module or level. GameLog fills an array with
 * the matching entries, and the last ones of these are formatted, with their stack traces if they
 * have any.
 */
using System.Text;

namespace Vantrel.Core.DebugServer;

/// <summary>Route for the latest entries of the log.</summary>
public static class LogHandler
{
    private const int DefaultCount = 50;

    public static void Handle(DebugRequest request)
    {
        int count = Math.Clamp(request.Query["count"] is { } text ? RequestValueParser.Int(text) ?? 0 : DefaultCount, 1, GameLog.DefaultBufferCapacity);
        // The array is as large as the buffer, not as count, because the latest entries are taken
        // from the end of the result. With 120 found and a count of 50, the range is 70..120.
        var entries = new LogEntry[GameLog.DefaultBufferCapacity];
        int found = GameLog.GetEntries(entries, RequestValueParser.Enum<LogModule>(request.Query["module"]), RequestValueParser.Enum<LogLevel>(request.Query["level"]), 0);

        var reply = new StringBuilder();
        foreach (LogEntry entry in entries.AsSpan(Math.Max(0, found - count)..found))
        {
            reply.AppendLine($"[{entry.Timestamp:F2}s] [{entry.Level}] [{entry.Module}] {entry.Message}");
            if (!string.IsNullOrEmpty(entry.StackTrace))
                reply.AppendLine($"  StackTrace: {entry.StackTrace}");
        }

        if (found == 0)
            reply.AppendLine("(no log entries)");
        DebugHttpHelper.SendText(request, reply.ToString());
    }
}
