namespace Vantrel.Protocol;

/// <summary>Default ports of the server. Those of lobby and workshop are left out of the addresses that players give to their friends.</summary>
public static class DefaultPorts
{
    public const int Lobby = 9001, Workshop = 10910, Web = 10911;
}
