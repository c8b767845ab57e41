/*
 * Turns the wanted view state into claims on the exterior and interior managers, with this
 * component as their owner. Apply compares the new state with the last one and forwards the
 * differences; Reset does the same towards the default. Both managers are looked up on activation,
 * so they must have been added to the entity before.
 */
namespace Vantrel.Core;

/// <summary>Hides the interior or the exterior of a vehicle, as its player's view requires.</summary>
public sealed class VehicleViewPresentationAttachment : GameComponent<VehicleAttachmentConfig>
{
    private VehicleExteriorManagementAttachment? _exteriorManagement;
    private VehicleInteriorManagementAttachment? _interiorManagement;

    public PlayerViewPresentationState State { get; private set; } = PlayerViewPresentationState.Default;

    public void Apply(PlayerViewPresentationState state)
    {
        if (state.ExteriorVisible != State.ExteriorVisible)
        {
            if (state.ExteriorVisible)
                _exteriorManagement?.RemoveHideObject(this);
            else
                _exteriorManagement?.AddHideObject(this);
        }

        if (state.InteriorAllowed != State.InteriorAllowed)
        {
            if (state.InteriorAllowed)
                _interiorManagement?.RemoveDisableInteriorLock(this);
            else
                _interiorManagement?.AddDisableInteriorLock(this);
        }

        // Stored last, since both comparisons above need the old state.
        State = state;
    }

    public void Reset() => Apply(PlayerViewPresentationState.Default);

    public override void OnActivate()
    {
        base.OnActivate();
        _exteriorManagement = Entity.Get<VehicleExteriorManagementAttachment>();
        _interiorManagement = Entity.Get<VehicleInteriorManagementAttachment>();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        // Goes back to the default while the managers are still referenced; OnRecycled drops them
        // and sets the state without Apply.
        Reset();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        State = PlayerViewPresentationState.Default;
        _exteriorManagement = null;
        _interiorManagement = null;
    }
}
