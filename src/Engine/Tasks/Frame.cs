using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// Awaitables for async methods in the game. Pass the token of the object on whose behalf you wait, usually
/// <see cref="SceneObject.Token"/>; cancelled waits end with an <see cref="OperationCanceledException"/>.
/// </summary>
public static class Frame
{
    /// <summary>Waits until the next frame.</summary>
    public static FrameWait Next(CancellationToken token = default) => new(WaitFor.Frame, 0, null, token);

    /// <summary>Waits for some seconds of game time.</summary>
    public static FrameWait Delay(float seconds, CancellationToken token = default) => new(WaitFor.GameTime, seconds, null, token);

    /// <summary>Waits for some seconds of real time, in a pause too.</summary>
    public static FrameWait DelayReal(float seconds, CancellationToken token = default) => new(WaitFor.RealTime, seconds, null, token);

    /// <summary>Waits until the condition holds, which is tested once a frame. If it throws, so does the wait.</summary>
    public static FrameWait Until(Func<bool> condition, CancellationToken token = default) => new(WaitFor.Condition, 0, condition, token);

    /// <summary>Waits until a frame is rendered. Without rendering, until the frame ends.</summary>
    public static FrameWait Drawn(CancellationToken token = default) => new(WaitFor.Picture, 0, null, token);
}

internal enum WaitFor : byte { Frame, GameTime, RealTime, Condition, Picture }

/// <summary>One wait; made by <see cref="Frame"/>, awaited at once. Allocates nothing.</summary>
public readonly struct FrameWait : ICriticalNotifyCompletion
{
    private readonly SceneHost _host;
    private readonly WaitFor _kind;
    private readonly float _seconds;
    private readonly Func<bool>? _condition;
    private readonly CancellationToken _token;

    internal FrameWait(WaitFor kind, float seconds, Func<bool>? condition, CancellationToken token)
    {
        // Look up the host here and not when the wait begins: there, an exception would end the process.
        _host = SceneHost.Current;
        _kind = kind;
        _seconds = seconds;
        _condition = condition;
        _token = token;
    }

    public bool IsCompleted => _token.IsCancellationRequested || _host.HasEnded;

    public FrameWait GetAwaiter() => this;

    public void GetResult()
    {
        _token.ThrowIfCancellationRequested();
        if (_host.HasEnded)
            throw new OperationCanceledException("The game ends.");
        if (_condition is not null)
            _host.WaitFailure?.Throw();
    }

    public void OnCompleted(Action continuation) => _host.Wait(_kind, _seconds, _condition, _token, continuation);
    public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
}
