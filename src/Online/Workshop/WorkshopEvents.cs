using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Event;

/// <summary>The list of packages has changed.</summary>
public sealed class RefreshWorkshopMainListEvent : IVtrEvent;

/// <summary>A subscription was added, removed or updated.</summary>
public sealed class RefreshWorkshopSubscriptionEvent : IVtrEvent;

public sealed class ShowWorkshopDetailEvent : IVtrEvent
{
    public ModPackageQueryInfo? Info;
}

/// <summary>The workshop does not support this version of the game.</summary>
public sealed class NetworkWorkshopOldVersionEvent : IVtrEvent;

public sealed class WorkshopUpgradeAvailableEvent : IVtrEvent
{
    public List<ModPackageFileMeta> FileMetas = [];

    // Replace the list, and do not clear it: it belongs to the sender.
    public override void OnRecycled() => FileMetas = [];
}
