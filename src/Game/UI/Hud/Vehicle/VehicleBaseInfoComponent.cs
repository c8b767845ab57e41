namespace Vantrel.Core;

/// <summary>Names the package of a modded vehicle and its author, once.</summary>
public sealed class VehicleBaseInfoComponent : VehicleBaseComponent
{
    public override void OnActivate()
    {
        if (!Vehicle.IsAuthorShown && Vehicle.VehicleInfo?.GetLoadedBundleInfo() is { } package && !package.IsEmpty())
            InformationUtil.SendCenterInformation(package.GetDisplayName());
        Vehicle.IsAuthorShown = true;
    }
}
