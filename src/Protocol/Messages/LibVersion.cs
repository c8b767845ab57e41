namespace GServerSharedLibs.Lib;

/// <summary>
/// Protocol versions. Servers refuse games that are older than the minimum, and the lobby refuses battle servers of another battle version.
/// </summary>
public static class LibVersion
{
    public const int ServerBuildVersion = 1;
    public const int LobbyVersion = 9;
    public const int LobbyMinVersion = 9;
    public const int BattleVersion = 21;
    public const int BattleMinVersion = 12;
    public const int AuthVersion = 1;
}

/// <summary>Switches for debugging a link; all are off.</summary>
public static class NetworkConfigConst
{
    /// <summary>Whether to log the IDs of messages.</summary>
    public static bool IsLogPackages { get; set; }

    /// <summary>Whether <see cref="Message.MessageStats"/> is on.</summary>
    public static bool IsStats { get; set; }

    /// <summary>Whether to log the lengths of messages. Their content may be private.</summary>
    public static bool IsMonitorTraffic { get; set; }
}
