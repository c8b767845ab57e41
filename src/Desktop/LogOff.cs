using System.Runtime.Versioning;
using Microsoft.Win32;
using Vantrel.Engine;

namespace Vantrel.Desktop;

/// <summary>
/// Whoever logs off from Windows ends each process as soon as its windows have answered. This answer waits for the last save.
/// </summary>
[SupportedOSPlatform("windows")]
internal static class LogOff
{
    /// <summary>Closes the game as the player would.</summary>
    /// <param name="window">Of the game.</param>
    /// <param name="closed">Set once everything is saved.</param>
    public static void Await(GameWindow window, ManualResetEventSlim closed)
    {
        // On a thread of its own, or it would be the frame's turn to answer, and no frame would come.
        new Thread(() => SystemEvents.SessionEnded += (_, _) =>
        {
            EngineLog.Info("The player logs off.");
            window.Close();
            closed.Wait();
        }).Start();
    }
}
