namespace Vantrel.Server;

/// <summary>The section <c>Chat</c> of the settings.</summary>
public sealed class ChatSettings
{
    public TimeSpan PingInterval { get; set; } = TimeSpan.FromSeconds(25);
    public TimeSpan PingTimeout { get; set; } = TimeSpan.FromSeconds(20);

    /// <summary>Until a new connection has to show its token.</summary>
    public TimeSpan LoginTime { get; set; } = TimeSpan.FromSeconds(10);

    /// <summary>In bytes.</summary>
    public int LongestMessage { get; set; } = 64 << 10;

    /// <summary>Messages that wait for a game that reads slowly.</summary>
    public int LongestQueue { get; set; } = 256;

    /// <summary>Open at once for one account. The oldest ends for one more.</summary>
    public int SocketsPerAccount { get; set; } = 3;

    /// <summary>Requests of one account.</summary>
    public int RequestsPerTenSeconds { get; set; } = 50;

    /// <summary>Lines of each chat that are kept, the newest.</summary>
    public int Lines { get; set; } = 2000;
}
