namespace Vantrel.Core;

/// <summary>Lets the outside of a vehicle vanish while its player looks along the gun.</summary>
public sealed class VehicleViewPresentationAttachment : GameComponent<VehicleAttachmentConfig>
{
    private VehicleExteriorManagementAttachment? _exteriorManagement;

    /// <summary>What holds now.</summary>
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

        State = state;
    }

    public void Reset() => Apply(PlayerViewPresentationState.Default);

    public override void OnActivate()
    {
        base.OnActivate();
        _exteriorManagement = Entity.Get<VehicleExteriorManagementAttachment>();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Reset();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        State = PlayerViewPresentationState.Default;
        _exteriorManagement = null;
    }
}
