/*
 * Kills a saving process again and again in the same folder, and checks that each new process
 * finds a state close to the last one saved.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Unplugged;

public sealed class KilledWhileSavingTests
{
    public static TheoryData<string> Names => [.. Saver.All.Keys];

    /// <summary>A few rounds only check the basics; <c>TARNHOLD_TEST_ROUNDS=50</c> also hits rare moments.</summary>
    [Theory, MemberData(nameof(Names))]
    public async Task Whenever_the_plug_is_pulled_the_old_or_the_new_state_is_whole(string what)
    {
        var chance = new Rand(5);
        string home = TestHome.NewFolder();
        int saved = 0;
        // Counts down to zero inclusive, so one round more than the given number runs.
        for (int round = Mutator.Rounds(1); round >= 0; round--)
        {
            (int found, int last) = await UnpluggedProcess.RunAndKill(what, home, saves: chance.Range(1, 5), milliseconds: chance.Range(0, 60));
            // The kill may fall just before or after a save takes effect, so after 7 the values 6
            // to 8 pass.
            Assert.InRange(found, saved - 1, saved + 1);
            saved = last;
        }
    }
}
