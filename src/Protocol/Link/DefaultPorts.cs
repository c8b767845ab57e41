namespace Vantrel.Protocol;

/// <summary>Where a server listens if its operator chooses nothing else. Addresses for friends leave these out.</summary>
public static class DefaultPorts
{
    public const int Lobby = 9001, Workshop = 10910, Web = 10911;
}
