/*
 * The attachment holds the stored settings and adds a component to the vehicle's entity that does
 * the work. Depending on the event type, that component listens either to the shots of one gun,
 * found by its guid, or to the ship controller's active state. Both handlers play the same named
 * clip, and deactivation resets it.
 */
namespace Vantrel.Core;

public enum EVehicleEventType { OnFired = 0, OnShipControllerActivated = 1 }

/// <summary>Plays an animation of the model when a gun fires or the vehicle starts to swim, and in reverse when it stops swimming.</summary>
[StoredName("VehicleAnimationAttachment")]
public sealed class VehicleAnimationAttachment : UniversalVehicleAttachment, IAutoConnectGunGuid
{
    public EVehicleEventType eventType;
    public string animationName = "";
    public AnimationPlayer? animation;
    public string connectGunGuid = "";

    [NotStored] private VehicleAnimationAttachmentComponent? _component;

    public void SetGunGuid(string guid) => connectGunGuid = guid;

    public override string GetPackageName() => "com.Velmora.Animation";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        _component = owner.Entity!.Add<VehicleAnimationAttachmentComponent, VehicleAnimationAttachmentComponentConfig>(new(this, owner));
    }

    public override void Dispose()
    {
        RemoveComponent(ref _component);
        base.Dispose();
    }
}

public readonly record struct VehicleAnimationAttachmentComponentConfig(VehicleAnimationAttachment Data, VehicleInitSystem Vehicle);

public sealed class VehicleAnimationAttachmentComponent : GameComponent<VehicleAnimationAttachmentComponentConfig>
{
    private TankFire? _tankFire;

    private VehicleAnimationAttachment Data => Config.Data;

    /// <summary>
    /// Null for the firing event type or without an input wrapper, which leaves HandleDriveChanged
    /// without a source.
    /// </summary>
    private PropValue<bool>? Swimming =>
        Data.eventType == EVehicleEventType.OnShipControllerActivated ? Config.Vehicle.vehicleComponents.multiInputWrapper?.isShipControllerActive : null;

    public override void OnActivate()
    {
        base.OnActivate();
        // AddListeners reads this field, so the gun must be looked up before it runs. A guid that
        // belongs to another kind of module gives null.
        if (Data is { eventType: EVehicleEventType.OnFired, connectGunGuid.Length: > 0 })
            _tankFire = Config.Vehicle.GetVehicleModuleByGuid(Data.connectGunGuid) as TankFire;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_tankFire?.OnFired, (_, _) => Data.animation?.Play(Data.animationName));
        Listen(Swimming, HandleDriveChanged);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (!Data.animation.Exists())
            return;

        Data.animation.Stop();
        // Leaving the water sets the speed to -1, so speed and time are reset here to let the next
        // use start forwards from the beginning.
        if (Data.animation[Data.animationName] is { } clip)
            (clip.Speed, clip.Time) = (1, 0);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _tankFire = null;
    }

    private void HandleDriveChanged(bool swamBefore, bool swims)
    {
        // A missing player ends up here as well as a missing clip, so both are logged.
        if (Data.animation?[Data.animationName] is not { } clip)
        {
            GameLog.Error(LogModule.Vehicle, $"Failed to find the animation named: {Data.animationName} on {Data.animation?.Name}");
            return;
        }

        // The sign gives the direction: 1 plays the clip forwards on entering the water, -1
        // backwards on leaving it.
        clip.Speed = swims ? 1 : -1;
        Data.animation.Play(Data.animationName);
    }
}
