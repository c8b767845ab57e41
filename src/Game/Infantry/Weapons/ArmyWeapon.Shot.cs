namespace Vantrel.Core.FPS;

// Firing. Rays only determine the direction; the bullet does the damage.
public sealed partial class ArmyWeapon
{
    /// <summary>In metres, for bullets without a range of their own.</summary>
    private const float DefaultRange = 500;

    /// <summary>Shots within this multiple of the weapon's interval belong to one burst.</summary>
    private const float ContinuousUseWindow = 1.5f;

    /// <summary>Maximum angle between the barrel and a bot's bullet, whatever it aims at. A player's bullet flies to the crosshair.</summary>
    private const float MaxCorrectionDegrees = 25;
    private const int MaxHits = 32;
    private const int SightMask = SceneLayers.NonWaterEnvironmentMasks | RayUtil.ArmourMask;

    private static readonly AnimatorProperty FireTrigger = AnimatorProperty.Id(ArmyAnimationController.PARAM_FIRE);

    /// <summary>Time from which the interval to the next shot counts. Kept when the weapon is put away: changing weapons must not shorten it.</summary>
    private double _lastFireTime = double.NegativeInfinity;

    public Vector3 lastHitscanDirection { get; private set; }

    internal float SinceLastShot => (float)(GameTime.Exact - _lastFireTime);
    internal bool IsCool => SinceLastShot >= Numbers.coolDown;

    /// <param name="isBurst">Whether the shot follows the previous one at the weapon's full rate.</param>
    internal void ExecuteShot(bool isBurst)
    {
        ContinuouslyUsedTimes = isBurst || SinceLastShot < ContinuousUseWindow * Numbers.coolDown ? ContinuouslyUsedTimes + 1 : 1;
        _lastFireTime = GameTime.Exact - BaseReloadPlugin.GetExcessTime(SinceLastShot, Numbers.coolDown);
        ModifyBulletCount(-1);
        weaponAnimator.SetTrigger(FireTrigger);

        // Soldiers move in every frame, but without this, rays would find them where they were at the last physics step.
        Physics.SyncTransforms();
        lastHitscanDirection = DoHitscan();
        ShowFlash();
        FireOneRound(createBullet: true);

        Player.UseContinuously.Try();
        OnFired.Invoke(this, GetIndex());
        if (weaponData.fpRecoilData?.fpCameraRecoil is { } recoil)
            OnRecoilImpulse?.Invoke(recoil.ShootForce, Player.Aim.Active ? recoil.AimMultiplier : 1);
    }

    /// <summary>0, since the direction found by the rays includes the spread already.</summary>
    protected override float GetEffectiveDispersion() => 0;

    protected override Quaternion GetCalculatedFireRotation(Quaternion originalFireRot)
    {
        Vector3 barrel = Vector3.Transform(Vector3.UnitZ, originalFireRot);
        float angle = Turn.Between(barrel, lastHitscanDirection);
        return lastHitscanDirection == Vector3.Zero ? originalFireRot
            : playerCamera is not null || angle <= MaxCorrectionDegrees ? Turn.Look(lastHitscanDirection)
            : Turn.About(Vector3.Cross(barrel, lastHitscanDirection), MaxCorrectionDegrees) * originalFireRot;
    }

    /// <summary>
    /// A barrel may stick through a wall, so the bullet's path begins at the soldier's chest. If nothing is in between, a rifle's
    /// begins at the muzzle: its first sweep then hits near targets at once, and not one step later, when they have moved on.
    /// </summary>
    protected override Vector3 GetSweepStart(Vector3 firePos)
    {
        Vector3 chest = baseInitSystem!.GetPlayerPosition();
        return Numbers.bulletData is IDamageDistance && !Physics.Linecast(chest, firePos, SceneLayers.NonWaterEnvironmentMasks) ? firePos : chest;
    }

    /// <summary>The present spread, in degrees to each side.</summary>
    private float GetSpread()
    {
        float gait = Player.Jump.Active ? Numbers.JumpSpreadFactor :
            Player.Run.Active ? Numbers.RunSpreadFactor :
            Player.Crouch.Active ? Numbers.CrouchSpreadFactor :
            Player.Walk.Active ? Numbers.WalkSpreadFactor : 1;
        return Numbers.SpreadOverTime.Evaluate((float)ContinuouslyUsedTimes / Numbers.clipMaxBulletCount) * gait * (Player.Aim.Active ? Numbers.AimSpreadFactor : 1);
    }

    /// <summary>Finds the direction in which the bullet leaves the muzzle, by rays from the camera or, for a bot, from the weapon.</summary>
    private Vector3 DoHitscan()
    {
        float spread = GetSpread();
        Transform eye = playerCamera?.Transform ?? weaponModel.Transform;
        Vector3 direction = Vector3.Transform(Vector3.UnitZ, eye.Rotation * Turn.Euler(Rand.Game.Range(-spread, spread), Rand.Game.Range(-spread, spread), 0));

        // Start the ray level with the muzzle: objects between the camera and the muzzle are behind the soldier.
        Vector3 muzzle = fireEffectPoint!.Position;
        Vector3 from = eye.Position + direction * MathF.Max(0, Vector3.Dot(muzzle - eye.Position, direction));
        float range = (Numbers.bulletData as IDamageDistance)?.GetDamageDistance() ?? DefaultRange;
        return VectorMath.NormalizeOrZero(from + direction * DistanceToFirstHit(from, direction, range) - muzzle);
    }

    /// <summary>Distance at which ground, a wall, armour or another soldier stops the ray.</summary>
    private float DistanceToFirstHit(Vector3 from, Vector3 direction, float range)
    {
        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        var boxes = new QueryParameters { LayerMask = SceneLayers.NonWaterEnvironmentMasks | 1 << SceneLayers.HitBoxAABBLayer, HitBackFaces = true, Triggers = TriggerMode.Ignore };
        foreach (RayHit hit in hits[..Physics.RaycastAll(from, direction, hits, range, boxes)])
        {
            if (!VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? box))
                break;
            if (box.vehicle != baseInitSystem)
                box.ToggleHitBox(enable: true, VehicleDetectionComponent.ShotTicks);
        }

        foreach (RayHit hit in hits[..Physics.RaycastAll(from, direction, hits, range, new QueryParameters { LayerMask = SightMask, Triggers = TriggerMode.Ignore })])
        {
            if (BaseArmorMono.GetFromCollider(hit.ColliderId) is not { } piece || piece.CanHit(this))
                return hit.Distance;
        }

        return range;
    }

    private void ShowFlash()
    {
        FPWeaponMiscData looks = weaponData.fpMiscData!;
        Quaternion rotation = Turn.Look(lastHitscanDirection);
        if (PoolManager.CreateObject(looks.MuzzleFlashVFX.vfxName, ffPoint!.ToWorld(looks.MuzzleFlashOffset), Turn.Angles(rotation)) is { } flash)
            (flash.Get<ArmyMuzzleFollow>() ?? flash.Add<ArmyMuzzleFollow>()).SetTarget(ffPoint, looks.MuzzleFlashOffset, Quaternion.Conjugate(ffPoint.Rotation) * rotation);
    }
}
