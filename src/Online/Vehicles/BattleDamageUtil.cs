using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Quaternion = System.Numerics.Quaternion;
using Transform = Vantrel.Engine.Transform;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Applies reported hits on this client. The target may be elsewhere here than on the client that fired, so the report contains the armour piece
/// and the local position on it.
/// </summary>
public static class BattleDamageUtil
{
    /// <summary>Maximum distance of a reported direct hit from the position of the unit that was hit, in metres.</summary>
    private const float MaxHitDistance = 20, MaxAircraftHitDistance = 500;

    /// <summary>
    /// Distance from a hit, in metres, within which the plates and modules of other vehicles are enabled, since the shell may continue into
    /// them.
    /// </summary>
    private const float WakeRange = 20;

    /// <summary>The ray for the shell starts this far before the armour, and has this length, in metres.</summary>
    private const float RayStartOffset = 0.25f, RayLength = 30;

    public static void ApplyBulletDamageInfo(BulletApplyDamage info, IBaseFireSystem ownerFire, BulletData ownerBulletData, BaseInitSystem? targetVehicle)
    {
        if (targetVehicle is null)
        {
            GameLog.Error(LogModule.Battle, $"ApplyBulletDamageInfo Target Vehicle is Null :{info.BulletUid}");
            return;
        }

        if (FindArmor(info, targetVehicle) is not { } piece || targetVehicle.GetRigidbody() is not { } body)
            return;

        Vector3 point = ToPhysicsPosition(body, PointOn(piece, info));
        float distance = Vector3.Distance(body.Position, point);
        if (distance > (targetVehicle is FlightInitSystem ? MaxAircraftHitDistance : MaxHitDistance))
        {
            GameLog.Error(LogModule.Battle, $"ApplyBulletDamageInfo Invalid bullet distance : {distance}");
            return;
        }

        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            if (Vector3.Distance(box.GetPosition(), point) <= WakeRange || box.vehicle == targetVehicle)
                box.ToggleHitBox(enable: true, VehicleDetectionComponent.ShotTicks);
        }

        Vector3 direction = ResolveBulletDirection(info, piece);
        if (BulletComponent.TryPrepareDirectHitContext(ownerBulletData, info.BulletUid, ownerFire, point - direction * RayStartOffset, direction, RayLength, info.Velocity, info.Distance) is { } hit)
            ownerBulletData.AsyncProcessDirectHitContext(hit);
    }

    /// <summary>Applies the damage of an explosion. A shell that explodes in the open has no target.</summary>
    public static void ApplySplashDamageInfo(BulletApplyDamage info, IBaseFireSystem ownerFire, BulletData ownerBulletData, BaseInitSystem? targetVehicle)
    {
        BaseArmorMono? piece = FindArmor(info, targetVehicle);
        ownerBulletData.AsyncProcessSplashHitContext(new HitContext
        {
            BulletUid = info.BulletUid,
            ShellVelocity = info.Velocity,
            Distance = info.Distance,
            BulletDir = piece is null ? info.BulletDirection!.ToQuelt() : ResolveBulletDirection(info, piece),
            HitPoint = piece is null ? info.HitPoint!.ToQuelt() : ToPhysicsPosition(targetVehicle!.GetRigidbody(), PointOn(piece, info)),
            BulletData = ownerBulletData,
            FireOwner = ownerFire
        });
    }

    /// <summary>The armour plates or modules of a vehicle, as the hit says, in an order that is the same on every client.</summary>
    public static IReadOnlyList<BaseArmorMono> GetArmors(BulletApplyDamage info, BaseInitSystem? targetVehicle) => info.HitArmorType switch
    {
        EBulletHitArmorType.EBulletHitArmorTypeUnspecified or EBulletHitArmorType.EBulletHitArmorTypeHitBox => targetVehicle?.GetHitBoxes() ?? [],
        EBulletHitArmorType.EBulletHitArmorTypeInternalModule => targetVehicle?.ModuleManager?.InternalModules ?? [],
        _ => []
    };

    /// <summary>The direction of the projectile in world space.</summary>
    public static Vector3 ResolveBulletDirection(BulletApplyDamage info, BaseArmorMono targetHitBox) =>
        info.LocalBulletDirection is { IsZero: false } own ? VectorMath.NormalizeOrZero(targetHitBox.Transform.DirectionToWorld(own.ToQuelt())) : info.BulletDirection!.ToQuelt();

    /// <summary>Reads the damage of a shot inside its target. <paramref name="space"/> is the target's transform on this client.</summary>
    public static void Read(DamageReplay replay, InternalModuleDamageInfo shot, Transform space)
    {
        shot.bulletUid = replay.BulletUid;
        shot.bulletDir = replay.BulletDirection!.ToQuelt();
        shot.hitPoint = replay.LocalHitPoint is { IsZero: false } own ? InWorld(own) : replay.HitPoint!.ToQuelt();
        shot.kernelDistance = replay.KernelDistance;
        shot.overpressureDistance = replay.OverpressureDistance;
        shot.overpressurePoint = replay.OverpressurePoint is { } burst ? InWorld(burst) : default;
        shot.overpressureRadius = replay.OverpressureRadius;
        foreach (DamageReplayModuleInfo module in replay.ReplayModuleInfos)
            shot.damageStateDict.TryAdd(module.ModuleId, module.ModuleState.ToQuelt());
        shot.damagedModuleID.AddRange(replay.DamagedModuleIds);
        foreach (DamageReplayShellPoint shellPoint in replay.DamageReplayShellPoints)
            shot.AddShellPoint(InWorld(shellPoint.Start!), InWorld(shellPoint.End!));
        shot.kernelPoints.AddRange(replay.DamageReplayKernelPoints.Select(static point => (point.ShellPointIndex, point.Distance, point.ShellPointType.ToQuelt())));
        shot.kernelModules.AddRange(replay.DamageReplayKernelModules.Select(static module => (module.ModuleIndex, module.Distance)));
        shot.kernelMovePoints.AddRange(replay.DamageReplayKernelMovePoints.Select(way => (InWorld(way.Start!), InWorld(way.End!), way.Distance)));

        Vector3 InWorld(Network.Battle.Vector3 point) => space.ToWorld(point.ToQuelt());
    }

    private static BaseArmorMono? FindArmor(BulletApplyDamage info, BaseInitSystem? targetVehicle)
    {
        IReadOnlyList<BaseArmorMono> armors = GetArmors(info, targetVehicle);
        if (armors.Count == 0 || info.HitBoxIndex >= 0 && info.HitBoxIndex < armors.Count)
            return armors.ElementAtOrDefault(info.HitBoxIndex);

        GameLog.Error(LogModule.Battle, $"ApplyBulletDamageInfo Index of HitBox out of range: {info.HitBoxIndex}");
        return armors[0];
    }

    private static Vector3 PointOn(BaseArmorMono piece, BulletApplyDamage info) => piece.Transform.ToWorld(info.HitPointRelativeToHitBox!.ToQuelt());

    /// <summary>
    /// Converts a point on the drawn body to the body's position in the physics: between two physics steps, a body is drawn behind the
    /// position at which shells hit it.
    /// </summary>
    private static Vector3 ToPhysicsPosition(RigidBody? body, Vector3 drawn) =>
        body is null ? drawn : body.Position + Vector3.Transform(Vector3.Transform(drawn - body.Transform.Position, Quaternion.Conjugate(body.Transform.Rotation)), body.Rotation);
}
