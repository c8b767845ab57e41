namespace Vantrel.Server;

public enum ServerRole
{
    /// <summary>Lobby, one battle server, workshop link and web pages.</summary>
    All,

    /// <summary>One more battle server, which registers with the lobby of another machine.</summary>
    Battle
}

/// <summary>
/// What whoever runs a server may set, each by its name: on the command line (<c>--Data DIR</c>), in the environment (<c>Web__Address</c>, but
/// <c>TARNHOLD_DATA</c>, <c>TARNHOLD_ROLE</c> and <c>TARNHOLD_LOBBY</c>) or in <c>appsettings.json</c> of the data folder. Each area has a section of its own beside these.
/// </summary>
public sealed class ServerSettings
{
    public ServerRole Role { get; set; }

    /// <summary>All that lasts: database, keys, files. Empty for a folder of the user's.</summary>
    public string Data { get; set; } = "";

    /// <summary>How many seconds to wait for a command, or for a server that is ending, until that folder is free.</summary>
    public double DataPatience { get; set; } = 10;

    /// <summary>Of a PostgreSQL database. Empty for a SQLite file in the data folder.</summary>
    public string ConnectionString { get; set; } = "";

    /// <summary>For a further battle server: the lobby with which it registers, HOST or HOST:PORT.</summary>
    public string Lobby { get; set; } = "";
}
