using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>Shows the interior of a vehicle instead of its exterior, if the player wants that and nothing forbids it.</summary>
public sealed class VehicleInteriorManagementAttachment : GameComponent<VehicleAttachmentConfig>, IPawnControlledComponent
{
    private readonly ClaimSet _disableInteriorClaims = new();
    private readonly List<VehicleInteriorCameraSlot> _cameraSlots = [];
    private readonly Lifetime _collecting = new();
    private List<VehicleInteriorAttachment> _interiorAttachments = [];

    /// <summary>Whether the player has chosen the interior view.</summary>
    public PropValue<bool> IsInteriorEnabled { get; } = new(false);

    /// <summary>Whether the model of an interior is loaded. It is missing if its package is not installed.</summary>
    public bool HasAnyInterior => _interiorAttachments.Exists(static interior => interior.Component is { HasModel: true });

    public void ToggleInterior() => IsInteriorEnabled.Set(HasAnyInterior && !IsInteriorEnabled.Get());

    /// <summary>Eye positions of the crew; empty until the models of the interiors are loaded.</summary>
    public IReadOnlyList<VehicleInteriorCameraSlot> GetCameraSlots() => _cameraSlots;

    public void AddDisableInteriorLock(object owner)
    {
        if (_disableInteriorClaims.Add(owner))
            RefreshInteriors();
    }

    public void RemoveDisableInteriorLock(object owner)
    {
        if (_disableInteriorClaims.Remove(owner))
            RefreshInteriors();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _interiorAttachments = Config.Vehicle!.vehicleComponents.GetAttachments<VehicleInteriorAttachment>();
        BeginCollecting();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(IsInteriorEnabled, (_, _) => RefreshInteriors());
        Listen(Config.Vehicle!.OnVehicleDestroyed, SwitchOff);
    }

    /// <summary>Switches to the exterior, with which the next player starts.</summary>
    public void OnControllerChanging() => SwitchOff();

    public void OnControllerChanged()
    {
        if (Entity.State == EntityState.Active)
            BeginCollecting();
    }

    /// <summary>Loads the interior's models if they are needed now.</summary>
    public void LoadInteriors()
    {
        _interiorAttachments.ForEach(static interior => interior.Component?.OnControllerChanged());
        OnControllerChanged();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _collecting.End();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        IsInteriorEnabled.Reset();
        _disableInteriorClaims.Reset();
        _cameraSlots.Clear();
        _interiorAttachments = [];
    }

    private void BeginCollecting() => CollectCameraSlots(_collecting.Begin()).Forget("Waiting for interiors");

    private async Task CollectCameraSlots(CancellationToken token)
    {
        while (_interiorAttachments.Exists(static interior => interior.Component is { IsInitialized: false }))
            await Frame.Next(token);

        _cameraSlots.Clear();
        foreach (VehicleInteriorAttachment interior in _interiorAttachments)
        {
            if (interior.Component is { } model && model.TryGetCameraSlots(out VehicleInteriorCameraSlot[]? slots))
                _cameraSlots.AddRange(slots.Where(static slot => slot.transform is not null));
        }

        RefreshInteriors();
    }

    private void SwitchOff() => IsInteriorEnabled.Set(false);

    private void RefreshInteriors()
    {
        bool isShown = IsInteriorEnabled.Get() && HasAnyInterior && !_disableInteriorClaims.isHeld.Get();
        foreach (VehicleInteriorAttachment interior in _interiorAttachments)
            interior.Component?.isVisible.Set(isShown);

        VehicleExteriorManagementAttachment? exterior = Entity.Get<VehicleExteriorManagementAttachment>();
        if (isShown)
            exterior?.AddHideObject(this);
        else
            exterior?.RemoveHideObject(this);
    }
}
