/*
 * Loads an interior's model at most once between two recyclings, when the component is activated
 * or the controller changes and the vehicle qualifies. The model is placed under the attachment
 * and shown according to isVisible, which VehicleInteriorManagementAttachment sets. That class
 * also waits for IsInitialized before it collects the camera slots. Deactivation cancels the
 * current lifetime and destroys the model.
 */
using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.Interface;

namespace Vantrel.Core;

public readonly record struct VehicleInteriorAttachmentComponentConfig(VehicleInteriorAttachment Data, VehicleInitSystem Vehicle);

/// <summary>Loads the model of an interior, only for the vehicle that the local player or the recorder of a replay drives.</summary>
public sealed class VehicleInteriorAttachmentComponent : GameComponent<VehicleInteriorAttachmentComponentConfig>, IPawnControlledComponent
{
    private readonly Lifetime _life = new();
    private VehicleInteriorMonoComponent? _interiorCom;
    /// <summary>
    /// Stays true after a failed load, so a change of controller does not try again; only
    /// OnRecycled clears it.
    /// </summary>
    private bool _isAskedFor;

    public PropValue<bool> isVisible { get; } = new(false);

    /// <summary>Whether no load is in progress, whatever the result of the last one.</summary>
    public bool IsInitialized { get; private set; }

    public bool HasModel => _interiorCom is not null;

    public bool TryGetCameraSlots([NotNullWhen(true)] out VehicleInteriorCameraSlot[]? slots) => (slots = _interiorCom?.cameraSlots) is not null;

    public override void OnActivate()
    {
        base.OnActivate();
        _life.Begin();
        // Set before the check below, so a vehicle that needs no interior keeps nobody waiting. A
        // load that starts there sets it back to false before its first await.
        IsInitialized = true;
        OnControllerChanged();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(isVisible, RefreshVisibility);
    }

    public void OnControllerChanging() { }

    public void OnControllerChanged()
    {
        if (Entity.State == EntityState.Active && !_isAskedFor && (Config.Vehicle.IsLocalPlayer() || Config.Vehicle.IsRecorder))
            AsyncLoadInterior(Config.Data, _life.Token).Forget("Loading an interior");
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        // A load still under way sees its token cancelled and destroys its own model, which
        // _interiorCom does not hold yet.
        _life.End();
        SceneNodeManager.ObjectDestroy(_interiorCom?.Object);
        _interiorCom = null;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        isVisible.Reset();
        IsInitialized = _isAskedFor = false;
    }

    private async Task AsyncLoadInterior(VehicleInteriorAttachment data, CancellationToken token)
    {
        (_isAskedFor, IsInitialized) = (true, false);
        try
        {
            VehicleInteriorMonoComponent? interior = await VehicleInteriorManager.Instance.LoadVehicleInterior(data.interiorGuid);
            // The load itself does not take the token, so its result can arrive after deactivation
            // and is checked here.
            if (token.IsCancellationRequested)
            {
                SceneNodeManager.ObjectDestroy(interior?.Object);
            }
            else if (interior is null)
            {
                GameLog.Error(LogModule.Vehicle, $"Failed to load interior with GUID: {data.interiorGuid}");
            }
            else
            {
                _interiorCom = interior;
                interior.Transform.SetParent(data.interiorTransform ?? data.sceneNode!.Transform, keepWorldPose: false);
                interior.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
                // The model arrives inactive, and isVisible may have changed while there was no
                // model to switch.
                RefreshVisibility(false, isVisible.Get());
            }
        }
        finally
        {
            // Runs after a failure or an exception too, so waiting code goes on. A cancelled load
            // leaves the flag alone, since it may by then belong to a later activation.
            if (!token.IsCancellationRequested)
                IsInitialized = true;
        }
    }

    private void RefreshVisibility(bool wasShown, bool isShown)
    {
        if (_interiorCom.Exists())
            _interiorCom.Object.Active = isShown;
    }
}
