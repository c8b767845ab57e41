namespace Vantrel.Server;

/// <summary>The section <c>Chat</c> of the settings.</summary>
public sealed class ChatSettings
{
    public TimeSpan PingInterval { get; set; } = TimeSpan.FromSeconds(25);
    public TimeSpan PingTimeout { get; set; } = TimeSpan.FromSeconds(20);

    /// <summary>Timeout for the token on a new connection.</summary>
    public TimeSpan LoginTime { get; set; } = TimeSpan.FromSeconds(10);

    /// <summary>In bytes.</summary>
    public int LongestMessage { get; set; } = 64 << 10;

    /// <summary>Length of the send queue, for a game that reads slowly.</summary>
    public int LongestQueue { get; set; } = 256;

    /// <summary>Sockets of one account. One more closes the oldest.</summary>
    public int SocketsPerAccount { get; set; } = 3;

    /// <summary>Rate limit of one account.</summary>
    public int RequestsPerTenSeconds { get; set; } = 50;

    /// <summary>
    /// Number of lines that are kept of each chat. The oldest are deleted first, in a clan those of the member with the most lines.
    /// </summary>
    public int Lines { get; set; } = 2000;
}
