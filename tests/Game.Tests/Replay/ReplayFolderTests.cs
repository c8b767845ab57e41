/*
 * Checks what recordings leave in the replay folder and what happens when they fail. Each test
 * that records has a Battlefield of its own and begins with Recording.Choose, which also empties
 * the folder, so the files counted are its own. The last test needs no game: it gives a
 * RecordSession a file that can't be written.
 */
using GServerSharedLibs.Message.Recycle;
using Network.Replay;
using Vantrel.Core;
using Vantrel.Core.OB;
using Vantrel.Core.Replay;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests;

public sealed class ReplayFolderTests
{
    [Fact]
    public void A_disk_that_takes_no_more_ends_the_recording_and_nothing_else()
    {
        using var field = new Battlefield();
        Recording.Choose(EReplayOption.replay_quality);
        PlainMode mode = field.Enter(new PlainMode());
        OBService.Toggle();
        field.Game.Run(1);
        // One more than the 20 that are kept.
        for (int i = 0; i < 21; i++)
            Record();
        FileInfo best = ReplayRecordManager.GetReplayFiles()[^1];
        // Under a name of its own the replay is neither deleted nor counted: 27 recordings are
        // made in all, and 20 remain beside this one.
        string bestName = "My best battle, " + best.Name;
        best.MoveTo(Path.Combine(ReplayRecordManager.ReplayFolder, bestName));
        Record();

        // As if the system clock had been a day ahead when these replays were saved.
        DateTime tomorrow = DateTime.UtcNow.AddDays(1);
        ReplayRecordManager.GetReplayFiles().ForEach(file => file.LastWriteTimeUtc = tomorrow);
        for (int i = 0; i < 5; i++)
            Record();
        // The new replays look older than the rest, yet all five must survive the clearing.
        Assert.Equal(5, ReplayRecordManager.GetReplayFiles().Count(file => file.LastWriteTimeUtc < tomorrow));
        string[] kept = Names();
        Assert.Equal(20 + 1, kept.Length);
        Assert.Contains(bestName, kept);

        mode.BeginBattleRecording();
        var heavy = new ReplayVehicleSpawned { CamoData = new byte[1 << 20] };
        // The game doesn't run in between, and the megabyte in each record holds the writer up, so
        // the queue passes its limit. The record is shared, so the queue costs little memory.
        for (int i = 0; i < 33000; i++)
            ReplayRecordManager.Instance.Publish(ReplayMsgType.ReplayMsgTypeVehicleSpawned, heavy);
        field.Game.Run(0.1f);
        Assert.False(ReplayRecordManager.Instance.IsRecording);
        // The broken recording leaves no file behind and costs none of the older ones.
        Assert.Equal(kept, Names());
        Assert.Equal("Replay recording stopped: Replay writer queue exceeded 32768 entries", Assert.Single(field.Game.Errors));
        ReplayRecordManager.DeleteAllReplays();

        void Record()
        {
            mode.BeginBattleRecording();
            field.Game.Run(0.1f);
            mode.EndBattleRecording();
        }
    }

    [Fact]
    public void A_battle_that_is_left_before_there_is_anything_to_see_leaves_no_replay()
    {
        using var field = new Battlefield();
        Recording.Choose(EReplayOption.replay_quality);
        PlainMode mode = field.Enter(new PlainMode());
        mode.BeginBattleRecording();
        Assert.True(ReplayRecordManager.Instance.IsRecording);
        // No frame has run since the recording began, unlike in Record above, where a tenth of a
        // second is enough for a file.
        mode.EndBattleRecording();
        Assert.Empty(Names());
    }

    [Fact]
    public void Records_return_to_their_pool_though_the_disk_is_full()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only there is a file that is always full.");
        var session = new RecordSession(new FileStream("/dev/full", FileMode.Open, FileAccess.Write), "never", new ReplayHeader());
        ReplayDamageEvent hit = RecycleMessageManager.Get<ReplayDamageEvent>();
        // Any value but 0 will do: the return to the pool resets it, which the last line checks.
        hit.Damage = 5;
        session.Enqueue(new RecordSession.Entry(0, ReplayMsgType.ReplayMsgTypeDamage, hit, ReplayPooledWriteInvoker<ReplayDamageEvent>.Action, ReplayPooledWriteInvoker<ReplayDamageEvent>.Release));
        // True means that the writer finished in time, so the failure and the returned record can
        // be looked at.
        Assert.True(session.End(patienceMs: 10000));
        Assert.IsType<IOException>(session.Failure);
        Assert.Equal(0, hit.Damage);
    }

    /// <summary>
    /// Sorted, so that two lists can be compared whatever order the folder gives.
    /// </summary>
    private static string[] Names() => [.. ReplayRecordManager.GetReplayFiles().Select(static file => file.Name).Order()];
}
