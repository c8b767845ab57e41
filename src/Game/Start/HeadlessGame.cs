#pragma warning disable RS0030 // This code paces the game, so it has no frames to wait for.
using System.Diagnostics;
using System.Runtime.CompilerServices;

namespace Vantrel.Core;

/// <summary>
/// The game without a window and sound, in real time or as fast as the machine allows. In the second case, two runs with the same seed are
/// equal, unless they use the network. Managers are process-wide, so only one game can run at a time.
/// </summary>
public sealed class HeadlessGame : IDisposable
{
    private const int FramesPerSecond = 50;
    private const double MaxFrameCost = 2;   // in frames
    private static readonly TimeSpan BackgroundWorkTimeout = TimeSpan.FromSeconds(30);

    private readonly List<string> _errors = [];
    private readonly bool _isRealTime;
    private double _lastFrame;

    private HeadlessGame(ulong seed, bool isPaced)
    {
        _isRealTime = isPaced;
        UiToolkit.Start(() => new GameTheme());
        GameLog.Recorded += Collect;
        Host = new SceneHost(isPaced ? new WallClock() : new StepClock()) { Rand = new Rand(seed) };
    }

    /// <summary>Raised before each start, so that tests can delete stored files of the previous game.</summary>
    internal static event Action? Starting;

    public SceneHost Host { get; }

    /// <summary>The simulated display. Tests can give it a notch, another size or too little memory.</summary>
    public HeadlessDisplay Display => (HeadlessDisplay)Host.Service<DisplayService>().Display;

    /// <summary>Every error logged since the start, from any thread.</summary>
    public IReadOnlyList<string> Errors
    {
        get
        {
            lock (_errors)
                return [.. _errors];
        }
    }

    /// <summary>Starts the whole game and skips the start screen. Returns when the entry scene exists and content is being loaded.</summary>
    /// <param name="seed">Seed of the random numbers for the game rules.</param>
    /// <param name="device">Lets cameras render, without the UI.</param>
    /// <param name="isPaced">Whether the game runs in real time, for games that communicate with servers and with each other.</param>
    public static HeadlessGame Start(ulong seed, Edition? edition = null, GraphicsDevice? device = null, bool isPaced = false)
    {
        HeadlessGame game = StartAsPlayer(seed, edition, device, isPaced);
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOGIN_PANEL);
        return game;
    }

    /// <summary>Starts the whole game as for a player. Returns when the start screen or the consent prompt is shown.</summary>
    /// <param name="seed">Seed of the random numbers for the game rules.</param>
    /// <param name="isPaced">As for <see cref="Start(ulong, Edition?, GraphicsDevice?, bool)"/>.</param>
    public static HeadlessGame StartAsPlayer(ulong seed, Edition? edition = null, GraphicsDevice? device = null, bool isPaced = false) => Start(seed, isPaced, game =>
    {
        if (device is not null)
            game.Host.AddService(new RenderPipeline(device));
        GameStart.Boot(edition ?? new Edition());
        game.RunUntil(
            () => GameRoot.IsValid && UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL) || UDocUIManager.Instance.IsUIShown(UDocUIEnum.PRIVACY_PANEL),
            atMostSeconds: isPaced ? 120 : 10);
    });

    /// <summary>Starts a custom scene instead of the game's first one, without the game's managers.</summary>
    /// <param name="seed">Seed of the random numbers for the game rules.</param>
    /// <param name="build">Creates the first objects of the scene.</param>
    /// <param name="isPaced">As for <see cref="Start(ulong, Edition?, GraphicsDevice?, bool)"/>.</param>
    public static HeadlessGame Start(ulong seed, Action build, bool isPaced = false) => Start(seed, isPaced, _ =>
    {
        GameStart.Prepare();
        build();
    });

    /// <summary>Runs the frames that take this many seconds at normal speed.</summary>
    public void Run(float seconds)
    {
        double frames = FramesIn(seconds);
        while (frames > 0)
            frames -= StepFrame();
    }

    /// <summary>Runs until the condition is true, and throws after the timeout.</summary>
    public void RunUntil(Func<bool> condition, float atMostSeconds, [CallerArgumentExpression(nameof(condition))] string what = "")
    {
        // In real time a busy machine gives few, long frames. None counts as more than MaxFrameCost, or the timeout would come early.
        for (double frames = FramesIn(atMostSeconds); !condition(); frames -= Math.Min(StepFrame(), MaxFrameCost))
        {
            if (frames > 0)
                continue;
            if (HoldsAfterWork(condition))
                return;
            throw new TimeoutException($"After {atMostSeconds} s this is still not so: {what}\n{string.Join('\n', Errors)}".TrimEnd());
        }
    }

    public void Dispose()
    {
        Host.Dispose();
        GameDataManager.ResetEdition();
        GameLog.Recorded -= Collect;
    }

    private static HeadlessGame Start(ulong seed, bool isPaced, Action<HeadlessGame> begin)
    {
        Starting?.Invoke();
        var game = new HeadlessGame(seed, isPaced);
        try
        {
            begin(game);
            return game;
        }
        catch
        {
            game.Dispose();
            throw;
        }
    }

    /// <summary>
    /// Waits for background work, with the game's clock nearly still. Disks and other programs need real time, while the seconds of a game that
    /// is not paced pass in an instant.
    /// </summary>
    private bool HoldsAfterWork(Func<bool> condition)
    {
        long start = Stopwatch.GetTimestamp();
        for (int idleFrames = 0; !_isRealTime && idleFrames < 5 && Stopwatch.GetElapsedTime(start) < BackgroundWorkTimeout; idleFrames++)
        {
            if (Host.HasWork)
                idleFrames = 0;
            Thread.Sleep(1);
            Host.StepFrame(1e-6f);
            if (condition())
                return true;
        }

        return false;
    }

    private static int FramesIn(float seconds) => (int)MathF.Round(seconds * FramesPerSecond);

    /// <summary>Runs one frame. Returns its length in frames of the usual length.</summary>
    private double StepFrame()
    {
        double length = 1.0 / FramesPerSecond;
        if (_isRealTime)
        {
            double early = _lastFrame + length - Host.RealNow;
            if (early > 0)
                Thread.Sleep(TimeSpan.FromSeconds(early));
            length = Host.RealNow - _lastFrame;
            _lastFrame += length;
        }

        Host.StepFrame((float)length);
        return length * FramesPerSecond;
    }

    private void Collect(LogEntry entry)
    {
        if (entry.Level != LogLevel.Error)
            return;

        lock (_errors)
            _errors.Add(entry.Message);
    }
}
