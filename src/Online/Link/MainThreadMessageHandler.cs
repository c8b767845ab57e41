using System.Collections.Concurrent;
using System.Diagnostics;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message;

namespace Frontend.Runtime.Message;

/// <summary>A message that waits for the next frame. The payload is null if it could not be parsed.</summary>
public readonly record struct MainThreadMessage(int ConnectionId, uint MessageID, object? Payload);

/// <summary>
/// Parses messages on the connection's thread, and handles them on the main thread, for a limited time in each frame.
/// </summary>
public abstract class MainThreadMessageHandler : AbstractMessageHandler
{
    private readonly ConcurrentQueue<MainThreadMessage> _mainThreadMessages = new();

    /// <summary>Time limit per frame, in seconds. The remaining messages wait for the next frame.</summary>
    protected virtual double MaxTickSeconds => 0.005;

    public virtual void TickOnMainThread()
    {
        long start = Stopwatch.GetTimestamp();
        while (true)
        {
            double passed = Stopwatch.GetElapsedTime(start).TotalSeconds;
            if (!_mainThreadMessages.TryDequeue(out MainThreadMessage message))
                return;

            Handle(message);
            if (passed <= MaxTickSeconds)
                continue;

            GameLog.Info(LogModule.Network, $"Too much message in one frame. Skip this frame! Cost Time: {passed}");
            return;
        }
    }

    /// <summary>Drops the queue, so that messages of an ended connection do not reach the next one.</summary>
    public void ClearMessages() => _mainThreadMessages.Clear();

    protected override bool IsCheckPackageSize() => false;

    protected override void HandleMessage(int connectionId, IMessagePayload payload) =>
        _mainThreadMessages.Enqueue(new MainThreadMessage(connectionId, payload.MessageType, UnpackMessageBodyOnThread(payload)));

    /// <summary>Parses the payload. Null if that fails. Runs on the connection's thread.</summary>
    protected abstract object? UnpackMessageBodyOnThread(IMessagePayload payload);

    protected abstract void HandleMessageOnMainThread(int connectionId, uint messageId, object message);

    private void Handle(MainThreadMessage message)
    {
        if (message.Payload is null)
        {
            IService<LogService>.Instance.Error($"A payload is not unpacked correctly {message.MessageID}. It might be sent from unreliable channel or not handle in pack message function.");
            return;
        }

        try
        {
            HandleMessageOnMainThread(message.ConnectionId, message.MessageID, message.Payload);
        }
        catch (Exception e)
        {
            IService<LogService>.Instance.Error($"Failed to package on main thread because {e.Message} at {e.StackTrace}");
        }
    }
}
