/*
 * Detonates a vehicle's charge at most once per use, either on a direct call to Explode or when
 * the vehicle's destruction is reported. Both ways meet in the isExploded flag, which only
 * recycling clears. Initialization must come first, because the bullet's identifier is built from
 * the vehicle and index that it hands to the base class.
 */
using Vantrel.Core.Utils;

namespace Vantrel.Core;

public struct VehicleSelfExplosionConfig
{
    public BaseInitSystem? initSystem;
    public long fireIndex;
    public VehicleSelfExplosionParameter? explosionParam;
    public Transform? explosionPoint;
}

/// <summary>A charge with which a vehicle can explode. It is implemented as a weapon, so that its damage is credited like a shot.</summary>
public sealed class VehicleSelfExplosionFireSystem : BaseFireSystem<VehicleSelfExplosionConfig>
{
    public bool isExploded { get; private set; }

    /// <summary>
    /// The charge is the sole ammunition, so other indices give null.
    /// </summary>
    public override BulletData? GetBulletAtIndex(int index) => index == 0 ? Config.explosionParam?.explosionData : null;

    public override Transform? GetFFPoint() => Config.explosionPoint;

    /// <summary>Explodes the charge, unless it has already exploded. Returns whether it has exploded now.</summary>
    public bool Explode()
    {
        // A missing charge or point returns false before the flag is set, so a later call can
        // still explode.
        if (isExploded || GetBulletAtIndex(0) is not { } charge || GetFFPoint() is not { } point)
            return false;

        // Set before the damage is dealt: if the blast destroys this very vehicle, the nested call
        // from HandleVehicleDestroyed ends at the check above.
        isExploded = true;
        charge.AsyncProcessSplashHitContext(new HitContext
        {
            BulletUid = BulletUIDUtil.EncodeUID(baseInitSystem!.GetIndex(), GetIndex(), 0, 0),
            ShellVelocity = 0,
            Distance = 0,
            BulletDir = Vector3.UnitY,
            HitPoint = point.Position,
            BulletData = charge,
            FireOwner = this
        });

        if (charge.bulletVFX is { } look)
            PoolManager.CreateObject(look.hitArmor, point.Position, Turn.Angles(Turn.Look(point.Forward)));
        return true;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(baseInitSystem!.OnVehicleDestroyed, HandleVehicleDestroyed);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        // Without this, a reused component would refuse to explode.
        isExploded = false;
    }

    protected override void OnInit()
    {
        base.OnInit();
        SetInitSystem(Config.initSystem);
        SetIndex(Config.fireIndex);
    }

    private void HandleVehicleDestroyed()
    {
        // A vehicle that spawns as a wreck must not blow up on arrival.
        if (Config.explosionParam!.canTriggerOnExplode && !baseInitSystem!.IsSpawnedAsWreck)
            Explode();
    }
}
