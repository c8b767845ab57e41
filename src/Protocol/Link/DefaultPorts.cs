namespace Vantrel.Protocol;

/// <summary>Default ports of the server. Addresses for friends leave them out.</summary>
public static class DefaultPorts
{
    public const int Lobby = 9001, Workshop = 10910, Web = 10911;
}
