using System.Collections.Concurrent;

namespace Vantrel.Server;

/// <summary>The latest reports that have been counted. A game that has heard no answer sends its report again.</summary>
public sealed class ReportDeduplicator
{
    /// <summary>Of each player. A game rarely has more than a few open.</summary>
    private const int MaxRemembered = 20;

    private readonly ConcurrentDictionary<string, Queue<Guid>> _known = new();

    /// <param name="count">Gives the code of the answer.</param>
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
