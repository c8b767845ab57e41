using Vantrel.Core;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>A dot on the garage's workshop button while packages are being downloaded.</summary>
public sealed class NetWorkshopRedDotComponent : GarageXmlComponent, IQuarterTickable
{
    public override void OnActivate() => Refresh();

    public void QuarterTick(float interval) => Refresh();

    private void Refresh() => view.ModHubDot.IsVisible = WorkshopService.Registered?.HttpDownloadMgr.Count(WorkshopDownloadState.Downloading) > 0;
}
