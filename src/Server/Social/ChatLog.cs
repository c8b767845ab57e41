using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Stores the lines of friends' and clans' chats. Lines that come at the same time are written in one transaction (group commit): one by one, each
/// would wait for the disk.
/// </summary>
public sealed class ChatLog(IServiceScopeFactory scopes, IOptions<ChatSettings> settings)
{
    /// <summary>Lines between two checks for old ones to delete.</summary>
    private const int TidyInterval = 50;

    private readonly List<(ChatLine Line, TaskCompletionSource Written)> _waiting = [];
    private bool _isWriting;

    /// <summary>Stores a line. Completes once the line is stored and has its ID.</summary>
    public Task WriteAsync(ChatLine line)
    {
        var written = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        lock (_waiting)
        {
            _waiting.Add((line, written));
            if (_isWriting)
                return written.Task;
            _isWriting = true;
        }

        // Run without the context of the request: the batch has lines of many senders, which must not all count for the quota of the first.
        using (ExecutionContext.SuppressFlow())
            _ = Task.Run(WriteWaitingAsync);
        return written.Task;
    }

    private async Task WriteWaitingAsync()
    {
        while (true)
        {
            (ChatLine Line, TaskCompletionSource Written)[] batch;
            lock (_waiting)
            {
                batch = [.. _waiting];
                _waiting.Clear();
                if (batch.Length == 0)
                {
                    _isWriting = false;
                    return;
                }
            }

            try
            {
                await using AsyncServiceScope scope = scopes.CreateAsyncScope();
                ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
                db.AddRange(batch.Select(static entry => entry.Line));
                await db.SaveChangesAsync();
                foreach ((_, TaskCompletionSource written) in batch)
                    written.SetResult();
                foreach (string conversation in batch.Where(static entry => entry.Line.Id % TidyInterval == 0).Select(static entry => entry.Line.Conversation).Distinct())
                    await TidyAsync(db, conversation);
            }
            catch (Exception e)
            {
                // Pass the error to the callers that still wait. The next lines are written independently of this batch.
                foreach ((_, TaskCompletionSource written) in batch)
                    written.TrySetException(e);
            }
        }
    }

    private async Task TidyAsync(ServerDb db, string conversation)
    {
        IQueryable<ChatLine> lines = db.Set<ChatLine>().Where(line => line.Conversation == conversation);
        int surplus = await lines.CountAsync() - settings.Value.Lines;
        if (surplus <= 0)
            return;

        if (conversation.StartsWith(Chat.Clans, StringComparison.Ordinal))
        {
            string loudest = await lines.GroupBy(static line => line.SenderId).OrderByDescending(static own => own.Count()).Select(static own => own.Key).FirstAsync();
            lines = lines.Where(line => line.SenderId == loudest);
        }

        await lines.OrderBy(static line => line.Id).Take(surplus).ExecuteDeleteAsync();
    }
}
