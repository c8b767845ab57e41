/*
 * Checks which files LogFile writes in a new folder, how it limits repeated errors, and what it
 * prints when it cannot write. Each test disposes its logs before it reads the files back through
 * Lines.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class LogFileTests
{
    private readonly string _folder = TestHome.NewFolder();
    private readonly StringWriter _terminal = new();

    [Fact]
    public void Two_games_at_once_keep_a_log_each_and_the_next_run_keeps_the_one_before()
    {
        // Both logs are open at once, so the second has to move on to tarnhold-2.log. The later
        // run takes tarnhold.log again and keeps the first one's text as tarnhold-before.log.
        using (var first = new LogFile(_folder, _terminal))
        using (var second = new LogFile(_folder, _terminal))
        {
            first.Write(Error("of the first"));
            second.Write(Error("of the second"));
        }

        using (var next = new LogFile(_folder, _terminal))
            next.Write(Error("of the next"));

        Assert.EndsWith("of the first", Assert.Single(Lines("tarnhold-before.log")));
        Assert.EndsWith("of the second", Assert.Single(Lines("tarnhold-2.log")));
        Assert.EndsWith("of the next", Assert.Single(Lines("tarnhold.log")));
    }

    [Fact]
    public void An_error_of_every_frame_does_not_fill_the_disk()
    {
        using (var log = new LogFile(_folder, _terminal))
        {
            // The number differs in each message, so comparing whole texts would not find the
            // repetition. The new error afterwards must still get through.
            for (int i = 0; i < 5000; i++)
                log.Write(Error($"again, with shell {i}"));
            log.Write(Error("something new"));
        }

        Assert.InRange(Lines("tarnhold.log").Length, 10, 200);
        Assert.EndsWith("something new", Lines("tarnhold.log")[^1]);
    }

    [Fact]
    public void A_log_that_cannot_be_written_says_so_once_and_errors_still_reach_the_terminal()
    {
        // A plain file stands where the parent folder should be, so the log's folder cannot be
        // created.
        string obstacle = Path.Combine(_folder, "a file");
        File.WriteAllText(obstacle, "");
        using (var log = new LogFile(Path.Combine(obstacle, "logs"), _terminal))
            log.Write(Error("all the same"));

        Assert.Collection(_terminal.ToString().Split(Environment.NewLine, StringSplitOptions.RemoveEmptyEntries),
            line => Assert.StartsWith("The log cannot be written", line),
            line => Assert.EndsWith("all the same", line));
    }

    private static EngineLogEntry Error(string message) => new(EngineLogLevel.Error, message, null, DateTime.UtcNow);

    private string[] Lines(string name) => File.ReadAllLines(Path.Combine(_folder, name));
}
