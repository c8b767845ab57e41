using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Event;

/// <summary>The list of packages has another page.</summary>
public sealed class RefreshWorkshopMainListEvent : IVtrEvent;

/// <summary>A subscription has come, gone or got further.</summary>
public sealed class RefreshWorkshopSubscriptionEvent : IVtrEvent;

public sealed class ShowWorkshopDetailEvent : IVtrEvent
{
    public ModPackageQueryInfo? Info;
}

/// <summary>The workshop is too new for this game.</summary>
public sealed class NetworkWorkshopOldVersionEvent : IVtrEvent;

public sealed class WorkshopUpgradeAvailableEvent : IVtrEvent
{
    public List<ModPackageFileMeta> FileMetas = [];

    // The list belongs to whoever raised the event.
    public override void OnRecycled() => FileMetas = [];
}
