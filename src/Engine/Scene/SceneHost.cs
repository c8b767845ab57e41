using System.Collections.Concurrent;

namespace Vantrel.Engine;

/// <summary>Owns a scene and runs its frames. It belongs to the thread that created it, and its waits resume there.</summary>
public sealed partial class SceneHost : SynchronizationContext, IDisposable
{
    public const float PhysicsStep = 0.04f;
    private const int MaxStepsPerFrame = 8;
    private const double MaxFrameTime = PhysicsStep * MaxStepsPerFrame;
    private const double UncappedRenderInterval = 1.0 / 30;

    [ThreadStatic]
    private static SceneHost? _current;

    private readonly IClock _clock;
    private readonly SynchronizationContext? _contextBefore;
    private readonly SceneHost? _hostBefore;
    private readonly ConcurrentQueue<(SendOrPostCallback Call, object? State)> _posted = new();
    private double _stepAccumulator;
    private double _nextPicture;
    private bool _isInFrame;

    public SceneHost(IClock clock)
    {
        _clock = clock;
        _contextBefore = SynchronizationContext.Current;
        _hostBefore = _current;
        _current = this;
        SetSynchronizationContext(this);
    }

    /// <summary>The host of this thread. Throws on all threads without a scene.</summary>
    public static new SceneHost Current =>
        _current ?? throw new InvalidOperationException(
            "This thread has no scene. Only the thread that runs the game may touch it; others hand their results over through Work.Run.");

    /// <summary>The host of this thread, or null if it has none.</summary>
    public static SceneHost? OnThisThread => _current;

    public double Now { get; private set; }
    public double Delta { get; private set; }
    public double TimeScale { get; set; } = 1;
    public double RealNow => _clock.RealNow;
    public double RealDelta { get; private set; }

    /// <summary>Real time during which game time advanced, at whatever speed.</summary>
    public double Played { get; private set; }

    /// <summary>The real time at which this frame began.</summary>
    public double RealFrameStart { get; private set; }
    public int FrameNumber { get; private set; }

    /// <summary>Random numbers of the game rules.</summary>
    public Rand Rand { get; set; } = new((ulong)Environment.TickCount64);

    /// <summary>Whether time advances only with frames, so that two runs are equal.</summary>
    public bool IsStepped => _clock.IsStepped;

    /// <summary>
    /// Whether frames may go unrendered, and then need not wait for the display. Set it while the player waits for the game anyway: loading
    /// goes through many frames with little to do.
    /// </summary>
    public bool IsUncapped
    {
        get;
        set
        {
            field = value;
            _nextPicture = 0;
        }
    }

    /// <summary>Whether the current frame is rendered; until that is decided, whether the last one was.</summary>
    public bool IsFrameRendered { get; private set; } = true;

    /// <summary>Whether no more frames will come. Waits and work that begin then are cancelled at once.</summary>
    public bool HasEnded { get; private set; }

    /// <summary>Raised once, while everything still works: the last moment to hand data to code that saves it on <see cref="Quitting"/>.</summary>
    public event Action? AboutToQuit;

    /// <summary>Raised once, before the objects are removed.</summary>
    public event Action? Quitting;

    /// <summary>Runs one frame that lasts <paramref name="dt"/> seconds of real time.</summary>
    public void StepFrame(float dt)
    {
        CheckThread();
        if (_isInFrame)
            throw new InvalidOperationException("A frame cannot run inside another one. Await Frame.Next instead.");

        _isInFrame = true;
        try
        {
            RealDelta = dt;
            _clock.Advance(dt);
            RealFrameStart = _clock.RealNow;
            RunFrame(Math.Min(Math.Max(dt, 0) * TimeScale, MaxFrameTime));
        }
        finally
        {
            _isInFrame = false;
        }
    }

    /// <summary>Ends the game: <see cref="AboutToQuit"/>, <see cref="Quitting"/>, then all waits are cancelled, then every object is removed, then the services.</summary>
    public void Dispose()
    {
        if (HasEnded)
            return;

        CheckThread();
        foreach (Action listener in Delegate.EnumerateInvocationList(AboutToQuit))
            Guard("A last word before the end", listener);
        HasEnded = true;
        foreach (Action listener in Delegate.EnumerateInvocationList(Quitting))
            Guard("A last step before the end", listener);

        // Pending work cleans up while the objects that it needs for that are still there.
        EndWaits();
        EndWork();
        RunAllPosted();
        RemoveEverything();
        RunAllPosted();
        foreach (SceneService service in _services.Reverse())
            Guard(service.GetType().Name, service.Dispose);

        _current = _hostBefore;
        SetSynchronizationContext(_contextBefore);
    }

    /// <summary>Queues continuations of plain tasks. Each frame runs the queued ones when it resumes its waits.</summary>
    public override void Post(SendOrPostCallback d, object? state) => _posted.Enqueue((d, state));

    public override void Send(SendOrPostCallback d, object? state)
    {
        if (_current != this)
            throw new NotSupportedException("Other threads post to the scene; they never wait for it.");
        d(state);
    }

    internal void CheckThread()
    {
        if (_current != this)
            throw new InvalidOperationException("The scene is used from another thread than its own.");
    }

    /// <summary>Runs one call whose failure must not stop the others.</summary>
    internal static void Guard(string who, Action call)
    {
        try
        {
            call();
        }
        catch (Exception e)
        {
            EngineLog.Error($"{who} failed: {e.Message}", e);
        }
    }

    private void RunFrame(double gameTime)
    {
        FrameNumber++;
        Delta = gameTime;
        Now += gameTime;
        if (gameTime > 0)
            Played += Math.Min(RealDelta, MaxFrameTime);   // time in which the computer was asleep does not count

        // 1. Events and results from outside since the last frame.
        RunServices(static (s, _) => s.OnEvents(), 0);
        TakeWorkResults();
        RunFirstFrames();

        // 2. Physics catches up with game time, in fixed steps with an accumulator (Fiedler, "Fix Your Timestep!", 2004).
        RunSteps(gameTime);

        // 3. The frame hooks of services and components.
        RunServices(static (s, fraction) => s.OnFrameBegin(fraction), (float)(_stepAccumulator / PhysicsStep));
        RunHooks(_frameHooks, static (c, dt) => c.CallFrame(dt), (float)gameTime);

        // 4. Code that waited for this frame or this moment.
        ResumeWaits();

        // 5. Poses, then everything that follows them: cameras, nameplates.
        RunServices(static (s, dt) => s.OnAnimate(dt), (float)gameTime);
        RunHooks(_lateHooks, static (c, dt) => c.CallLateFrame(dt), (float)gameTime);

        // 6. Destroyed objects are removed.
        DestroyPending();

        // 7. Rendering.
        IsFrameRendered = !IsUncapped || IsStepped || _waitingForPicture.Count > 0 || RealFrameStart >= _nextPicture;
        RunServices(static (s, _) => s.OnRender(), 0);
        if (!IsFrameRendered)
            return;

        _nextPicture = RealFrameStart + UncappedRenderInterval;
        ResumeAll(_waitingForPicture);
    }

    private void RunSteps(double gameTime)
    {
        double frameTime = Now;
        _stepAccumulator += gameTime;
        // Time is summed up in small pieces: a frame of exactly one step must not miss it by a rounding error.
        while (_stepAccumulator >= PhysicsStep - 1e-6)
        {
            _stepAccumulator = Math.Max(0, _stepAccumulator - PhysicsStep);
            Delta = PhysicsStep;
            Now = frameTime - _stepAccumulator;   // each step has a moment of its own, also when a slow frame brings several
            RunServices(static (s, step) => s.OnStepBegin(step), PhysicsStep);
            RunHooks(_stepHooks, static (c, step) => c.CallPhysicsStep(step), PhysicsStep);
            RunServices(static (s, step) => s.OnStep(step), PhysicsStep);
        }

        Delta = gameTime;
        Now = frameTime;
    }
}
