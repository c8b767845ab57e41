/*
 * Appends usage reports as JSON lines to a file named after the current UTC day. AddAsync refuses
 * reports while the feature is off or when they are too large, then holds one semaphore while it
 * checks the file, cleans up and writes. That keeps lines from mixing and the tested length
 * current. The first report of a day also deletes files past the keeping period.
 */
using System.Globalization;
using System.Text;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Stores the usage reports of games, if the operator wants them: a file for each day with a line for each event, and nothing that identifies
/// the player.
/// </summary>
public sealed class Analytics(IOptions<ServerSettings> settings, IOptions<WebSettings> web, DiskSpace disk, TimeProvider time)
{
    private const int MaxParameters = 16, MaxTextLength = 200;
    /// <summary>
    /// 64 &lt;&lt; 20 is 67,108,864 bytes. The length is tested before the write, so the last
    /// accepted line may take the file beyond it.
    /// </summary>
    private const long MaxFileBytes = 64 << 20;
    private const int DaysKept = 90;

    private readonly SemaphoreSlim _writing = new(1);

    public bool IsOn => web.Value.Analytics;

    public async Task<int> AddAsync(AnalyticsEventRequest report)
    {
        if (!IsOn)
            return WebCode.Forbidden;
        if (report.name.Length is 0 or > MaxTextLength || report.parameters.Count > MaxParameters
            || report.parameters.Exists(static parameter => parameter.name.Length + parameter.value.Length > MaxTextLength))
            return WebCode.BadRequest;

        string folder = Path.Combine(settings.Value.Data, "analytics");
        await _writing.WaitAsync();
        try
        {
            Directory.CreateDirectory(folder);
            DateTimeOffset now = time.GetUtcNow();
            var file = new FileInfo(Path.Combine(folder, NameOf(now)));
            // No file yet means the first report of the day, so the cleanup runs about once a day.
            // A file exactly 90 days old stays, one of 91 days goes.
            if (!file.Exists)
                DeleteBefore(folder, NameOf(now.AddDays(-DaysKept)));
            else if (file.Length > MaxFileBytes)
                return WebCode.LimitReached;
            byte[] line = Encoding.UTF8.GetBytes(WebJson.Write(report) + "\n");
            await using (FileStream day = disk.Open(file.FullName, FileMode.Append, line.Length))
                await day.WriteAsync(line);
            return WebCode.Ok;
        }
        finally
        {
            _writing.Release();
        }
    }

    private static string NameOf(DateTimeOffset day) => day.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture) + ".jsonl";

    private static void DeleteBefore(string folder, string first)
    {
        // The names have a fixed width with the year first, so ordinal order is also date order.
        foreach (string old in Directory.GetFiles(folder, "????-??-??.jsonl").Where(path => string.CompareOrdinal(Path.GetFileName(path), first) < 0))
            RetryingFile.Delete(old);
    }
}
