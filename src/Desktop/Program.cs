using Tarnhold;
using Vantrel.Core;
using Vantrel.Engine;

using LogFile log = LogFile.Open(args);
try
{
    UiToolkit.Start(() => new GameTheme());
    using var window = new GameWindow(new DisplayOptions("Tarnhold") { DebugGraphics = args.Contains("--debug-graphics") });
    GameStart.Boot();
    window.Run();
    return 0;
}
catch (DisplayException e)
{
    // The player has seen the message already.
    EngineLog.Error(e.Message, e);
    return 1;
}
catch (Exception e)
{
    EngineLog.Error($"The game has to end: {e.Message}", e);
    SdlDisplay.ShowErrorBox("Tarnhold", $"Tarnhold has to end.\n\n{e.Message}\n\nDetails are in {log.Path}");
    return 1;
}
