namespace Vantrel.Core;

/// <summary>The triggers of a touch screen: one for each thumb, and one for the other guns. A tap shorter than a frame counts too.</summary>
public sealed class TankUIMobileFireComponent : TankUIComponent, IUpdatable
{
    public override void AddListeners()
    {
        base.AddListeners();
        OnZoom(_ => RefreshButtons());
        OnGunsChanged(RefreshButtons);
    }

    public void Update(float dt)
    {
        if (view.fire01.ReadPress() | view.fire02.ReadPress())
            controller?.TryMainFire();
        if (view.multiFire.ReadPress())
            controller?.TrySubsFire();
    }

    private void RefreshButtons()
    {
        view.fire01.IsVisible = view.fire02.IsVisible = controller?.CanUserControlGun() ?? false;
        view.multiFire.IsVisible = view.fire01.IsVisible && VehicleComponents.tankfireList.Count > 1;
    }
}
