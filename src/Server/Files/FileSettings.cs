namespace Vantrel.Server;

/// <summary>The section <c>Files</c> of the settings. All sizes are in megabytes.</summary>
public sealed class FileSettings
{
    /// <summary>All that one player may keep here.</summary>
    public int MostPerPlayer { get; set; } = 4096;

    /// <summary>What all players at one address may bring at once, and again over thirty days.</summary>
    public int MostPerAddress { get; set; } = 8192;

    public int LargestPackage { get; set; } = 2047;

    /// <summary>All that games send to train bots with.</summary>
    public int MostTraining { get; set; } = 512;

    /// <summary>Room on the disk that uploads leave: the database needs some, too.</summary>
    public int RoomToLeave { get; set; } = 512;
}
