using System.Collections.Concurrent;
using System.Diagnostics;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message;

namespace Frontend.Runtime.Message;

/// <summary>A message that waits for the next frame. Without a payload it could not be read.</summary>
public readonly record struct MainThreadMessage(int ConnectionId, uint MessageID, object? Payload);

/// <summary>Reads messages on the thread of their link, and handles them between frames, a few milliseconds' worth in each.</summary>
public abstract class MainThreadMessageHandler : AbstractMessageHandler
{
    private readonly ConcurrentQueue<MainThreadMessage> _mainThreadMessages = new();

    /// <summary>In seconds. What is left waits for the next frame.</summary>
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

    /// <summary>What is left of a connection that has ended must not reach the next one.</summary>
    public void ClearMessages() => _mainThreadMessages.Clear();

    protected override bool IsCheckPackageSize() => false;

    protected override void HandleMessage(int connectionId, IMessagePayload payload) =>
        _mainThreadMessages.Enqueue(new MainThreadMessage(connectionId, payload.MessageType, UnpackMessageBodyOnThread(payload)));

    /// <summary>The record in the payload, or null. Runs on the link's thread.</summary>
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
