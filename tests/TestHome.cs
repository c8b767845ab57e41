using System.Runtime.CompilerServices;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>Every test program writes below a fresh folder of its own, which goes when the program ends.</summary>
internal static class TestHome
{
    public static string Folder { get; } = Directory.CreateTempSubdirectory("tarnhold-test-").FullName;

    /// <summary>An empty folder for one test.</summary>
    public static string NewFolder() => Directory.CreateDirectory(Path.Combine(Folder, "tests", Guid.NewGuid().ToString("n"))).FullName;

    [ModuleInitializer]
    internal static void Prepare()
    {
        GamePaths.Configure(["--home", Folder]);
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Remove();
    }

    private static void Remove()
    {
        try
        {
            Directory.Delete(Folder, recursive: true);
        }
        catch (IOException)
        {
            // Windows does not part with files that are still open. The system empties its temporary folder some day.
        }
    }
}
