#pragma warning disable RS0030 // Whoever paces the game has no frames to wait for.
using System.Diagnostics;
using System.Runtime.CompilerServices;

namespace Vantrel.Core;

/// <summary>
/// The game without a window and sound card, as fast as the machine allows. Two runs with one seed are equal, unless they speak with the
/// world outside. Managers are process-wide, so there is one game at a time.
/// </summary>
public sealed class HeadlessGame : IDisposable
{
    private const int FramesPerSecond = 50;
    private const double MaxFrameCost = 2;   // frames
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

    /// <summary>Raised before each start, so that tests can clear away what the game before has stored.</summary>
    internal static event Action? Starting;

    public SceneHost Host { get; }

    /// <summary>To give it a notch, another size or too little memory.</summary>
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

    /// <summary>Starts the whole game and passes by the start screen. It returns when the entry scene stands and content is on its way.</summary>
    /// <param name="seed">Of the random numbers that the game rules draw from.</param>
    /// <param name="device">Lets its cameras draw, without the interface.</param>
    /// <param name="isPaced">Time passes as on the wall, for games that speak with servers and with each other.</param>
    public static HeadlessGame Start(ulong seed, Edition? edition = null, GraphicsDevice? device = null, bool isPaced = false)
    {
        HeadlessGame game = StartAsPlayer(seed, edition, device, isPaced);
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOGIN_PANEL);
        return game;
    }

    /// <summary>Starts the whole game as a player does. It returns when the start screen waits for a click.</summary>
    /// <param name="seed">Of the random numbers that the game rules draw from.</param>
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

    /// <summary>Starts with a scene of one's own instead, without the game's managers.</summary>
    /// <param name="seed">Of the random numbers that the game rules draw from.</param>
    /// <param name="build">Puts the first objects into the scene.</param>
    /// <param name="isPaced">As for <see cref="Start(ulong, Edition?, GraphicsDevice?, bool)"/>.</param>
    public static HeadlessGame Start(ulong seed, Action build, bool isPaced = false) => Start(seed, isPaced, _ =>
    {
        GameStart.Prepare();
        build();
    });

    /// <summary>Lets some seconds of game time pass, at normal speed.</summary>
    public void Run(float seconds)
    {
        double frames = FramesIn(seconds);
        while (frames > 0)
            frames -= StepFrame();
    }

    /// <summary>Runs until the condition holds, and fails if it does not come true in time.</summary>
    public void RunUntil(Func<bool> condition, float atMostSeconds, [CallerArgumentExpression(nameof(condition))] string what = "")
    {
        // A busy machine gives a paced game few frames, and is as slow with all that it waits for: a long one counts as little more than one.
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
    /// Disks and other programs need real time, while a game that is not paced spends its seconds in a moment. So it waits for them, with its
    /// clock nearly still.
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

    /// <summary>Tells how many frames of the usual length have passed.</summary>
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
