/*
 * Caches the vehicle's GodModeBuff whenever buffs change, so that the frame update only has to
 * turn Duration / MaxDuration into the bar's amount.
 */
namespace Vantrel.Core;

/// <summary>Shows that the vehicle is protected from damage, and for how long.</summary>
public sealed class VehicleBaseGodMode : VehicleBaseComponent, IUpdatable
{
    private GodModeBuff? _godBuff;

    public override void OnActivate() => Refresh();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Vehicle.VehicleBuffContainer?.OnBuffChanged, OnBuffChanged);
    }

    public void Update(float dt)
    {
        if (_godBuff is not null)
            view.godModeProgress.Amount = _godBuff.Duration / _godBuff.MaxDuration;
    }

    private void OnBuffChanged(IBuffCaster buff)
    {
        // The argument only filters by type. Refresh asks the container for the present state, and
        // a null result hides the mark.
        if (buff is GodModeBuff)
            Refresh();
    }

    private void Refresh()
    {
        _godBuff = Vehicle.VehicleBuffContainer?.GetBuff<GodModeBuff>();
        view.godMode.IsVisible = _godBuff is not null;
    }
}
