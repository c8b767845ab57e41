/*
 * Swings a vane between two poses as the vehicle starts and stops swimming. Pack turns the two
 * angles into pose objects beside the vane, which Initialize requires. The component stows the
 * vane on activation and deactivation; in between, a change of the swimming state enables Update,
 * which turns the vane and switches itself off on arrival.
 */
namespace Vantrel.Core;

/// <summary>The trim vane on the bow of an amphibious vehicle, which is raised while it swims.</summary>
[StoredName("VehicleWaveShieldAttachment")]
public sealed class VehicleWaveShieldAttachment : UniversalVehicleAttachment
{
    public Transform? waveShieldTransform;

    /// <summary>Angles when stowed and raised: degrees about the vane's X axis, from its pose in the model.</summary>
    public float defaultAngle, activateAngle;

    /// <summary>Degrees a second.</summary>
    public float angleSpeed = 30;

    /// <summary>The poses when stowed and raised.</summary>
    public Transform? defaultTrans, activateTrans;

    public override string GetPackageName() => "com.Velmora.WaveShield";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        if (waveShieldTransform is null || defaultTrans is null || activateTrans is null)
            throw new InvalidOperationException("its shield or one of the shield's poses is missing");
        owner.Entity!.Add<VehicleWaveShieldAttachmentComponent, VehicleWaveShieldAttachmentComponentConfig>(new(this, owner));
    }

    public override void Pack()
    {
        base.Pack();
        if (waveShieldTransform is { } shield)
            (defaultTrans, activateTrans) = (Pose("DefaultAngle", defaultAngle), Pose("ActivateAngle", activateAngle));

        Transform Pose(string name, float angle)
        {
            // The pose is a sibling of the vane, so it follows the vehicle but not the vane's own
            // movement.
            Transform pose = Scene.Create(name, shield.Parent).Transform;
            pose.SetPose(shield.Position, shield.Rotation * Turn.Euler(angle, 0, 0));
            return pose;
        }
    }
}

public readonly record struct VehicleWaveShieldAttachmentComponentConfig(VehicleWaveShieldAttachment Data, VehicleInitSystem Vehicle);

public sealed class VehicleWaveShieldAttachmentComponent : GameComponent<VehicleWaveShieldAttachmentComponentConfig>, IUpdatable
{
    private const float SettledAngle = 0.01f;

    private Transform Shield => Config.Data.waveShieldTransform!;
    /// <summary>
    /// Null without a multiInputWrapper, which Update treats as not swimming.
    /// </summary>
    private PropValue<bool>? Swimming => Config.Vehicle.vehicleComponents.multiInputWrapper?.isShipControllerActive;

    public override void OnActivate()
    {
        base.OnActivate();
        Stow();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // Both directions need only this: Update reads the state itself and picks the pose.
        Listen(Swimming, (_, _) => SetEnabled(true));
    }

    public void Update(float dt)
    {
        // Read anew in each update, since it is a world rotation and changes as the vehicle turns.
        Quaternion target = (Swimming?.Get() == true ? Config.Data.activateTrans : Config.Data.defaultTrans)!.Rotation;
        // A quaternion and its negative are the same rotation, so the sign is dropped to measure
        // the shorter way.
        float near = MathF.Abs(Quaternion.Dot(Shield.Rotation, target));
        // The angle is twice the arc cosine: a dot product of 0.7071 gives 90 degrees. Values
        // above 0.999999, less than about 0.17 degrees apart, count as arrived, which also keeps a
        // product rounded above 1 from making Acos return NaN.
        float left = near > 0.999999f ? 0 : 2 * MathF.Acos(near) * Turn.ToDegrees, step = Config.Data.angleSpeed * dt;
        // With 90 degrees left and a step of 3, Slerp goes 1/30 of the way. The first case also
        // avoids a division by zero when nothing is left.
        Shield.Rotation = left <= step ? target : Quaternion.Slerp(Shield.Rotation, target, step / left);
        if (left - step <= SettledAngle)
            SetEnabled(false);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Stow();
    }

    private void Stow()
    {
        // On deactivation the vane may already be gone. Unlike Update, this restores the position
        // as well.
        if (!Shield.Object.IsGone && Config.Data.defaultTrans is { } stowed)
            Shield.SetPose(stowed.Position, stowed.Rotation);
    }
}
