using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// What an async method can wait for in the game. The token is that of whoever the wait is for,
/// usually <see cref="SceneObject.Token"/>; cancelled waits end with an <see cref="OperationCanceledException"/>.
/// </summary>
public static class Frame
{
    /// <summary>Until the next frame.</summary>
    public static FrameWait Next(CancellationToken token = default) => new(WaitFor.Frame, 0, null, token);

    /// <summary>For some seconds of game time.</summary>
    public static FrameWait Delay(float seconds, CancellationToken token = default) => new(WaitFor.GameTime, seconds, null, token);

    /// <summary>For some seconds of real time, in a pause too.</summary>
    public static FrameWait DelayReal(float seconds, CancellationToken token = default) => new(WaitFor.RealTime, seconds, null, token);

    /// <summary>Until the condition holds; it is asked once a frame. If it fails, the wait fails with it.</summary>
    public static FrameWait Until(Func<bool> condition, CancellationToken token = default) => new(WaitFor.Condition, 0, condition, token);

    /// <summary>Until this frame's picture is done. Without a picture, until the frame ends.</summary>
    public static FrameWait Drawn(CancellationToken token = default) => new(WaitFor.Picture, 0, null, token);
}

internal enum WaitFor : byte { Frame, GameTime, RealTime, Condition, Picture }

/// <summary>One wait; made by <see cref="Frame"/>, awaited at once. Costs no memory of its own.</summary>
public readonly struct FrameWait : ICriticalNotifyCompletion
{
    private readonly SceneHost _host;
    private readonly WaitFor _kind;
    private readonly float _seconds;
    private readonly Func<bool>? _condition;
    private readonly CancellationToken _token;

    internal FrameWait(WaitFor kind, float seconds, Func<bool>? condition, CancellationToken token)
    {
        // Asked for here and not when the wait begins: there, an exception would end the process.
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
