using System.Collections.Concurrent;

namespace GServerSharedLibs.Message;

/// <summary>A packed envelope for the link's thread.</summary>
public readonly record struct ThreadSafeMessage(ArraySegment<byte> Buffer, KcpChannel Channel, bool IsPooledBuffer);

/// <summary>Queue of messages from any thread, for the link's thread to send.</summary>
public sealed class ThreadSafeMessageSender
{
    private readonly ConcurrentQueue<ThreadSafeMessage> _queue = new();

    public void Enqueue(ThreadSafeMessage message) => _queue.Enqueue(message);

    public bool Tick(out ThreadSafeMessage message) => _queue.TryDequeue(out message);
}
