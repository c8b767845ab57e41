namespace Vantrel.Core;

/// <summary>Says once whose work a vehicle of a package is.</summary>
public sealed class VehicleBaseInfoComponent : VehicleBaseComponent
{
    public override void OnActivate()
    {
        if (!Vehicle.IsAuthorShown && Vehicle.VehicleInfo?.GetLoadedBundleInfo() is { } package && !package.IsEmpty())
            InformationUtil.SendCenterInformation(package.GetDisplayName());
        Vehicle.IsAuthorShown = true;
    }
}
