namespace Vantrel.Core;

/// <summary>Sends a bot to a capture zone.</summary>
public sealed class CaptureZoneTask : IRecyable
{
    /// <summary>The zone's id; 0 for none.</summary>
    public int ZoneId;

    /// <summary>How urgent it is, from 0 to 1.</summary>
    public float Weight;

    public void OnRecycled()
    {
        ZoneId = 0;
        Weight = 0;
    }
}
