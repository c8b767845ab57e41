using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>The server's end of a connection to a test. Messages are serialized, so the test reads exactly what a client would get.</summary>
internal sealed class ScriptedPeer(string name) : IPeer
{
    private readonly List<WireRecord> _heard = [];

    public string Address => name;
    public bool IsDismissed { get; private set; }
    public bool IsAuthenticated { get; set; }
    public bool IsServer { get; set; }
    public ulong Subnet { get; set; }
    public int SendBacklog { get; set; }

    /// <summary>Messages that have arrived, and were neither taken nor dropped.</summary>
    public IReadOnlyList<WireRecord> Heard => _heard;

    /// <summary>Called for each message, for instance to answer it at once.</summary>
    public Action<WireRecord>? OnHeard { get; set; }

    public void Send(PackedMessage message, KcpChannel channel = KcpChannel.Reliable)
    {
        Assert.False(IsDismissed, $"{name} is told {message.Message.GetType().Name} after a last word");
        WireRecord read = MessageCodec.Unpack(message.Bytes);
        _heard.Add(read);
        OnHeard?.Invoke(read);
    }

    public void CloseGracefully() => IsDismissed = true;

    /// <summary>Takes the next message of this type. All before it are dropped.</summary>
    public T Take<T>() where T : WireRecord
    {
        int index = _heard.FindIndex(static message => message is T);
        Assert.True(index >= 0, $"{name} waits for {typeof(T).Name} and has heard only: {string.Join(", ", _heard.Select(static message => message.GetType().Name))}");
        var found = (T)_heard[index];
        _heard.RemoveRange(0, index + 1);
        return found;
    }

    /// <summary>Takes all messages of this type, and drops the others.</summary>
    public T[] TakeAll<T>() where T : WireRecord
    {
        T[] found = [.. _heard.OfType<T>()];
        _heard.Clear();
        return found;
    }

    public bool Has<T>() where T : WireRecord => _heard.Exists(static message => message is T);
}
