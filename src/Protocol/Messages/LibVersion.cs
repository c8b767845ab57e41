namespace GServerSharedLibs.Lib;

/// <summary>What both ends of a link must agree on.</summary>
public static class LibVersion
{
    public const int ServerBuildVersion = 1;
    public const int LobbyVersion = 9;
    public const int LobbyMinVersion = 9;
    public const int BattleVersion = 21;
    public const int BattleMinVersion = 12;
    public const int AuthVersion = 1;
}

/// <summary>For whoever looks for a fault on a link; all are off.</summary>
public static class NetworkConfigConst
{
    /// <summary>Logs the number of every message.</summary>
    public static bool IsLogPackages { get; set; }

    /// <summary>Switches <see cref="Message.MessageStats"/> on.</summary>
    public static bool IsStats { get; set; }

    /// <summary>Logs the length of every message. Its content may hold what nobody else should read.</summary>
    public static bool IsMonitorTraffic { get; set; }
}
