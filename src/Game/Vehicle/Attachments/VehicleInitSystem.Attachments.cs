namespace Vantrel.Core;

// Additional equipment of a vehicle, and the components that manage its visibility.
public sealed partial class VehicleInitSystem
{
    /// <summary>Hides the vehicle's interior or exterior, as the player's view requires.</summary>
    public VehicleViewPresentationAttachment? ViewPresentation { get; private set; }

    public override void ApplyPlayerViewPresentation(PlayerViewPresentationState state) => ViewPresentation?.Apply(state);
    public override void ResetPlayerViewPresentation() => ViewPresentation?.Reset();

    public GunMarkComponent GetOrCreateGunMarkComponent() =>
        TryGetGameComponent(out GunMarkComponent? known) ? known : Entity!.Add<GunMarkComponent, GunMarkComponentConfig>(new(this));

    /// <summary>Adds the attachments and their managing components. The order matters: some components look for earlier ones.</summary>
    private void RegisterAttachments()
    {
        foreach (VehicleAttachmentMonoComponent mount in referenceManager!.attachments)
        {
            if (mount.Exists() && mount.Initialize(this) is { } attachment)
                vehicleComponents.attachments.Add(attachment);
        }

        AddAttachment<VehicleHatchManagementAttachment>();
        AddAttachment<VehicleExteriorManagementAttachment>();
        AddAttachment<VehicleCrewAttachment>();
        AddAttachment<VehicleInteriorManagementAttachment>();
        ViewPresentation = AddAttachment<VehicleViewPresentationAttachment>();
        AddAttachment<VehicleLightManagementAttachment>();
        if (GarageManager.Instance.inGarage.Get())
            return;

        AddAttachment<PlayerTracesAttachment>();
        if (!IsLocalPlayer())
            AddAttachment<VehicleDynamicVisibleManageAttachment>();
    }

    private T AddAttachment<T>() where T : GameComponent<VehicleAttachmentConfig>, new() => Entity!.Add<T, VehicleAttachmentConfig>(new() { Vehicle = this });
}
