namespace Vantrel.Protocol;

/// <summary>Keeps content from filling the player's disk.</summary>
public static class PlayerDisk
{
    /// <summary>Bytes to leave for settings, saved games and everything else that the player needs.</summary>
    private const long ToLeave = 64 << 20;

    public static bool Fits(string folder, long bytes)
    {
        try
        {
            return new DriveInfo(Path.GetFullPath(folder)).AvailableFreeSpace > bytes + ToLeave;
        }
        catch (Exception e) when (e is IOException or ArgumentException)
        {
            return true;   // the free space of a network share is unknown
        }
    }
}
