namespace Vantrel.Core;

/// <summary>State of a subscribed package. (There is no 4.)</summary>
public enum WorkshopSubscriptionStage { Unknown = 1, Downloading = 2, Installed = 3, PendingInstall = 5 }

/// <summary>A package that the player has subscribed to or installed.</summary>
public sealed class WorkshopSubscribeInfo
{
    public string guid = "";
    public int version;
    public int platform;
    public string installFolder = "";

    /// <summary>The archive that is waiting to be installed.</summary>
    public string modPackFilePath = "";
    public string packageName = "";

    /// <summary>
    /// Id of the server that the package came from, see <see cref="ServerEntry.Id"/>: only that server may block it or offer newer versions.
    /// Empty for packages that were found on this machine, null if unknown.
    /// </summary>
    [LeftOutIfNull]
    public string? server;

    public WorkshopSubscriptionStage subscriptionStage = WorkshopSubscriptionStage.Unknown;

    public string GetDisplayName() => packageName.Length > 0 ? packageName : guid;
}
