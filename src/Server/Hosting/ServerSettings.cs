namespace Vantrel.Server;

public enum ServerRole
{
    /// <summary>Lobby, one battle server, workshop link and web pages.</summary>
    All,

    /// <summary>One more battle server, which registers with the lobby of another server.</summary>
    Battle
}

/// <summary>
/// The operator's settings, each by its name: on the command line (<c>--Data DIR</c>), in the environment (<c>Web__Address</c>, but
/// <c>TARNHOLD_DATA</c>, <c>TARNHOLD_ROLE</c> and <c>TARNHOLD_LOBBY</c>) or in <c>appsettings.json</c> of the data folder. Each area has a
/// section of its own beside these.
/// </summary>
public sealed class ServerSettings
{
    public ServerRole Role { get; set; }

    /// <summary>Folder for data that lasts, such as keys and files. Empty for one in the user's profile.</summary>
    public string Data { get; set; } = "";

    /// <summary>Seconds to wait until a command or an ending server has released the data folder.</summary>
    public double DataPatience { get; set; } = 10;

    /// <summary>Connection string of a PostgreSQL database. Empty for a SQLite file in the data folder.</summary>
    public string ConnectionString { get; set; } = "";

    /// <summary>For a further battle server: the lobby with which it registers, HOST or HOST:PORT.</summary>
    public string Lobby { get; set; } = "";
}
