using Vantrel.Core;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>A dot at the garage's way to the workshop, for as long as packages arrive.</summary>
public sealed class NetWorkshopRedDotComponent : GarageXmlComponent, IQuarterTickable
{
    public override void OnActivate() => Refresh();

    public void QuarterTick(float interval) => Refresh();

    private void Refresh() => view.ModHubDot.IsVisible = WorkshopService.Registered?.HttpDownloadMgr.Count(WorkshopDownloadState.Downloading) > 0;
}
