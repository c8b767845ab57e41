namespace Vantrel.Core;

/// <summary>Dims the view inside smoke, by the densest cloud around the vehicle.</summary>
public sealed class VehicleBaseSmokeComponent : VehicleBaseComponent, IQuarterTickable
{
    public override void OnActivate() => view.smoke.IsVisible = false;

    public void QuarterTick(float interval)
    {
        view.smoke.IsVisible = Vehicle.IsInSmoke();
        if (Vehicle.IsInSmoke())
            view.smoke.Opacity = Vehicle.SmokeIntensities.Values.Max();
    }
}
