using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Opens and closes all hatches of a vehicle together, and gives crew members in them time to duck.</summary>
public sealed class VehicleHatchManagementAttachment : GameComponent<VehicleAttachmentConfig>
{
    private readonly PropValue<bool> _isHatchOpened = new(true);
    private readonly Lifetime _life = new();

    /// <summary>All hatches of the vehicle. The first one is the commander's.</summary>
    public List<VehicleHatchAttachment> hatches { get; private set; } = [];

    public bool isTransitingHatch { get; private set; }

    /// <summary>Whether the hatches were last told to open; the lids may still be moving.</summary>
    public bool IsHatchOpened => _isHatchOpened.Get();

    public bool HasAnyHatch => hatches.Count > 0;

    private IEnumerable<VehicleHatchAttachmentComponent> Lids => hatches.Select(static hatch => hatch.Component).OfType<VehicleHatchAttachmentComponent>();

    public bool TryGetDefaultHatch([NotNullWhen(true)] out VehicleHatchAttachment? hatch) => (hatch = hatches.FirstOrDefault()) is not null;

    public void SetHatch(bool state)
    {
        if (state == IsHatchOpened)
            return;

        _isHatchOpened.Set(state);
        if (!isTransitingHatch)
            TransitHatchState(_life.Token).Forget("Moving hatches");
    }

    public void ToggleHatch() => SetHatch(!IsHatchOpened);

    /// <summary>Finds the hatches, and sets them to the current state at once.</summary>
    public void RefreshHatches()
    {
        hatches = Config.Vehicle!.vehicleComponents.GetAttachments<VehicleHatchAttachment>();
        foreach (VehicleHatchAttachmentComponent lid in Lids)
            lid.SetHatchState(IsHatchOpened, isForceRefresh: true);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _life.Begin();
        RefreshHatches();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Config.Vehicle!.vehicleComponents.OnAttachmentsChanged, RefreshHatches);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _life.End();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        hatches = [];
        _isHatchOpened.Reset();
        isTransitingHatch = false;
    }

    /// <summary>Moves the hatches to the requested state. A request during the movement is handled afterwards.</summary>
    private async Task TransitHatchState(CancellationToken token)
    {
        isTransitingHatch = true;
        try
        {
            bool target;
            do
            {
                target = IsHatchOpened;
                await Task.WhenAll(Lids.Select(lid => lid.PreHatchChanges(target)));
                token.ThrowIfCancellationRequested();
                foreach (VehicleHatchAttachmentComponent lid in Lids)
                    lid.SetHatchState(target, isForceRefresh: false);
                await Task.WhenAll(Lids.Select(lid => lid.PostHatchChanges(target)));
                token.ThrowIfCancellationRequested();
            }
            while (target != IsHatchOpened);
        }
        finally
        {
            if (!token.IsCancellationRequested)
                isTransitingHatch = false;
        }
    }
}
