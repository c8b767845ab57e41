using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.Data;

namespace Vantrel.Core;

// Collisions of a shell.
public partial class BulletComponent
{
    private const int MaxHits = 64;

    /// <summary>Search distance for armour behind a unit's box, and for units around a muzzle, in metres.</summary>
    private const float BoxReach = 50;
    private const float NearMuzzle = 10;

    /// <summary>
    /// Small armour-piercing shells may skip off the ground at a grazing angle;
    /// rifle bullets do not. In degrees from head-on, and millimetres.
    /// </summary>
    private const float GroundSkipAngle = 80;
    private const float GroundSkipCaliberMm = 100;
    private const float GroundSkipChance = 0.6f;

    /// <summary>After this many ricochets the flight of a shell ends, or it could bounce between two plates for its whole lifetime.</summary>
    private const int MaxRicochets = 4;
    private const float SpeedExponentPerRicochet = -0.5f;

    /// <summary>Minimum radius of a shell, in metres: a thinner one could slip between two plates.</summary>
    private const float MinShellRadius = 0.04f;

    /// <summary>
    /// In metres: at the end of a recorded flight, the ground is searched from this far behind the projectile to this far ahead. The
    /// ground may have been deeper in the battle, in a crater.
    /// </summary>
    private const float GroundProbeOffset = 3, GroundTolerance = 0.1f;

    /// <summary>Search radius for the victim of a recorded hit, in metres: a fast replay may show the unit this far away.</summary>
    private const float NearVictim = 30;

    private static readonly Collider[] Boxes = new Collider[MaxHits];

    /// <summary>
    /// Hits units so close that the muzzle lies inside their box: a ray from there finds only its far side. Call after
    /// <see cref="Initialize"/>, if the shell still flies.
    /// </summary>
    public virtual void Execute()
    {
        if (!IsInitialized || IsPoseDriven)
            return;

        int count = Physics.OverlapSphere(P0, NearMuzzle, Boxes, 1 << SceneLayers.HitBoxAABBLayer);
        int woken = VehicleHitBoxAABBUtil.ToggleOnColliders(Boxes.AsSpan(0, count), FireOwner?.baseInitSystem);
        Array.Clear(Boxes, 0, count);
        if (woken > 0)
            TryHitArmour(LastPosition, Forward, BoxReach, BulletData.GetVelocityAtDistance(ExtraDistance), ExtraDistance);
    }

    /// <summary>Ends a recorded flight. The recording does not contain what the projectile hit, so this searches for it again.</summary>
    public void EndPlayback()
    {
        int mask = CanRayHitInteractWater ? SceneLayers.EnvironmentMasks : SceneLayers.NonWaterEnvironmentMasks;
        if (Physics.Raycast(Position - Forward * GroundProbeOffset, Forward, out RayHit hit, GroundProbeOffset + GroundTolerance, mask) && hit.Collider is { } met)
        {
            if (met.Object.Get<ProvingPlate>() is not null)
                ShowHitOnArmour(hit.Point, hit.Normal, isRicochet: false);
            else if (met.Object.Layer == SceneLayers.WaterLayer)
                ShowSplash(hit.Point);
            else
                ShowHitOnGround(hit);
        }
        else if (!TryFindVictim(out BaseInitSystem? victim))
        {
            HandleExpiredLifeTime();
            return;
        }
        else if (BulletData is IVariableTimeType)
        {
            ShowAirBurst(Position, -Forward);
        }
        else
        {
            ShowHitOn(victim, Position, -Forward);
        }

        ExplodeAtHitPoint(Position);
    }

    /// <summary>Whether a recorded flight ended near a unit.</summary>
    /// <param name="victim">The nearest unit; null if none is known.</param>
    private bool TryFindVictim(out BaseInitSystem? victim)
    {
        int count = Physics.OverlapSphere(Position, NearVictim, Boxes, 1 << SceneLayers.HitBoxAABBLayer);
        Collider? nearest = Boxes.Take(count).MinBy(box => Vector3.DistanceSquared(box.ClosestPoint(Position), Position));
        Array.Clear(Boxes, 0, count);
        victim = VehicleDetectionComponent.TryGet(nearest, out VehicleDetectionComponent? found) ? found.vehicle : null;
        return count > 0;
    }

    /// <summary>Bursts if the last move, up to this point, passed an enemy within range of the fuse.</summary>
    protected bool TryProximityFuse(Vector3 end)
    {
        if (BulletData is not IVariableTimeType fuse || FireOwner is not { } shooter ||
            !fuse.TryDetectVTExplosion(this, LastPosition, end, out BaseArmorMono? piece, out Vector3 point, out Vector3 normal))
            return false;

        if (shooter.TryDamageViaBulletUID(BulletUid))
        {
            float distance = Vector3.Distance(Position, P0) + ExtraDistance;
            DealSplash(point, Forward, distance, BulletData.GetVelocityAtDistance(distance), piece);
        }

        ShowAirBurst(point, normal);
        ExplodeAtHitPoint(point);
        return true;
    }

    /// <summary>Does splash damage around a point, unless the projectile is a fake, and notifies the weapon.</summary>
    /// <param name="point">Centre of the explosion.</param>
    /// <param name="normal">Surface normal at the hit; for a burst in the air, another direction.</param>
    /// <param name="distance">Distance flown.</param>
    /// <param name="speed">Remaining speed.</param>
    /// <param name="piece">The armour that set it off; null for ground and walls.</param>
    protected void DealSplash(Vector3 point, Vector3 normal, float distance, float speed, BaseArmorMono? piece)
    {
        if (!IsFakeBullet)
        {
            BulletData.AsyncProcessSplashHitContext(new HitContext
            {
                BulletUid = BulletUid,
                ShellVelocity = speed,
                Distance = distance,
                BulletDir = Forward,
                HitPoint = point,
                BulletData = BulletData,
                FireOwner = FireOwner
            });
        }

        float degree = piece is null ? Turn.Between(-Forward, normal) : 0;
        Report(BulletApplyDamageType.SplashDamage, piece, Forward, point, normal, degree, distance, speed);
    }

    /// <summary>Damages the unit that was hit, unless the projectile is a fake, and notifies the weapon.</summary>
    protected void DealDirectHit(DirectHitContext hit)
    {
        if (!IsFakeBullet)
            BulletData.AsyncProcessDirectHitContext(hit);
        Report(BulletApplyDamageType.DirectHit, hit.hitBaseArmor, hit.BulletDir, hit.HitPoint, hit.HitNormal, hit.GetNormalAngle(), hit.Distance, hit.ShellVelocity);
    }

    /// <summary>The first armour on a path that this shot can hit, or null.</summary>
    protected DirectHitContext? TryPrepareDirectHitContext(Vector3 from, Vector3 direction, float length, float speed, float distance) =>
        TryPrepareDirectHitContext(BulletData, BulletUid, FireOwner, from, direction, length, speed, distance);

    /// <summary>The first armour on a path that a shell can hit, or null. Needs no projectile: for shots of which only the hit is known.</summary>
    public static DirectHitContext? TryPrepareDirectHitContext(
        BulletData shell, long bulletUid, IBaseFireSystem? fireOwner, Vector3 from, Vector3 direction, float length, float speed, float distance) =>
        !TryFindArmour(shell, fireOwner, from, direction, length, out RayHit met, out BaseArmorMono? piece) ? null : new DirectHitContext
        {
            BulletUid = bulletUid,
            ShellVelocity = speed,
            Distance = distance,
            BulletDir = direction,
            HitPoint = met.Point,
            HitNormal = met.Normal,
            hitBaseArmor = piece,
            BulletData = shell,
            FireOwner = fireOwner
        };

    private void Report(
        BulletApplyDamageType type, BaseArmorMono? piece, Vector3 direction, Vector3 point, Vector3 normal, float degree, float distance, float speed) =>
        FireOwner?.OnBulletApplyDamage.Invoke(new BulletApplyDamageInfo
        {
            damageType = type,
            bulletUID = BulletUid,
            hitBoxIndex = piece?.GetIndex() ?? 0,
            hitPlayerID = piece?.GetOwner()?.GetIndex() ?? 0,
            hitArmorType = piece?.GetHitArmorType() ?? BulletHitArmorType.HitArmorTypeNone,
            bulletDir = direction,
            hitPoint = point,
            hitRelativePointToHitBox = piece?.Transform.ToLocal(point) ?? Vector3.Zero,
            hitNormal = normal,
            degree = degree,
            distance = distance,
            velocity = speed,
            localBulletDir = piece?.Transform.DirectionToLocal(direction) ?? Vector3.Zero
        });

    private void SweepForHits()
    {
        Vector3 offset = Position - LastPosition;
        float length = offset.Length();
        (Vector3 direction, length) = length < 1e-5f ? (Forward, FirstLook) : (offset / length, length);

        // After a ricochet off a unit, the shell is already inside the unit's box, so search for armour plates as well.
        var query = new QueryParameters
        {
            LayerMask = RicochetTimer > 0 ? RayUtil.FlightMask | 1 << SceneLayers.HitBoxLayer : RayUtil.FlightMask,
            HitMultipleFaces = true,
            HitBackFaces = true
        };
        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        foreach (RayHit hit in hits[..Physics.RaycastAll(LastPosition, direction, hits, length, query)])
        {
            if (hit.Collider is not { } collider)
                continue;

            _reached = hit.Point;
            if (TryHit(collider, hit, direction, length))
                return;
        }

        _reached = Position;
    }

    /// <summary>Returns whether the search for hits ends here.</summary>
    private bool TryHit(Collider collider, in RayHit hit, Vector3 direction, float length)
    {
        float distance = Vector3.Distance(hit.Point, P0) + ExtraDistance;
        float speed = BulletData.GetVelocityAtDistance(distance) * MathF.Exp(SpeedExponentPerRicochet * RicochetTimer);
        switch (collider.Object.Layer)
        {
            case SceneLayers.WaterLayer or SceneLayers.TerrainLayer or SceneLayers.BuildingLayer when TryProximityFuse(hit.Point):
                return true;
            case SceneLayers.WaterLayer when CanRayHitInteractWater:
                ShowSplash(hit.Point);
                ExplodeAtHitPoint(hit.Point);
                return true;
            case SceneLayers.TerrainLayer when TrySkipOffGround(hit):
                return true;
            case SceneLayers.BuildingLayer when collider.Object.Get<ProvingPlate>() is { } plate:
                plate.Strike(BulletData, FireOwner, direction, hit.Normal, distance);
                ShowHitOnArmour(hit.Point, hit.Normal, isRicochet: false);
                ExplodeAtHitPoint(hit.Point);
                return true;
            case SceneLayers.TerrainLayer or SceneLayers.BuildingLayer:
                Burst(collider.Object, hit, distance, speed);
                return true;
            case SceneLayers.HitBoxLayer:
                return TryHitArmour(LastPosition, direction, length + BoxReach, speed, distance);
            case SceneLayers.HitBoxAABBLayer:
                if (!VehicleDetectionComponent.TryGet(collider, out VehicleDetectionComponent? box) || box.vehicle == FireOwner?.baseInitSystem)
                    return false;

                box.ToggleHitBox(enable: true, VehicleDetectionComponent.ShotTicks);
                return TryHitArmour(LastPosition, direction, length + BoxReach, speed, distance);
            default:
                return false;
        }
    }

    private bool TrySkipOffGround(in RayHit hit)
    {
        if (BulletData is not PenetrateBullet or FPS.RifleBulletData || BulletData.caliber > GroundSkipCaliberMm ||
            Turn.Between(-Forward, hit.Normal) < GroundSkipAngle || !Rand.Game.Chance(GroundSkipChance))
            return false;

        ShowHitOnGround(hit);
        BounceOff(Forward, hit.Normal, hit.Point);
        return true;
    }

    /// <summary>Explodes on the ground or at a building.</summary>
    private void Burst(SceneObject met, in RayHit hit, float distance, float speed)
    {
        ShowHitOnGround(hit);
        if (!IsFakeBullet && !IgnoresEnvironment)
        {
            if (met.Get<TerrainManager>() is { } ground)
                BulletData.OnHitGround(ground, hit.Point);
            if (met.GetAbove<Building>() is { } building)
                BulletData.OnHitBuilding(building);
        }

        DealSplash(hit.Point, hit.Normal, distance, speed, piece: null);
        ExplodeAtHitPoint(hit.Point);
    }

    /// <summary>Tests for armour on a path. The shell may still pass between the parts of a unit.</summary>
    private bool TryHitArmour(Vector3 from, Vector3 direction, float length, float speed, float distance)
    {
        if (TryPrepareDirectHitContext(from, direction, length, speed, distance) is not { } hit)
            return false;

        // If the shooter has left the battle, the shell does no damage, but armour still stops it.
        if (FireOwner is not { } shooter)
        {
            ForceExplodeAt(hit.HitPoint);
            return true;
        }

        if (hit.hitBaseArmor.GetOwner() is VehicleInitSystem vehicle)
            vehicle.vehicleComponents.rigidbody?.AddForceAtPosition(direction * (BulletData.moduleData.mass * speed), hit.HitPoint, ForceMode.Impulse);
        if (TryRicochet(hit))
            return true;

        ShowHitOn(hit.hitBaseArmor.GetOwner(), hit.HitPoint, hit.HitNormal);
        if (!shooter.TryDamageViaBulletUID(BulletUid))
            return true;

        DealDirectHit(hit);
        ExplodeAtHitPoint(hit.HitPoint);
        return true;
    }

    private static bool TryFindArmour(
        BulletData shell, IBaseFireSystem? fireOwner, Vector3 from, Vector3 direction, float length, out RayHit hit, [NotNullWhen(true)] out BaseArmorMono? piece)
    {
        // Plates are single-sided: from outside, only their front faces count.
        var query = new QueryParameters { LayerMask = RayUtil.ArmourMask };
        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        int count = GameDataManager.IsHpRequired
            ? Physics.RaycastAll(from, direction, hits, length, query)
            : Physics.SphereCastAll(from, MathF.Max(shell.caliber / 2000f, MinShellRadius), direction, hits, length, query);
        foreach (RayHit met in hits[..count])
        {
            piece = BaseArmorMono.GetFromCollider(met.ColliderId);
            if (piece is null || fireOwner is not null && !piece.CanHit(fireOwner))
                continue;

            // The search goes far beyond the box: it may pass this unit and find another one behind a wall.
            if (Physics.Linecast(from, met.Point, new QueryParameters { LayerMask = SceneLayers.NonWaterEnvironmentMasks }))
                break;

            hit = met;
            return true;
        }

        hit = default;
        piece = null;
        return false;
    }

    /// <summary>Only the first plate causes ricochets; behind it, shells have lost their direction already.</summary>
    private bool TryRicochet(DirectHitContext hit)
    {
        int armor = hit.hitBaseArmor.GetArmorFromPosition(BulletData, hit.HitPoint);
        if (hit.hitBaseArmor.GetOwner() is FPS.ArmyInitSystem || !BulletData.IsRicochet(hit.GetNormalAngle(), armor))
            return false;

        ShotLog.Begin(hit, "Ricochet", "ApplyHpDamageHit");
        if (hit.hitBaseArmor.GetOwner() is VehicleInitSystem vehicle)
            vehicle.vehicleComponents.damageStickManager?.ApplyRicochetStick(hit);
        BulletData.OnRicochet(hit);
        ShowHitOnArmour(hit.HitPoint, hit.HitNormal, isRicochet: true);
        BounceOff(hit.BulletDir, hit.HitNormal, hit.HitPoint);
        return true;
    }

    /// <summary>Reflects the shell off the surface. Ends the flight after too many ricochets.</summary>
    private void BounceOff(Vector3 direction, Vector3 normal, Vector3 point)
    {
        Vector3 away = Vector3.Reflect(direction, normal);
        Position = LastPosition = point + away * 0.02f;
        Rotation = Turn.Look(away);
        if (++RicochetTimer < MaxRicochets)
            return;

        BulletManager.OnBulletLog(BulletUid, "Ricochet", "The bullet has reached max ricochet timer. It may stuck at some position causing the loop");
        ExplodeAtHitPoint(point);
    }
}
