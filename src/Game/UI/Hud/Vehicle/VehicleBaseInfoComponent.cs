namespace Vantrel.Core;

/// <summary>Shows the author of a modded vehicle, once.</summary>
public sealed class VehicleBaseInfoComponent : VehicleBaseComponent
{
    public override void OnActivate()
    {
        if (!Vehicle.IsAuthorShown && Vehicle.VehicleInfo?.GetLoadedBundleInfo() is { } package && !package.IsEmpty())
            InformationUtil.SendCenterInformation(package.GetDisplayName());
        Vehicle.IsAuthorShown = true;
    }
}
