using System.Diagnostics;

namespace Vantrel.Bench;

/// <summary>Runs this program once more, for measurements that need a process of their own.</summary>
internal static class OwnProcess
{
    /// <summary>Mesa's drivers read this variable when they are loaded, and then discard all drawing. What remains is the work of the game.</summary>
    private const string NoDrawing = "GALLIUM_NOOP";

    public static void Run(bool isDrawn, params IEnumerable<string> arguments)
    {
        // A published program starts without the dotnet host.
        string program = Environment.ProcessPath!;
        if (Path.GetFileNameWithoutExtension(program) == "dotnet")
            arguments = arguments.Prepend(typeof(OwnProcess).Assembly.Location);

        var start = new ProcessStartInfo(program, arguments);
        if (!isDrawn)
        {
            start.Environment[NoDrawing] = "1";
            start.Environment["GALLIUM_THREAD"] = "0";   // or the driver of Debian 12 sometimes crashes when it discards drawing
        }

        using Process process = Process.Start(start)!;
        process.WaitForExit();
        if (process.ExitCode != 0)
            throw new InvalidOperationException($"'{string.Join(' ', arguments)}' has failed.");
    }
}
