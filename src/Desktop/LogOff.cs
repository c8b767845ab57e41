using System.Runtime.Versioning;
using Microsoft.Win32;
using Vantrel.Engine;

namespace Vantrel.Desktop;

/// <summary>
/// Delays Windows at logoff until the game has saved. Windows ends each process as soon as its windows have answered, so one of them answers
/// only then.
/// </summary>
[SupportedOSPlatform("windows")]
internal static class LogOff
{
    /// <summary>Closes the game at logoff, as the player would.</summary>
    /// <param name="window">The game's window.</param>
    /// <param name="closed">Set once the game has saved everything, or has failed.</param>
    public static void Await(GameWindow window, ManualResetEventSlim closed)
    {
        // The event needs a thread of its own: on the main thread, the answer would block the frames that save.
        new Thread(() => SystemEvents.SessionEnded += (_, _) =>
        {
            EngineLog.Info("The player logs off.");
            window.Close();
            closed.Wait();
        }).Start();
    }
}
