using System.Collections.Concurrent;

namespace Vantrel.Server;

/// <summary>Remembers the IDs of counted reports (idempotency keys), as a game that gets no answer sends its report again.</summary>
public sealed class ReportDeduplicator
{
    /// <summary>Maximum number of IDs for each player. A game rarely has more than a few reports without an answer.</summary>
    private const int MaxRemembered = 20;

    private readonly ConcurrentDictionary<string, Queue<Guid>> _known = new();

    /// <param name="count">Counts the report, and returns the code of the answer.</param>
    public async Task<int> OnceAsync(string userId, BattleReport report, Func<Task<int>> count)
    {
        if (report.reportId == Guid.Empty)
            return await count();

        Queue<Guid> known = _known.GetOrAdd(userId, static _ => new Queue<Guid>());
        lock (known)
        {
            if (known.Contains(report.reportId))
                return WebCode.Ok;
        }

        int code = await count();
        if (code != WebCode.Ok)
            return code;

        lock (known)
        {
            known.Enqueue(report.reportId);
            if (known.Count > MaxRemembered)
                known.Dequeue();
        }

        return code;
    }
}
