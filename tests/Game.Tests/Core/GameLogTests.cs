/*
 * Checks what GameLog keeps: how many entries, how long, how often a repeated error and its cause,
 * and what arrives from the engine's log. The constructor resets the static log before each test,
 * and GetEntries copies the kept entries into _entries, oldest first.
 */
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class GameLogTests
{
    /// <summary>
    /// Larger than the 300 entries the log keeps, so one too many would show in the count.
    /// </summary>
    private readonly LogEntry[] _entries = new LogEntry[500];

    public GameLogTests()
    {
        GameLog.Init();
        GameLog.Enabled = true;
    }

    [Fact]
    public void The_newest_300_stay_in_order_and_long_ones_are_cut()
    {
        for (int i = 0; i < 300; i++)
            GameLog.Info(LogModule.Battle, "line " + i);
        GameLog.Info(new string('x', GameLog.MaxLogLength + 1));

        Assert.Equal(300, GameLog.GetEntries(_entries, 0));
        Assert.Equal("line 1", _entries[0].Message);
        // The suffix counts towards the limit: the cut text and suffix together are exactly
        // MaxLogLength long.
        Assert.Equal(GameLog.MaxLogLength, _entries[299].Message.Length);
        Assert.EndsWith("x" + GameLog.TruncatedSuffix, _entries[299].Message);
        Assert.Equal(1, GameLog.GetEntries(_entries, LogModule.Unknown, LogLevel.Info, 0));
    }

    [Fact]
    public void An_error_that_repeats_goes_quiet_and_says_so_once()
    {
        for (int i = 0; i < 105; i++)
            GameLog.Error(LogModule.Physics, "again");
        Assert.Equal(101, GameLog.GetEntries(_entries, 0));
        // The notice stands at index 99 of 101, and the last of the 105 errors leave no entry.
        Assert.Equal("Error muted after 100 repeats: again", _entries[99].Message);

        GameLog.Clear();
        GameLog.Error(LogModule.Physics, "again");
        // Clear also forgets the repeats, or this error would stay muted.
        Assert.Equal(1, GameLog.Count);
    }

    [Fact]
    public void What_caused_an_error_is_written_in_full_once()
    {
        var written = new List<Vantrel.Engine.EngineLogEntry>();
        Vantrel.Engine.EngineLog.Written += written.Add;
        for (int i = 0; i < 2; i++)
            GameLog.ErrorWithCause(LogModule.Resource, $"Model {i} is left out.", new InvalidOperationException("outer", new FormatException("inner")));
        // The event is static and would go on filling the list after the test. A new delegate to
        // the same method of the same list counts as equal, so this removes the one added above.
        Vantrel.Engine.EngineLog.Written -= written.Add;

        Assert.Equal(2, GameLog.GetEntries(_entries, 0));
        Assert.Equal("Model 0 is left out.", _entries[0].Message);
        Assert.Contains("System.FormatException: inner", _entries[0].StackTrace);
        Assert.DoesNotContain("inner", _entries[1].StackTrace);
        // Splitting at the text and taking one off counts how often it occurs: once in the first
        // entry, not at all in the second.
        Assert.Equal([1, 0], written.Select(static entry => entry.ToString().Split("System.FormatException: inner").Length - 1));
    }

    /// <summary>
    /// Enabled holds back information but no errors, and the exception given to the engine's log
    /// must show up in StackTrace.
    /// </summary>
    [Fact]
    public void Errors_of_the_engine_arrive_even_while_information_is_off()
    {
        GameLog.Enabled = false;
        Vantrel.Engine.EngineLog.Info("quiet");
        Vantrel.Engine.EngineLog.Error("loud", new InvalidOperationException("why"));
        GameLog.Enabled = true;

        Assert.Equal(1, GameLog.GetEntries(_entries, 0));
        Assert.Contains("why", _entries[0].StackTrace);
    }
}
