using System.Collections.Concurrent;

namespace GServerSharedLibs.Message;

/// <summary>A packed envelope on its way to the link's thread.</summary>
public readonly record struct ThreadSafeMessage(ArraySegment<byte> Buffer, KcpChannel Channel, bool IsPooledBuffer);

/// <summary>What any thread wants sent, for the link's thread to take.</summary>
public sealed class ThreadSafeMessageSender
{
    private readonly ConcurrentQueue<ThreadSafeMessage> _queue = new();

    public void Enqueue(ThreadSafeMessage message) => _queue.Enqueue(message);

    public bool Tick(out ThreadSafeMessage message) => _queue.TryDequeue(out message);
}
