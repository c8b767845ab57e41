/*
 * A shot that passes the muzzle filter stores its projectile id and switches updates on. Update
 * then places the model at the projectile's smoothed pose until the bullet manager no longer finds
 * that id, puts it back in the local pose saved at activation and switches itself off until the
 * next shot.
 */
using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <param name="FirePointIndex">Index of the muzzle whose shots are followed; -1 for any.</param>
public readonly record struct VehicleAmmoVisualFollowBulletConfig(TankFire TankFire, SceneObject VisualModel, Vector3 PositionOffset, int FirePointIndex);

/// <summary>Moves the model of a missile with its projectile, and back to the rail when the projectile is gone.</summary>
public sealed class VehicleAmmoVisualFollowBulletComponent : GameComponent<VehicleAmmoVisualFollowBulletConfig>, IUpdatable
{
    private const long NoBullet = -1;

    private long _bulletUid = NoBullet;
    private Vector3 _originalPosition;
    private Quaternion _originalRotation = Quaternion.Identity;

    private Transform Model => Config.VisualModel.Transform;

    public override void OnActivate()
    {
        base.OnActivate();
        (_originalPosition, _originalRotation) = (Model.LocalPosition, Model.LocalRotation);
        SetEnabled(false);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Config.TankFire.OnBulletFired, HandleBulletFired);
    }

    public void Update(float dt)
    {
        if (BulletManager.Instance.TryGetBulletSmoothedTransform(_bulletUid, out Vector3 position, out Quaternion rotation))
        {
            // The offset is in projectile space, so it is rotated before being added.
            Model.SetPose(position + Vector3.Transform(Config.PositionOffset, rotation), rotation);
            return;
        }

        _bulletUid = NoBullet;
        Model.SetLocalPose(_originalPosition, _originalRotation);
        SetEnabled(false);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_bulletUid, _originalPosition, _originalRotation) = (NoBullet, default, Quaternion.Identity);
    }

    private void HandleBulletFired(BulletFiredInfo shot)
    {
        BulletUIDUtil.DecodeUID(shot.bulletUID, out _, out _, out long fireIndex, out _);
        int muzzles = Config.TankFire.fireTransforms.Count;
        // With 4 muzzles and index 1, shot 5 gives 5 % 4 = 1 and is followed; shot 6 gives 2 and
        // is ignored. Without muzzles the raw index is compared, avoiding division by zero.
        if (Config.FirePointIndex >= 0 && Config.FirePointIndex != (muzzles > 0 ? fireIndex % muzzles : fireIndex))
            return;

        // A newer shot replaces the one being followed.
        _bulletUid = shot.bulletUID;
        SetEnabled(true);
    }
}
