using System.Runtime.CompilerServices;

namespace Vantrel.Core;

/// <summary>
/// The game without a window and sound card, as fast as the machine allows. Two runs with one seed are equal.
/// Managers are process-wide, so there is one game at a time.
/// </summary>
public sealed class HeadlessGame : IDisposable
{
    private const int FramesPerSecond = 50;

    private readonly List<string> _errors = [];

    private HeadlessGame(ulong seed)
    {
        UiToolkit.Start(() => new GameTheme());
        GameLog.Recorded += Collect;
        Host = new SceneHost(new StepClock()) { Rand = new Rand(seed) };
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
    public static HeadlessGame Start(ulong seed, Edition? edition = null, GraphicsDevice? device = null)
    {
        HeadlessGame game = StartAsPlayer(seed, edition, device);
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOGIN_PANEL);
        return game;
    }

    /// <summary>Starts the whole game as a player does. It returns when the start screen waits for a click.</summary>
    /// <param name="seed">Of the random numbers that the game rules draw from.</param>
    public static HeadlessGame StartAsPlayer(ulong seed, Edition? edition = null, GraphicsDevice? device = null) => Start(seed, game =>
    {
        if (device is not null)
            game.Host.AddService(new RenderPipeline(device));
        GameStart.Boot(edition ?? new Edition());
        game.RunUntil(() => GameRoot.IsValid && UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL), atMostSeconds: 10);
    });

    /// <summary>Starts with a scene of one's own instead, without the game's managers.</summary>
    /// <param name="seed">Of the random numbers that the game rules draw from.</param>
    /// <param name="build">Puts the first objects into the scene.</param>
    public static HeadlessGame Start(ulong seed, Action build) => Start(seed, _ =>
    {
        GameStart.Prepare();
        build();
    });

    /// <summary>Lets some seconds of game time pass, at normal speed.</summary>
    public void Run(float seconds)
    {
        for (int frames = FramesIn(seconds); frames > 0; frames--)
            Host.StepFrame(1f / FramesPerSecond);
    }

    /// <summary>Runs until the condition holds, and fails if it does not come true in time.</summary>
    public void RunUntil(Func<bool> condition, float atMostSeconds, [CallerArgumentExpression(nameof(condition))] string what = "")
    {
        for (int frames = FramesIn(atMostSeconds); !condition(); frames--)
        {
            if (frames <= 0)
                throw new TimeoutException($"After {atMostSeconds} s this is still not so: {what}\n{string.Join('\n', Errors)}".TrimEnd());
            Host.StepFrame(1f / FramesPerSecond);
        }
    }

    public void Dispose()
    {
        Host.Dispose();
        GameDataManager.ForgetEdition();
        GameLog.Recorded -= Collect;
    }

    private static HeadlessGame Start(ulong seed, Action<HeadlessGame> begin)
    {
        Starting?.Invoke();
        var game = new HeadlessGame(seed);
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

    private static int FramesIn(float seconds) => (int)MathF.Round(seconds * FramesPerSecond);

    private void Collect(LogEntry entry)
    {
        if (entry.Level != LogLevel.Error)
            return;

        lock (_errors)
            _errors.Add(entry.Message);
    }
}
