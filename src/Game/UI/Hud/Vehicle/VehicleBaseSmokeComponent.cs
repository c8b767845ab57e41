namespace Vantrel.Core;

/// <summary>Dims the view from inside smoke, as much as the densest cloud around the vehicle does.</summary>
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
