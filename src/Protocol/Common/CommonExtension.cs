/*
 * Turns a region into a short label; unspecified regions and numbers outside the enum also become
 * "OTHER", so it does not throw.
 */
namespace Network.Common;

public static class CommonExtension
{
    /// <summary>Short name, the same in every language.</summary>
    public static string GetDisplayText(this Region region) => region switch
    {
        Region.RegionChina => "CN",
        Region.RegionAsia => "ASIA",
        Region.RegionEurope => "EU",
        Region.RegionAmerica => "NA",
        _ => "OTHER"
    };
}
