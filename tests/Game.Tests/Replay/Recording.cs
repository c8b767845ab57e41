using Network.Replay;
using Vantrel.Core;
using Vantrel.Core.Replay;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Helpers for tests that record replays.</summary>
internal static class Recording
{
    public static void Choose(EReplayOption option)
    {
        ReplayRecordManager.DeleteAllReplays();
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = option;
    }

    /// <summary>Runs the game slowly enough for the recorder: game time passes much faster than the records can be written.</summary>
    public static void RunRecorded(this HeadlessGame game, float seconds)
    {
        for (; seconds > 0; seconds -= 0.5f)
        {
            game.Run(Math.Min(seconds, 0.5f));
            Assert.True(SpinWait.SpinUntil(static () => ReplayRecordManager.Instance.PendingCount == 0, TimeSpan.FromSeconds(30)), "The recorder writes nothing.");
        }
    }

    /// <summary>Reads the only replay file to its end.</summary>
    public static (ReplayHeader Header, List<ReplayEnvelope> Records) Read()
    {
        FileInfo file = Assert.Single(ReplayRecordManager.GetReplayFiles());
        using var reader = new ReplayFileReader(file.OpenRead());
        return (reader.Header, [.. reader.ReadAll()]);
    }
}
