using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Fuzzing;

/// <summary>
/// Every one of <see cref="FuzzTargets"/> gets truncated and altered files, and must read them or report that they are bad, in limited time and
/// memory. <c>TARNHOLD_TEST_ROUNDS=100000</c> can find new faults; the file of each belongs below "Cases".
/// </summary>
public sealed class UntrustedInputTests(UntrustedInputTests.Home home) : IClassFixture<UntrustedInputTests.Home>
{
    private const long MaxBytes = 600L << 20;

    /// <summary>Far more than any read takes, even on a busy machine.</summary>
    private static readonly TimeSpan MaxTime = TimeSpan.FromSeconds(5), TestTimeout = TimeSpan.FromSeconds(30);

    public static TheoryData<string> Names => [.. FuzzTargets.All.Keys];

    [Theory, MemberData(nameof(Names))]
    public void Altered_files_are_bad_data_and_nothing_worse(string name)
    {
        FuzzTarget target = FuzzTargets.All[name](home.Game);
        foreach (byte[] file in target.Files)
            target.Read(Pack(file));

        // Only ending the process can stop a reader that never returns.
        (string What, byte[] File) current = ("", []);
        using var alarm = new Timer(_ => Environment.FailFast($"{name} hangs at {current.What}, {Keep(name, current.What, current.File)}"));
        (long Bytes, string What) largest = (0, "");
        (TimeSpan Time, string What) longest = (default, "");

        string cases = Path.Combine(AppContext.BaseDirectory, "Fuzzing", "Cases", name);
        foreach (string path in Directory.Exists(cases) ? Directory.GetFiles(cases) : [])
            Try(File.ReadAllBytes(path), Path.GetFileName(path));
        for (int round = 0; round < Mutator.Rounds(target.Rounds); round++)
            Try(Pack(Mutator.Alter(target.Files, round)), $"round {round}");

        TestContext.Current.TestOutputHelper?.WriteLine($"{name}: {largest.Bytes >> 10} KB at {largest.What}, {longest.Time.TotalMilliseconds:0} ms at {longest.What}");
        Assert.InRange(largest.Bytes, 0, MaxBytes);
        Assert.InRange(longest.Time, TimeSpan.Zero, MaxTime);

        byte[] Pack(byte[] content) => target.Pack?.Invoke(content) ?? content;

        void Try(byte[] file, string what)
        {
            current = (what, file);
            alarm.Change(TestTimeout, Timeout.InfiniteTimeSpan);
            long bytes = GC.GetTotalAllocatedBytes(), start = Stopwatch.GetTimestamp();
            try
            {
                target.Read(file);
            }
            catch (BadDataException)
            {
            }
            catch (Exception e)
            {
                Assert.Fail($"{name}, {what}, {Keep(name, what, file)}: {e}");
            }

            TimeSpan time = Stopwatch.GetElapsedTime(start);
            bytes = GC.GetTotalAllocatedBytes() - bytes;
            if (bytes > largest.Bytes)
                largest = (bytes, what);
            if (time > longest.Time)
                longest = (time, what);
        }
    }

    /// <summary>Keeps the file for analysis, and then for the folder "Cases".</summary>
    private static string Keep(string name, string what, byte[] file)
    {
        string path = Path.Combine(Path.GetTempPath(), $"{name}, {what}");
        File.WriteAllBytes(path, file);
        return path;
    }

    public sealed class Home : IDisposable
    {
        private readonly OwnHome _home = new();

        public HeadlessGame Game { get; } = OwnHome.Start();

        public void Dispose()
        {
            Game.Dispose();
            _home.Dispose();
        }
    }
}
