using System.Runtime.CompilerServices;
using Vantrel.Engine;
using Xunit;

[assembly: AssemblyFixture(typeof(Vantrel.Tests.TestHomeSweeper))]

namespace Vantrel.Tests;

/// <summary>A new folder for each test program, which is deleted at the end.</summary>
internal static class TestHome
{
    public static string Folder { get; } = Directory.CreateTempSubdirectory("tarnhold-test-").FullName;

    /// <summary>Creates an empty folder for the caller alone.</summary>
    public static string NewFolder() => Directory.CreateDirectory(Path.Combine(Folder, "tests", Guid.NewGuid().ToString("n"))).FullName;

    [ModuleInitializer]
    internal static void Prepare()
    {
        GamePaths.Configure(["--home", Folder]);
        _ = KeyValueStore.Shared;   // it keeps the folder of its first use, and some tests have one of their own
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Remove();
    }

    internal static void Remove()
    {
        try
        {
            Directory.Delete(Folder, recursive: true);
        }
        catch (IOException)
        {
            // Windows cannot delete files that are still open. The system empties its temporary folder some day.
        }
    }
}

/// <summary>
/// Deletes the folder after the last test. At the exit of the program that is too late: on a busy disk the test runner takes the delay for a thread
/// that hangs, and fails the run.
/// </summary>
public sealed class TestHomeSweeper : IDisposable
{
    public void Dispose() => TestHome.Remove();
}
