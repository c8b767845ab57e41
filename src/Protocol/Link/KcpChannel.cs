namespace Vantrel.Protocol;

public enum KcpChannel : byte
{
    /// <summary>In order, and retransmitted until it has arrived.</summary>
    Reliable = 1,

    /// <summary>Sent at once, and only once. For messages that the next one replaces.</summary>
    Unreliable = 2
}

/// <summary>Why a link failed.</summary>
public enum LinkError : byte
{
    DnsResolve = 0,
    Timeout = 1,
    Congestion = 2,
    InvalidReceive = 3,
    InvalidSend = 4,
    ConnectionClosed = 5,
    Unexpected = 6
}
