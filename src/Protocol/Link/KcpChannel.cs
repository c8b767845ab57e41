namespace Vantrel.Protocol;

public enum KcpChannel : byte
{
    /// <summary>Delivers messages in order, and retransmits them until they have arrived.</summary>
    Reliable = 1,

    /// <summary>Sends each message at once, and only once. For frequent messages whose loss does little harm.</summary>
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
