namespace Vantrel.Core;

/// <summary>The triggers of a touch screen: one for each thumb, and one for the other guns. A tap shorter than a frame counts too.</summary>
public sealed class TankUIMobileFireComponent : TankUIComponent, IUpdatable
{
    private bool _wasMainTapped, _wasSubTapped;

    public override void AddListeners()
    {
        base.AddListeners();
        view.fire01.OnPressUI += (_, isPressed) => _wasMainTapped |= isPressed;
        view.fire02.OnPressUI += (_, isPressed) => _wasMainTapped |= isPressed;
        view.multiFire.OnPressUI += (_, isPressed) => _wasSubTapped |= isPressed;
        OnZoom(_ => RefreshButtons());
        OnGunsChanged(RefreshButtons);
        RefreshButtons();
    }

    public void Update(float dt)
    {
        if (_wasMainTapped || view.fire01.IsPressed || view.fire02.IsPressed)
            controller?.TryMainFire();
        if (_wasSubTapped || view.multiFire.IsPressed)
            controller?.TrySubsFire();
        _wasMainTapped = _wasSubTapped = false;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _wasMainTapped = _wasSubTapped = false;
    }

    private void RefreshButtons()
    {
        view.fire01.IsVisible = view.fire02.IsVisible = controller?.CanUserControlGun() ?? false;
        view.multiFire.IsVisible = view.fire01.IsVisible && Parts.tankfireList.Count > 1;
    }
}
