using System.Diagnostics;
using System.Runtime.CompilerServices;
using Vantrel.Engine;

namespace Vantrel.Tests.Unplugged;

/// <summary>
/// Crash-consistency test: a game or a server in a process of its own that saves again and again until the test kills it. An environment variable
/// turns the test program into this process.
/// </summary>
internal static class UnpluggedProcess
{
    private const string HomeVariable = "TARNHOLD_TEST_UNPLUGGED", WhatVariable = "TARNHOLD_TEST_UNPLUGGED_WHAT", Broken = "broken: ";

    /// <summary>Starts the process, and kills it in the middle of its work.</summary>
    /// <param name="saves">Number of saves to wait for before the kill.</param>
    /// <returns>The state that the process has found, and the last one that it has reported.</returns>
    public static async Task<(int Found, int Saved)> RunAndKill(string what, string home, int saves, int milliseconds)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!) { RedirectStandardInput = true, RedirectStandardOutput = true };
        if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
            start.ArgumentList.Add(typeof(UnpluggedProcess).Assembly.Location);
        start.Environment[HomeVariable] = home;
        start.Environment[WhatVariable] = what;
        start.Environment["TMPDIR"] = home;
        // The game must also work on systems without OpenSSL's module for legacy ciphers.
        start.Environment["OPENSSL_MODULES"] = "/nonexistent";

        using Process process = Process.Start(start)!;
        var states = new List<int>();
        while (states.Count <= saves && await process.StandardOutput.ReadLineAsync() is { } line)
            Hear(line);
        SpinWait.SpinUntil(static () => false, milliseconds);
        process.Kill();
        while (await process.StandardOutput.ReadLineAsync() is { } line)
            Hear(line);
        await process.WaitForExitAsync();
        return states.Count > 0 ? (states[0], states[^1]) : throw new InvalidOperationException($"It has ended with {process.ExitCode} before it had begun");

        void Hear(string line)
        {
            if (line.StartsWith(Broken, StringComparison.Ordinal))
                throw new InvalidDataException(line);
            if (int.TryParse(line, out int state))
                states.Add(state);
        }
    }

    [ModuleInitializer]
    internal static void BecomeOne()
    {
        if (Environment.GetEnvironmentVariable(HomeVariable) is not { } home)
            return;

        // The end of the input means that the parent process has ended.
        new Thread(static () =>
        {
            Console.In.ReadToEnd();
            Environment.Exit(1);
        })
        { IsBackground = true }.Start();
        GamePaths.Configure(["--home", home]);
        try
        {
            using Saver saver = Saver.All[Environment.GetEnvironmentVariable(WhatVariable)!](home);
            int state = saver.Find();
            Console.WriteLine(state);
            while (true)
            {
                saver.Save(++state);
                Console.WriteLine(state);
            }
        }
        catch (Exception e)
        {
            Console.WriteLine(Broken + e.ToString().ReplaceLineEndings(" "));
            Environment.Exit(1);
        }
    }
}
