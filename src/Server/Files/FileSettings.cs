namespace Vantrel.Server;

/// <summary>The section <c>Files</c> of the settings. All sizes are in megabytes.</summary>
public sealed class FileSettings
{
    /// <summary>Disk quota of one player.</summary>
    public int MostPerPlayer { get; set; } = 4096;

    /// <summary>Upload quota of all players at one address. It can be used up at once, and renews within thirty days.</summary>
    public int MostPerAddress { get; set; } = 8192;

    public int LargestPackage { get; set; } = 2047;

    /// <summary>Quota of all training data for bots, which games send.</summary>
    public int MostTraining { get; set; } = 512;

    /// <summary>Megabytes of disk space that uploads must leave free, so that the database always has room.</summary>
    public int RoomToLeave { get; set; } = 512;
}
