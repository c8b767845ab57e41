using System.Runtime.InteropServices;
using Frontend.Runtime;
using Vantrel.Core;
using Vantrel.Desktop;
using Vantrel.Engine;

const string Title = GameInfo.Title;
const string Usage = $"Usage: {Title} [--home FOLDER] [--debug-graphics] {Servers.Usage} {Edition.Usage}";

if (args.Contains("--help"))
{
    Say(Usage, Console.Out);
    return 0;
}

try
{
    GamePaths.Configure(args);
}
catch (ArgumentException e)
{
    Say($"{e.Message}\n{Usage}", Console.Error);
    return 2;
}

using var log = new LogFile(Path.Combine(GamePaths.User, "logs"), Console.Error);
EngineLog.Written += log.Write;
AppDomain.CurrentDomain.UnhandledException += (_, e) => EngineLog.Error("A thread has failed and ends the game.", e.ExceptionObject as Exception);
EngineLog.Info(GamePaths.Describe());
EngineLog.Info($"{Title} {GameInfo.Version}, {RuntimeInformation.OSDescription}, {RuntimeInformation.RuntimeIdentifier}, .NET {Environment.Version}");
if (SystemLibraries.DescribeMissing() is { } missing)
{
    SdlDisplay.ShowErrorBox(Title, missing);
    return 1;
}

var closed = new ManualResetEventSlim();
try
{
    Play();
    return 0;
}
catch (DisplayException)
{
    // The player has already seen the reason, and it is in the log.
    return 1;
}
catch (Exception e)
{
    EngineLog.Error($"The game has to close: {e.Message}", e);
    SdlDisplay.ShowErrorBox(Title, $"{Title} has to close.\n\n{e.Message}\n\nDetails are in {log.Path}");
    return 1;
}
finally
{
    closed.Set();

    // Background work may still log for a moment after the file is closed.
    EngineLog.Written -= log.Write;
}

// Prints a text. On Windows also shows it in a box, since a program with a window has no console there unless its output is redirected.
static void Say(string text, TextWriter console)
{
    console.WriteLine(text);
    if (OperatingSystem.IsWindows())
        SdlDisplay.ShowErrorBox(Title, text);
}

void Play()
{
    OnlineLayer.Register();
    GameStart.Begin();
    UiToolkit.Start(() => new GameTheme());
    using var window = new GameWindow(new DisplayOptions(Title)
    {
        Size = null,
        Mode = Enum.TryParse(KeyValueStore.Shared.GetString(GameStart.WindowModeKey), out WindowMode last) ? last : IsOnHandheld() ? WindowMode.Borderless : WindowMode.Windowed,
        DebugGraphics = args.Contains("--debug-graphics"),
        Icon = ReadIcon()
    });
    window.Display.ModeChanged += () => KeyValueStore.Shared.Set(GameStart.WindowModeKey, window.Display.Mode.ToString());

    using PosixSignalRegistration interrupt = CloseOn(PosixSignal.SIGINT, window), shutdown = CloseOn(PosixSignal.SIGTERM, window), hangup = CloseOn(PosixSignal.SIGHUP, window);
    if (OperatingSystem.IsWindows())
        LogOff.Await(window, closed);

    Servers.Configure(args);
    GameStart.Boot(Edition.FromArguments(args));
    SaveLock saves = window.Host.Service<SaveLock>();
    saves.SetCrashMarker(true);
    window.Run();
    saves.SetCrashMarker(false);

    // Disposing saves the game. It happens here because signals are caught only until this method ends.
    window.Host.Dispose();
}

// By default, there is no window frame on handhelds with gamescope, which leaves bars around every window that is not full-screen.
static bool IsOnHandheld() => Environment.GetEnvironmentVariable("XDG_CURRENT_DESKTOP") == "gamescope";

static byte[] ReadIcon()
{
    using Stream icon = typeof(Program).Assembly.GetManifestResourceStream("icon")!;
    using var content = new MemoryStream();
    icon.CopyTo(content);
    return content.ToArray();
}

// Ctrl+C, the end of the terminal and the system's shutdown close the game as the player would, so that it saves. While it closes, Ctrl+C
// kills the process; the others do not, since the system sends several at once.
static PosixSignalRegistration CloseOn(PosixSignal signal, GameWindow window) => PosixSignalRegistration.Create(signal, context =>
{
    context.Cancel = signal != PosixSignal.SIGINT || !window.IsClosing;
    window.Close();
});
