namespace Vantrel.Core;

/// <summary>For flying walkers: their fuel, and the climb button on touch screens.</summary>
public sealed class TankUIMechComponet : TankUIComponent, IUpdatable
{
    /// <summary>Null if the vehicle is no walker, or cannot fly.</summary>
    private MechController? _mechController;

    public override void OnActivate()
    {
        base.OnActivate();
        _mechController = VehicleComponents.multiInputWrapper?.GetController<MechController>() is { mechParameter.isFlyable: true } flyer ? flyer : null;
        view.mechFuel.IsVisible = view.burstFire.IsVisible = _mechController is not null;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.burstFire.OnPressUI += (_, isPressed) => _mechController?.UpdateFlyState(isPressed);
    }

    public void Update(float dt)
    {
        if (_mechController is { mechParameter.fuelTime: > 0 } mech)
            view.mechFuel.Value = mech.fuelCharge / mech.mechParameter.fuelTime;
    }
}
